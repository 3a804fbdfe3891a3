#include "features/phone/DeltaInfoPopup.h"

#include "app/display/ControlsUIUtil.h"
#include "runtime/stage/Quad.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// For the button below the text.
constexpr double BUTTON_ROW = 80;

}  // namespace

void DeltaInfoPopup::show(const std::string& text) {
  rt::make<DeltaInfoPopup>(text)->open(*UiKit::instance().popups);
}

void DeltaInfoPopup::build() {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  addChild(rt::make<rt::Quad>(width, height, 0xFFFFFF));
  const auto page = ControlsUIUtil::scrollContainerWithVerticalLayout();
  const auto inner = ControlsUIUtil::scrollContainerWithVerticalLayout();
  page->setWidth(width);
  page->setHeight(height);
  inner->setWidth(width);
  inner->setHeight(height - BUTTON_ROW);
  const auto label = ControlsUIUtil::labelWithText(_text);
  label->setWidth(width);
  inner->addChild(label);
  page->addChild(inner);
  page->addChild(ControlsUIUtil::buttonWithLabel("OK", *this, [this] { close(); }));
  addChild(page);
}

}  // namespace match
