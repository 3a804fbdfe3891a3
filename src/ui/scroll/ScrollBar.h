#pragma once

#include "runtime/controls/ScrollContainer.h"
#include "runtime/stage/Shape.h"

namespace match {

// Stands beside a list in a browser, where a mouse takes it to move the list.
class ScrollBar : public rt::Container {
 public:
  // For a list that has its place. Phones need none.
  static void join(rt::ScrollContainer& list);

  explicit ScrollBar(rt::ScrollContainer& list) : _list(&list) {}

 protected:
  void onCreated() override;

 private:
  void show();
  void onTouch(rt::Event& event);

  const rt::Weak<rt::ScrollContainer> _list;
  rt::Ref<rt::Shape> _track, _thumb;
  double _length = 0;
};

}  // namespace match
