/*
 * Ties a display object to its layout in two ways: useLayout only looks up the description, while
 * buildLayout makes the whole tree, fills the fields and starts the motions. tearDown undoes what
 * was built, and the name and description kept here tell it what to remove.
 */
#include "ui/layout/LaidOut.h"

#include "assets/Layouts.h"
#include "runtime/controls/Control.h"
#include "runtime/controls/Popup.h"
#include "ui/layout/LayoutUtils.h"

namespace match {

template <class Base>
void LaidOut<Base>::useLayout(std::string_view layoutName, std::string_view entry) {
  _layoutName = layoutName;
  _name = entry;
  Layouts::loadLayouts(_layoutName);
  _layout = Layouts::getOrientationLayouts(_layoutName, LayoutUtils::PORTRAIT);
  // With an entry named, _layout narrows to that entry, and is null when there is none.
  if (!_name.empty() && _layout) _layout = _layout->getChildByName(_name);
}

template <class Base>
void LaidOut<Base>::buildLayout(std::string_view layoutName) {
  if (_layoutSprite) _layoutSprite->removeFromParent(true);
  _layoutName = layoutName;
  UIBuilder::Loaded loaded = UiKit::instance().load(layoutName, this);
  _layoutSprite = dynamic_cast<rt::Container*>(loaded.object.get());
  this->addChild(loaded.object);
  _motions = std::move(loaded.params);
  // Only nodes with a tween are kept for playMotions.
  std::erase_if(_motions.entries, [](const auto& entry) { return !entry.node.has("tweenData"); });
  playMotions();
}

template <class Base>
void LaidOut<Base>::playMotions() {
  UiKit::instance().uiBuilder().tweenBuilder()->start(*_layoutSprite, _motions);
}

template <class Base>
void LaidOut<Base>::stopMotions() {
  UiKit::instance().uiBuilder().tweenBuilder()->stop(*_layoutSprite);
}

template <class Base>
void LaidOut<Base>::tearDown() {
  removeListeners();
  // The field is emptied before the sprite goes, so a second call finds nothing to remove.
  if (_layoutSprite) std::exchange(_layoutSprite, nullptr)->removeFromParent(true);
  LayoutUtils::disposeLayout(*this, _layout.get(), _layoutName);
}

template <class Base>
void LaidOut<Base>::sortDisplayListFromLayout() {
  this->sortChildren([this](const rt::DisplayObject& one, const rt::DisplayObject& other) {
    // Names that the layout lacks count as -1 and so come first.
    return getIndexOfSubWithName(one.name()) < getIndexOfSubWithName(other.name());
  });
}

template <class Base>
int LaidOut<Base>::getIndexOfSubWithName(std::string_view subName) const {
  const size_t count = _layout ? _layout->children.size() : 0;
  for (size_t i = 0; i < count; ++i) {
    if (_layout->children[i]->name == subName) return static_cast<int>(i);
  }
  return -1;
}

template <class Base>
std::string LaidOut<Base>::toString() const {
  return "name: " + this->name() + "\nscaleX: " + rt::numberText(this->scaleX()) +
         "\nscaleY: " + rt::numberText(this->scaleY());
}

template <class Base>
void LaidOut<Base>::onDispose() {
  // This runs after a tearDown too, so an override of removeListeners must bear being called
  // twice.
  removeListeners();
  Base::onDispose();
}

// The bodies of the template are in this file, so a new base needs its line here or it won't link.
template class LaidOut<rt::Container>;
template class LaidOut<rt::Control>;
template class LaidOut<rt::Popup>;

}  // namespace match
