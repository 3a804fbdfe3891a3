#pragma once

#include <utility>

#include "runtime/stage/Container.h"

namespace rt {

// Gives a container a face of its own: whatever is done with its children is done with those of an inner
// container, the only child that it really has. So the face can shrink under a finger or slide under a clip
// while nobody outside notices.
template <class Base>
class Holder : public Base {
 public:
  void addChildAt(Ref<DisplayObject> child, int index) override {
    _inside->addChildAt(std::move(child), index);
  }
  Ref<DisplayObject> removeChildAt(int index, bool dispose = false) override {
    return _inside->removeChildAt(index, dispose);
  }
  int childCount() const override { return _inside->childCount(); }
  DisplayObject* childAt(int index) const override { return _inside->childAt(index); }
  void setChildIndex(DisplayObject& child, int index) override { _inside->setChildIndex(child, index); }

 protected:
  template <class... Args>
  explicit Holder(Args&&... args) : Base(std::forward<Args>(args)...), _inside(make<Inside>(*this)) {
    Base::addChildAt(_inside, 0);
  }
  Container& inside() const { return *_inside; }
  // What it holds has changed.
  virtual void onHeldChanged() {}

 private:
  class Inside : public Container {
   public:
    explicit Inside(Holder& holder) : _holder(&holder) {}

   protected:
    void onChildrenChanged() override {
      if (Holder* holder = _holder.get()) holder->onHeldChanged();
    }

   private:
    Weak<Holder> _holder;
  };

  Ref<Container> _inside;
};

}  // namespace rt
