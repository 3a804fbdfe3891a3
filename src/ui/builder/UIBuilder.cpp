/*
 * Builds display trees from layout documents. load() parses the data if it is text, makes the
 * objects depth first with loadTree(), moves the content to the edge if asked, sets the translated
 * texts and at last binds named objects to the fields of a view. Each object is recorded with its
 * node in LayoutNodes, and the later steps, like findByTag(), work from that list instead of
 * walking the tree.
 */
#include "ui/builder/UIBuilder.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <stdexcept>

#include "app/StringUtil.h"
#include "runtime/core/Json.h"
#include "ui/builder/LocalizationHandlers.h"

namespace match {
namespace {

void setText(rt::DisplayObject& object, const std::string& text) {
  // Whichever of the two names has a setter takes the text; an object with neither stays as it is.
  for (const char* name : {"text", "label"}) {
    const rt::Class::Property* property = object.classInfo().property(name);
    if (property && property->set) property->set(object, text);
  }
}

// What lies in the tree begins at its left and upper edge.
void trimLeadingSpace(rt::Container& root) {
  double left = std::numeric_limits<double>::max(), top = left;
  for (int i = 0; i < root.childCount(); ++i) {
    const rt::Rect bounds = root.childAt(i)->bounds();
    left = std::min(left, bounds.x);
    top = std::min(top, bounds.y);
  }
  // A second pass, because the smallest edge is known only after all children were seen. Children
  // whose bounds begin at 30 and 50 move by -30, to 0 and 20. The shift is taken from the bounds,
  // as a pivot can put x elsewhere.
  for (int i = 0; i < root.childCount(); ++i) {
    rt::DisplayObject& child = *root.childAt(i);
    child.setPosition(child.x() - left, child.y() - top);
  }
}

}  // namespace

const rt::Value& LayoutNodes::nodeOf(const rt::DisplayObject& object) const {
  static const rt::Value none;
  const auto found = std::find_if(entries.begin(), entries.end(),
                                  [&](const Entry& entry) { return entry.object == &object; });
  return found == entries.end() ? none : found->node;
}

// The factory borrows the mediator, so `_assetMediator` has to be declared before `_factory`:
// members are initialized in the order of their declaration, whatever the order of this list.
UIBuilder::UIBuilder(std::unique_ptr<IAssetMediator> assetMediator,
                     std::unique_ptr<ILocalization> localization, std::unique_ptr<ITweenBuilder> tweenBuilder,
                     bool forEditor)
    : _assetMediator(std::move(assetMediator)),
      _localization(std::move(localization)),
      _tweenBuilder(std::move(tweenBuilder)),
      _localizationHandler(std::make_unique<DefaultLocalizationHandler>()),
      _customLocalizationHandler(std::make_unique<CustomLocalizationHandler>()),
      _factory(*_assetMediator, forEditor),
      _forEditor(forEditor) {}

void UIBuilder::setLocalizationHandler(std::unique_ptr<ILocalizationHandler> handler) {
  _localizationHandler = std::move(handler);
}

void UIBuilder::setDisplayObjectHandler(std::unique_ptr<IDisplayObjectHandler> handler) {
  _displayObjectHandler = std::move(handler);
}

UIBuilder::Loaded UIBuilder::load(const rt::Value& data, bool trims, rt::Object* binder) {
  Loaded loaded;
  loaded.data = data.isText() ? rt::parseJson(data.text()) : data;
  loaded.object = loadTree(loaded.data["layout"], loaded.params);
  auto* root = dynamic_cast<rt::Container*>(loaded.object.get());
  if (trims && root) trimLeadingSpace(*root);
  // Comes after the trimming, so that the length of a translated text doesn't move the edge that
  // the content is aligned to.
  localizeTexts(*loaded.object, loaded.params);
  if (binder) bind(*binder, loaded.params);
  return loaded;
}

rt::Ref<rt::DisplayObject> UIBuilder::loadTree(const rt::Value& node, LayoutNodes& nodes) {
  const rt::Ref<rt::Object> made = _factory.create(node);
  const rt::Ref<rt::DisplayObject> object = dynamic_cast<rt::DisplayObject*>(made.get());
  if (!object) throw std::runtime_error("a " + made->classInfo().name() + " can't be shown");
  // Recorded before its children are made, which is what puts parents first in the list.
  nodes.entries.push_back({object, node});
  if (auto* container = dynamic_cast<rt::Container*>(object.get())) {
    for (const rt::Value& child : node["children"].items()) {
      // Outside the editor such a child is never made, nor is anything below it, and none of it
      // enters the nodes.
      const bool isLeftOut = !_forEditor && child["customParams"]["forEditor"].boolean();
      if (!isLeftOut) container->addChild(loadTree(child, nodes));
    }
    const std::string& source = node["customParams"]["source"].text();
    // `nodes` isn't passed on, so bind() and findByTag() of this load don't see what the other
    // layout makes. AssetMediator throws for every source.
    if (!source.empty()) container->addChild(create(_assetMediator->getExternalData(source)));
  }
  if (node["customParams"]["centred"].boolean()) {
    // Needs the children in place. Bounds from -10 to 90 in the object's own coordinates put the
    // pivot at 40, so its middle comes to lie at its position.
    const rt::Point middle = object->bounds(object.get()).centre();
    object->setPivot(middle.x, middle.y);
  }
  // Children were announced in their own calls, so inner objects come first. The nodes hold just
  // what has been made up to now.
  if (_displayObjectHandler) _displayObjectHandler->onCreate(*object, nodes);
  return object;
}

void UIBuilder::localizeTexts(const rt::DisplayObject& root, const LayoutNodes& nodes) {
  const std::string locale = _localization ? _localization->locale() : "";
  // Without a locale the texts of the layout stay as written.
  if (locale.empty()) return;
  for (const LayoutNodes::Entry& entry : nodes.entries) {
    const std::string& key = entry.node["customParams"]["localizeKey"].text();
    if (key.empty()) continue;
    // Climbs the parents and skips whatever doesn't lie below `root`, so a part of a tree can be
    // localized with the nodes of the whole.
    const rt::DisplayObject* at = entry.object.get();
    while (at && at != &root) at = at->parent();
    if (!at) continue;
    std::string text = _localization->getLocalizedText(key);
    // A missing translation shows its key.
    if (text.empty()) text = key;
    // The text has to be in before the handler runs, since DefaultLocalizationHandler measures the
    // field with it.
    setText(*entry.object, text);
    if (_localizationHandler) _localizationHandler->localize(*entry.object, text, &nodes, locale);
  }
}

rt::DisplayObject* UIBuilder::find(rt::DisplayObject& container, std::string_view path) {
  rt::DisplayObject* at = &container;
  for (const std::string_view name : StringUtil::split(path, '.')) {
    const auto* parent = dynamic_cast<const rt::Container*>(at);
    // Once a name isn't found, or its parent is no container, `at` is null and stays so for the
    // rest of the path.
    at = parent ? parent->child(name) : nullptr;
  }
  return at;
}

void UIBuilder::bind(rt::Object& view, const LayoutNodes& nodes) {
  const rt::Class& type = view.classInfo();
  for (const LayoutNodes::Entry& entry : nodes.entries) {
    const std::string& name = entry.object->name();
    // A leading underscore promises a field in the view; other names are free. The two errors
    // below tell a field that doesn't take this class from a field that doesn't exist.
    if (!name.starts_with('_') || type.bind(view, name, entry.object.get())) continue;
    if (type.hasField(name)) {
      throw std::runtime_error(name + " of " + type.name() + " can't be a " +
                               entry.object->classInfo().name());
    }
    throw std::runtime_error("Found underscore. Is it private? Property name not defined: " + name);
  }
}

// The pointers own nothing: the entries of `nodes` hold the references. They come in the order of
// the nodes, parents before children.
std::vector<rt::DisplayObject*> UIBuilder::findByTag(std::string_view tag, const LayoutNodes& nodes) {
  std::vector<rt::DisplayObject*> found;
  for (const LayoutNodes::Entry& entry : nodes.entries) {
    if (entry.node["customParams"]["tag"].text() == tag) found.push_back(entry.object.get());
  }
  return found;
}

}  // namespace match
