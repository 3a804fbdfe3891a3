/*
 * Writes a built display tree back as layout JSON, keeping the property values that differ from
 * the defaults of the template. save() and copy() both run treeOf(), which makes an element of
 * each object through elementOf() and goes down into containers that own their children. Present
 * values come from the objects; what these can't tell, such as constructor parameters, tweens and
 * the names of resources, comes from the nodes that they were made from. Those nodes are shared,
 * so whatever is taken from them is cloned.
 */
#include "ui/builder/LayoutSaver.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "runtime/controls/Control.h"
#include "runtime/core/Numbers.h"
#include "ui/builder/StableJSONEncoder.h"

namespace match {
namespace {

bool isNaN(const rt::Value& value) {
  return value.isNumber() && std::isnan(value.number());
}

// Values of these classes are written as their node describes them, not property by property.
bool isResource(const rt::Value& node) {
  constexpr std::string_view KINDS[] = {"Texture", "SlicedTexture", "Textures",
                                        "XML",     "Object",        "Collection"};
  return std::find(std::begin(KINDS), std::end(KINDS), node["cls"].text()) != std::end(KINDS);
}

// "customParams.localizeKey" leads to a member of a member.
void removeDefault(rt::Value element, std::string_view path, const rt::Value& usual) {
  for (size_t dot = path.find('.'); dot != std::string_view::npos; dot = path.find('.')) {
    // For "customParams.localizeKey" the element becomes the customParams and the path
    // "localizeKey". Copies share their members, so the removal below reaches the caller's
    // element. The temporary holds the member while `element`, which contains it, is overwritten.
    element = rt::Value(element[path.substr(0, dot)]);
    path.remove_prefix(dot + 1);
  }
  if (element[path] == usual) element.remove(path);
}

// Texts that the game translates, and sizes that nobody has set, come by themselves.
bool comesByItself(const rt::Object& object, const std::string& name, const rt::Value& element) {
  if (name == "text") return static_cast<bool>(element["customParams"]["localizeKey"]);
  const auto* control = dynamic_cast<const rt::Control*>(&object);
  return control && ((name == "width" && std::isnan(control->written().x)) ||
                     (name == "height" && std::isnan(control->written().y)));
}

rt::Value shortened(const rt::Value& value) {
  // Two decimals are kept: 12.3456 becomes 1234.56, then 1235, then 12.35. NaN passes unchanged.
  return value.isNumber() && !isNaN(value) ? rt::Value(rt::rounded(value.number() * 100) / 100) : value;
}

}  // namespace

void LayoutSaver::checkTemplate() const {
  if (!_template.isObject()) throw std::runtime_error("template not found!");
}

const rt::Value& LayoutSaver::componentOf(std::string_view cls) const {
  // Static, because the function returns a reference that has to outlive the call.
  static const rt::Value none;
  for (const rt::Value& component : _template["supported_components"].items()) {
    if (component["cls"].text() == cls) return component;
  }
  return none;
}

rt::Value::List LayoutSaver::paramsOf(const rt::Object& object) const {
  const rt::Value& component = componentOf(object.classInfo().name());
  const std::string& tag = component["tag"].text();
  rt::Value::List params;
  const auto add = [&params](const rt::Value& list) {
    params.insert(params.end(), list.items().begin(), list.items().end());
  };
  // A class that the template doesn't list has no tag and so gets the common properties alone.
  if (tag != "ignore_default") add(_template["default_component"]["params"]);
  if (tag == "control") add(_template["default_control"]["params"]);
  add(component["params"]);
  return params;
}

bool LayoutSaver::isContainer(const rt::Value& node) const {
  checkTemplate();
  // With a "source" the builder fetches the content from another layout. Writing those children
  // here as well would double them at the next load.
  return componentOf(node["cls"].text()).has("container") && !node["customParams"]["source"];
}

rt::Value LayoutSaver::elementOf(const rt::Object& object, const rt::Value& node) const {
  // Shared with the element below, so what is set here later shows up there.
  rt::Value params = rt::Value::object();
  rt::Value element = rt::Value::object({{"cls", object.classInfo().name()},
                                         {"params", params},
                                         {"constructorParams", rt::Value::list()},
                                         {"customParams", rt::Value::object()}});
  for (const char* key : {"constructorParams", "customParams", "tweenData"}) {
    // Cloned because removeDefault() changes the element, and the node belongs to a layout that
    // others use.
    if (node.has(key)) element.set(key, node[key].clone());
  }
  // Has to follow the copying above, as it works on the copied customParams.
  for (const rt::Value& param : _template["default_component"]["customParams"].items())
    removeDefault(element, param["name"].text(), param["default_value"]);
  for (const rt::Value& param : paramsOf(object)) {
    const std::string& name = param["name"].text();
    const rt::Class::Property* property = object.classInfo().property(name);
    // Skips what can't be read, what a layout can't set and what the load will fill in again.
    if (!property || !property->get || param["read_only"] || comesByItself(object, name, element)) continue;
    const rt::Value value = property->get(object), &usual = param["default_value"];
    // NaN never equals itself, and JSON has no number for it, so the template gives the text "NaN"
    // and the match needs a test of its own.
    if (param.has("default_value") && (value == usual || (usual.text() == "NaN" && isNaN(value)))) continue;
    const rt::Value& written = node["params"][name];
    // A parameter without "cls" holds a plain value. One with it holds an object: a resource goes
    // out as its node, another object becomes an element of its own through the same steps, and a
    // value that is no object is left out.
    if (!param.has("cls")) {
      params.set(name, shortened(value));
    } else if (isResource(written)) {
      params.set(name, written.clone());
    } else if (const auto* made = value.instance<rt::Object>()) {
      params.set(name, elementOf(*made, written));
    }
  }
  return element;
}

rt::Value LayoutSaver::treeOf(const rt::DisplayObject& object, const LayoutNodes& nodes) const {
  const rt::Value& node = nodes.nodeOf(object);
  rt::Value element = elementOf(object, node);
  const auto* container = dynamic_cast<const rt::Container*>(&object);
  // Whether children are written depends on the class that the node names, not on the type of the
  // object alone.
  if (!container || !isContainer(node)) return element;
  rt::Value children = rt::Value::list();
  for (int i = 0; i < container->childCount(); ++i) children.push(treeOf(*container->childAt(i), nodes));
  element.set("children", children);
  return element;
}

std::string LayoutSaver::copy(const rt::DisplayObject& object, const LayoutNodes& nodes) const {
  checkTemplate();
  return StableJSONEncoder::stringify(treeOf(object, nodes));
}

std::string LayoutSaver::save(const rt::Container& container, const LayoutNodes& nodes,
                              const rt::Value& version, const rt::Value& setting) const {
  checkTemplate();
  // childAt(0) below needs a child.
  if (container.childCount() == 0) throw std::runtime_error("there is nothing to save");
  return StableJSONEncoder::stringify(rt::Value::object({{"version", version},
                                                         {"layout", treeOf(*container.childAt(0), nodes)},
                                                         {"setting", setting.clone()}}));
}

}  // namespace match
