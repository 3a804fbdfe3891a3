/*
 * Builds labels, text buttons and scroll containers through static functions that keep no state;
 * the caller holds the reference it gets and places the control itself.
 */
#pragma once

#include <functional>
#include <string>

#include "runtime/controls/Label.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/controls/TextButton.h"

namespace match {

// Plain controls in one line each, for developers' screens.
struct ControlsUIUtil {
  static rt::Ref<rt::Label> labelWithText(std::string text) { return rt::make<rt::Label>(std::move(text)); }
  static rt::Ref<rt::TextButton> buttonWithLabel(std::string label) {
    return rt::make<rt::TextButton>(std::move(label));
  }
  // Calls as long as its owner is there.
  static rt::Ref<rt::TextButton> buttonWithLabel(std::string label, rt::Object& owner,
                                                 std::function<void()> pressed);
  // The two functions below end here, once they have made their layout and set its gap. Call it
  // directly for a layout that needs other settings.
  static rt::Ref<rt::ScrollContainer> scrollContainerWithLayout(rt::Ref<rt::Layout> layout) {
    return rt::make<rt::ScrollContainer>(std::move(layout));
  }
  static rt::Ref<rt::ScrollContainer> scrollContainerWithHorizontalLayout(double gap = 10);
  static rt::Ref<rt::ScrollContainer> scrollContainerWithVerticalLayout(double gap = 10);
};

}  // namespace match
