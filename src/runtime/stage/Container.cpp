#include "runtime/stage/Container.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "runtime/core/Log.h"
#include "runtime/render/Graphics.h"
#include "runtime/render/Page.h"

namespace rt {
namespace {

// Flattened content is kept at this many pixels a unit, so that round shapes stay round on sharp screens.
constexpr double fineness = 2;

}  // namespace

struct Container::Flat {
  Painter painter;
  unsigned context = Graphics::get().context();
  std::vector<std::shared_ptr<const Texture::Page>> pages;
  Matrix place;
};

const Class& Container::type() {
  static const Class& type = Class::define<Container>("rt.Container", DisplayObject::type());
  return type;
}
RT_CLASS(Container)

Container::Container() {
  _isContainer = true;
}

Container::~Container() = default;

void Container::onDispose() {
  const std::vector<Ref<DisplayObject>> children = std::move(_children);
  _children.clear();
  for (const auto& child : children) child->_parent = nullptr;
  for (const auto& child : children) child->dispose();
  _flat = nullptr;
  DisplayObject::onDispose();
}

// The child is being disposed, and events are over for it.
void Container::forget(DisplayObject& child) {
  child._parent = nullptr;
  const auto place = std::find(_children.begin(), _children.end(), &child);
  if (place == _children.end()) return;
  _children.erase(place);
  onChildrenChanged();
}

void Container::addChildAt(Ref<DisplayObject> child, int index) {
  if (!child || isDisposed() || child->isDisposed()) return;
  for (const DisplayObject* at = this; at; at = at->_parent) {
    if (child == at) {
      logError("A container can't be put into itself: ", name());
      return;
    }
  }
  if (child->_parent == this) {
    Container::setChildIndex(*child, index);
    return;
  }
  Ref<Container> keep(this);
  child->removeFromParent();
  if (child->_parent || child->isDisposed() || isDisposed()) return;
  const auto place = std::clamp<ptrdiff_t>(index, 0, static_cast<ptrdiff_t>(_children.size()));
  _children.insert(_children.begin() + place, child);
  child->_parent = this;
  onChildrenChanged();
  child->dispatchEventWith("added", true);
  if (!stage()) return;
  eachListener(*child, "addedToStage", [](DisplayObject& at) { at.dispatchEventWith("addedToStage"); });
}

Ref<DisplayObject> Container::removeChildAt(int index, bool dispose) {
  if (index < 0 || index >= static_cast<int>(_children.size())) return nullptr;
  Ref<Container> keep(this);
  Ref<DisplayObject> child = _children[static_cast<size_t>(index)];
  child->dispatchEventWith("removed", true);
  if (stage()) {
    eachListener(*child, "removedFromStage",
                 [](DisplayObject& at) { at.dispatchEventWith("removedFromStage"); });
  }
  if (child->_parent == this) forget(*child);
  if (dispose) child->dispose();
  return child;
}

int Container::childCount() const {
  return static_cast<int>(_children.size());
}

DisplayObject* Container::childAt(int index) const {
  return index < 0 || index >= static_cast<int>(_children.size())
             ? nullptr
             : _children[static_cast<size_t>(index)].get();
}

void Container::setChildIndex(DisplayObject& child, int index) {
  const auto place = std::find(_children.begin(), _children.end(), &child);
  if (place == _children.end()) return;
  const auto wanted = _children.begin() + std::clamp<ptrdiff_t>(index, 0, std::ssize(_children) - 1);
  if (wanted < place) {
    std::rotate(wanted, place, place + 1);
  } else {
    std::rotate(place, place + 1, wanted + 1);
  }
  onChildrenChanged();
}

void Container::removeChild(DisplayObject& child, bool dispose) {
  const int index = childIndex(child);
  if (index >= 0) removeChildAt(index, dispose);
}

void Container::removeChildren(int from, int to, bool dispose) {
  const int last = to < 0 ? childCount() - 1 : std::min(to, childCount() - 1);
  for (int i = last; i >= std::max(from, 0); --i) removeChildAt(i, dispose);
}

int Container::childIndex(const DisplayObject& child) const {
  for (int i = 0, count = childCount(); i < count; ++i) {
    if (childAt(i) == &child) return i;
  }
  return -1;
}

DisplayObject* Container::child(std::string_view name) const {
  for (int i = 0, count = childCount(); i < count; ++i) {
    if (childAt(i)->name() == name) return childAt(i);
  }
  return nullptr;
}

bool Container::contains(const DisplayObject& object) const {
  for (const DisplayObject* at = &object; at; at = at->_parent) {
    if (at == this) return true;
  }
  return false;
}

DisplayObject* Container::find(std::string_view name) const {
  for (int i = 0, count = childCount(); i < count; ++i) {
    DisplayObject* child = childAt(i);
    if (child->name() == name) return child;
    if (auto* container = dynamic_cast<Container*>(child)) {
      if (DisplayObject* found = container->find(name)) return found;
    }
  }
  return nullptr;
}

std::vector<DisplayObject*> Container::findAll(std::string_view name) const {
  std::vector<DisplayObject*> found;
  for (int i = 0, count = childCount(); i < count; ++i) {
    DisplayObject* child = childAt(i);
    if (child->name() == name) found.push_back(child);
    if (auto* container = dynamic_cast<Container*>(child)) {
      const std::vector<DisplayObject*> below = container->findAll(name);
      found.insert(found.end(), below.begin(), below.end());
    }
  }
  return found;
}

void Container::swapChildren(DisplayObject& one, DisplayObject& other) {
  const int first = childIndex(one), second = childIndex(other);
  if (first < 0 || second < 0) return;
  setChildIndex(one, second);
  setChildIndex(other, first);
}

void Container::sortChildren(const std::function<bool(const DisplayObject&, const DisplayObject&)>& before) {
  std::vector<Ref<DisplayObject>> order;
  for (int i = 0, count = childCount(); i < count; ++i) order.emplace_back(childAt(i));
  std::stable_sort(order.begin(), order.end(), [&](const auto& a, const auto& b) { return before(*a, *b); });
  for (size_t i = 0; i < order.size(); ++i) setChildIndex(*order[i], static_cast<int>(i));
}

void Container::flatten() {
  _flat = nullptr;
  const Rect box = bounds(this);
  auto flat = std::make_unique<Flat>();
  flat->place = {1 / fineness, 0, 0, 1 / fineness, box.x, box.y};
  Painter& painter = flat->painter;
  painter.begin(static_cast<int>(std::ceil(box.width * fineness)),
                static_cast<int>(std::ceil(box.height * fineness)));
  painter.push(flat->place.inverted());
  Container::draw(painter);
  painter.pop();
  for (const Recording::Batch& batch : painter.recording().layers[0].batches) {
    if (batch.look.page) flat->pages.push_back(batch.look.page->shared_from_this());
  }
  _flat = std::move(flat);
}

void Container::unflatten() {
  _flat = nullptr;
}

Rect Container::bounds(const DisplayObject* space) const {
  if (_children.empty()) {
    const Point origin = matrixTo(space).apply({0, 0});
    return clipped({origin.x, origin.y, 0, 0}, space);
  }
  Rect all = _children[0]->bounds(space);
  for (size_t i = 1; i < _children.size(); ++i) {
    // What has no size still has a place.
    const Rect box = _children[i]->bounds(space);
    const double right = std::max(all.right(), box.right()), bottom = std::max(all.bottom(), box.bottom());
    all.x = std::min(all.x, box.x), all.y = std::min(all.y, box.y);
    all.width = right - all.x, all.height = bottom - all.y;
  }
  return clipped(all, space);
}

DisplayObject* Container::hitTest(Point point, bool forTouch) {
  if (!mayHit(point, forTouch)) return nullptr;
  for (size_t i = _children.size(); i-- > 0;) {
    const Matrix& place = _children[i]->matrix();
    if (place.determinant() == 0) continue;
    if (DisplayObject* hit = _children[i]->hitTest(place.inverted().apply(point), forTouch)) return hit;
  }
  return nullptr;
}

void Container::draw(Painter& painter) {
  // Letters are drawn to other places after a loss.
  if (_flat && _flat->context != Graphics::get().context()) flatten();
  if (_flat) {
    painter.push(_flat->place);
    painter.replay(_flat->painter.recording());
    painter.pop();
    return;
  }
  for (size_t i = 0; i < _children.size(); ++i) _children[i]->drawInto(painter);
}

void Container::collect(DisplayObject& top, std::string_view event,
                        std::vector<Ref<DisplayObject>>& listeners) {
  if (top.hasEventListener(event)) listeners.emplace_back(&top);
  if (!top._isContainer) return;
  for (const auto& child : static_cast<Container&>(top)._children) collect(*child, event, listeners);
}

}  // namespace rt
