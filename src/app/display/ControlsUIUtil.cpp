/*
 * Finishes the helpers that take more than one step: a button with its handler, and scroll
 * containers whose layout gets its gap before it is handed over.
 */
#include "app/display/ControlsUIUtil.h"

namespace match {
namespace {

template <class Line>
rt::Ref<rt::ScrollContainer> containerWith(double gap) {
  const auto layout = rt::make<Line>();
  layout->setGap(gap);
  return ControlsUIUtil::scrollContainerWithLayout(layout);
}

}  // namespace

rt::Ref<rt::TextButton> ControlsUIUtil::buttonWithLabel(std::string label, rt::Object& owner,
                                                        std::function<void()> pressed) {
  const auto button = buttonWithLabel(std::move(label));
  // The handler takes the function over. It mustn't be empty: calling an empty std::function
  // throws.
  button->on("triggered", owner, [pressed = std::move(pressed)](rt::Event&) { pressed(); });
  return button;
}

rt::Ref<rt::ScrollContainer> ControlsUIUtil::scrollContainerWithHorizontalLayout(double gap) {
  return containerWith<rt::HorizontalLayout>(gap);
}

rt::Ref<rt::ScrollContainer> ControlsUIUtil::scrollContainerWithVerticalLayout(double gap) {
  return containerWith<rt::VerticalLayout>(gap);
}

}  // namespace match
