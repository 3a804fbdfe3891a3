#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "runtime/stage/DisplayObject.h"

namespace rt {

// Holds children in drawing order, the last one on top. Adding a child that has a parent moves it over with
// its motions running. Disposing a container disposes the children that it holds then.
class Container : public DisplayObject {
 public:
  Container();
  ~Container() override;
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  // Every way of adding and removing goes through these, so that a subclass can send them on.
  virtual void addChildAt(Ref<DisplayObject> child, int index);
  virtual Ref<DisplayObject> removeChildAt(int index, bool dispose = false);
  virtual int childCount() const;
  virtual DisplayObject* childAt(int index) const;
  virtual void setChildIndex(DisplayObject& child, int index);

  void addChild(Ref<DisplayObject> child) { addChildAt(std::move(child), childCount()); }
  void removeChild(DisplayObject& child, bool dispose = false);
  // From one index to another, both taken out too; -1 is the last.
  void removeChildren(int from = 0, int to = -1, bool dispose = false);
  // -1 when it is none of them.
  int childIndex(const DisplayObject& child) const;
  DisplayObject* child(std::string_view name) const;
  template <class T>
  T* child(std::string_view name) const {
    return dynamic_cast<T*>(child(name));
  }
  // Itself, a child, or a child's child.
  bool contains(const DisplayObject& object) const;
  // Depth first, parents before children.
  DisplayObject* find(std::string_view name) const;
  template <class T>
  T* find(std::string_view name) const {
    return dynamic_cast<T*>(find(name));
  }
  std::vector<DisplayObject*> findAll(std::string_view name) const;
  void swapChildren(DisplayObject& one, DisplayObject& other);
  // Equals keep their order.
  void sortChildren(const std::function<bool(const DisplayObject&, const DisplayObject&)>& before);

  // Turns the content into fixed batches until it is undone: cheap to draw, deaf to changes. Masks within are
  // left out.
  void flatten();
  void unflatten();

  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  DisplayObject* hitTest(Point point, bool forTouch = true) override;
  void draw(Painter& painter) override;

 protected:
  void onDispose() override;
  // Calls with `top` and each object below it that listens to the event, as long as it is on the stage.
  template <class Call>
  static void eachListener(DisplayObject& top, std::string_view event, const Call& call) {
    std::vector<Ref<DisplayObject>> listeners;
    collect(top, event, listeners);
    for (const auto& listener : listeners) {
      if (listener->stage()) call(*listener);
    }
  }
  // A child came, went or was disposed, or the order is another.
  virtual void onChildrenChanged() {}

 private:
  friend class DisplayObject;
  struct Flat;

  void forget(DisplayObject& child);
  static void collect(DisplayObject& top, std::string_view event, std::vector<Ref<DisplayObject>>& listeners);

  std::vector<Ref<DisplayObject>> _children;
  std::unique_ptr<Flat> _flat;
};

}  // namespace rt
