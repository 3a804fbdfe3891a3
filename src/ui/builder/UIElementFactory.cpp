/*
 * Builds one object from one node in a fixed order: resolve the class, build the constructor
 * arguments, make the object, then set its params. It is recursive, because an argument or param
 * with a "cls" of its own goes through createValue, which tries the resource kinds first and falls
 * back to create. Class lookups are kept in _classes as long as the factory lives. A missing
 * class, texture or other resource ends in an exception that carries its name.
 */
#include "ui/builder/UIElementFactory.h"

#include <algorithm>
#include <stdexcept>

#include "runtime/stage/SizedImage.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// With more arguments than this, create doesn't try them at all and makes the object without any.
constexpr size_t MOST_ARGUMENTS = 9;

// Everything else comes before these, by name.
constexpr std::pair<std::string_view, int> PARAMS[] = {
    {"x", 1}, {"y", 1}, {"width", 2}, {"height", 2}, {"scaleX", 3}, {"scaleY", 3}, {"rotation", 4}};

// Lower numbers are set first, and a name not listed gets 0. So "texture", "x", "width" and
// "scaleX" are set in just that order, whatever order the document has.
int priorityOf(std::string_view name) {
  for (const auto& [param, priority] : PARAMS) {
    if (param == name) return priority;
  }
  return 0;
}

// Takes whatever can be tested as a bool, a reference, a pointer or a plain bool, and hands it
// back so that the check can stand inside an expression.
template <class T>
T orMissing(T found, const char* kind, const std::string& name) {
  if (!found) throw std::runtime_error(std::string(kind) + " " + name + " not found");
  return found;
}

// By shares of the texture: two numbers cut it in three, four are the centre of nine. Without any, what is
// known of the texture holds.
rt::Ref<rt::SlicedTexture> slicesOf(rt::Ref<rt::Texture> texture, const std::string& name,
                                    const rt::Value& ratio) {
  // Read now, because the texture is moved away below.
  const double width = texture->width(), height = texture->height();
  // A 200 x 100 texture with 0.25, 0.2, 0.5, 0.6 gets a centre at (50, 20) that is 100 wide and 60
  // high.
  if (ratio.size() == 4) {
    return rt::SlicedTexture::nine(
        std::move(texture), {width * ratio[0].number(), height * ratio[1].number(), width * ratio[2].number(),
                             height * ratio[3].number()});
  }
  if (ratio.size() >= 2) {
    // Only a list of exactly three can be vertical, and it is unless the third entry is
    // "horizontal". Two numbers always cut along the width: 0.3 and 0.4 of 200 give 60 and 80.
    const bool isVertical = ratio.size() == 3 && ratio[2].text() != "horizontal";
    const double length = isVertical ? height : width;
    return rt::SlicedTexture::three(std::move(texture), length * ratio[0].number(),
                                    length * ratio[1].number(), isVertical);
  }
  return orMissing(LayoutUtils::slicesByName(name, std::move(texture)), "How to stretch", name);
}

}  // namespace

rt::Ref<rt::Object> UIElementFactory::create(const rt::Value& node) {
  const rt::Class& type = classOf(node);
  rt::Class::Arguments arguments;
  // Outside the try below, so a texture missing from an argument is reported and not taken for a
  // constructor that didn't fit.
  for (const rt::Value& entry : node["constructorParams"].items()) arguments.push_back(argument(entry));
  rt::Ref<rt::Object> object;
  if (arguments.size() <= MOST_ARGUMENTS) {
    try {
      object = type.create(arguments);
    } catch (const std::exception&) {
      // Without any, perhaps.
    }
  }
  // Reached when there were too many arguments, when the constructor threw, or when it gave
  // nothing.
  if (!object) object = type.create();
  if (!object) throw std::runtime_error("a " + type.name() + " can't be made from a layout");
  setDirectParams(*object, node["params"]);
  return object;
}

const rt::Class& UIElementFactory::classOf(const rt::Value& node) {
  // A miss is stored as null too, so an unknown name is looked up only once by this factory.
  const auto find = [this](const std::string& name) {
    const auto known = _classes.find(name);
    return known != _classes.end() ? known->second : _classes[name] = rt::Class::find(name);
  };
  const std::string& custom = node["customParams"]["customComponentClass"].text();
  // The editor always gets the plain "cls". Elsewhere a custom class that isn't known is passed
  // over without an error and "cls" is used instead.
  if (!_forEditor && !custom.empty() && custom != "null") {
    if (const rt::Class* type = find(custom)) return *type;
  }
  return *orMissing(find(node["cls"].text()), "Class", node["cls"].text());
}

rt::Value UIElementFactory::argument(const rt::Value& entry) {
  // An entry with neither "cls" nor "value" becomes null, so that the arguments after it keep
  // their places.
  if (entry.has("cls")) return createValue(entry);
  return entry.has("value") ? entry["value"] : rt::Value(nullptr);
}

rt::Value UIElementFactory::createValue(const rt::Value& node) {
  rt::Value resource = createResource(node);
  return resource.isAbsent() ? rt::Value(create(node)) : resource;
}

rt::Value UIElementFactory::createResource(const rt::Value& node) {
  const std::string& kind = node["cls"].text();
  // A function, so that only the kinds that need a texture ask for one; for others a missing
  // "textureName" is no error.
  const auto texture = [&] {
    const std::string& name = node["textureName"].text();
    return orMissing(_assetMediator.getTexture(name), "Texture", name);
  };
  if (kind == "Texture") return texture();
  if (kind == "SlicedTexture") return slicesOf(texture(), node["textureName"].text(), node["scaleRatio"]);
  if (kind == "Textures") {
    rt::Value list = rt::Value::list();
    for (const auto& frame : _assetMediator.getTextures(node["value"].text())) list.push(frame);
    return list;
  }
  const std::string& name = node["name"].text();
  // XmlResource holds just a reference to the element, which therefore has to outlive it.
  if (kind == "XML") return rt::make<XmlResource>(*orMissing(_assetMediator.getXml(name), "XML", name));
  if (kind == "Object") {
    rt::Value object = _assetMediator.getObject(name);
    return orMissing(!object.isAbsent(), "Object", name) ? object : rt::Value();
  }
  // A clone, so that an object which changes its list doesn't change the layout it came from.
  if (kind == "Collection") return node["data"].isAbsent() ? rt::Value::list() : node["data"].clone();
  return {};
}

void UIElementFactory::setDirectParams(rt::Object& object, const rt::Value& params) {
  struct Param {
    int priority;
    const rt::Value::Member* member;
  };
  std::vector<Param> sorted;
  for (const rt::Value::Member& member : params.members())
    sorted.push_back({priorityOf(member.first), &member});
  // Equal priorities go by name, which makes the order the same on every run.
  std::sort(sorted.begin(), sorted.end(), [](const Param& a, const Param& b) {
    return a.priority != b.priority ? a.priority < b.priority : a.member->first < b.member->first;
  });
  const rt::Class& type = object.classInfo();
  for (const Param& param : sorted) {
    const auto& [name, value] = *param.member;
    const rt::Class::Property* property = type.property(name);
    const bool isMade = value.has("cls");
    // A plain value without a setter is skipped silently. One that would have to be made throws
    // instead, before anything is built for it.
    if (property && property->set) {
      property->set(object, isMade ? createValue(value) : value);
    } else if (isMade) {
      throw std::runtime_error("a " + type.name() + " has no " + name);
    }
  }
}

}  // namespace match
