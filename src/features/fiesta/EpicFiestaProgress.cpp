#include "features/fiesta/EpicFiestaProgress.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& EpicFiestaProgress::type() {
  static const rt::Class& type =
      rt::Class::define<EpicFiestaProgress>("match.EpicFiestaProgress", BaseUiElement::type());
  return type;
}
RT_CLASS(EpicFiestaProgress)
USES_LAYOUT(EpicFiestaProgress, "EpicFiestaProgressBgLayout", "progressBg")
USES_LAYOUT(EpicFiestaProgress, "EpicFiestaProgressButtonLayout", "buttonBg", "buttonText")

EpicFiestaProgress::EpicFiestaProgress(int levelCount, int currentLevel, bool isWon) {
  UiKit& kit = UiKit::instance();
  const rt::Ref<rt::Container> road = kit.create(Layouts::EPIC_FIESTA_PROGRESS_BG_LAYOUT_NAME);
  addCentred(road, 0);
  const double width = road->child("progressBg")->width();
  for (int level = 1; level <= levelCount; ++level) {
    const rt::Ref<rt::Container> stop = kit.create(Layouts::EPIC_FIESTA_PROGRESS_BUTTON_LAYOUT_NAME);
    const char* state = level > currentLevel ? "locked" : level == currentLevel && !isWon ? "failed" : "";
    const auto look = *state ? _assetManager.getTexture(rt::join("fiesta_stop_", state)) : nullptr;
    if (look) stop->child<rt::Image>("buttonBg")->setTexture(look);
    stop->child<rt::TextField>("buttonText")->setText(std::to_string(level));
    addCentred(stop, width * (level - 1) / std::max(levelCount - 1, 1) - width / 2);
  }
}

void EpicFiestaProgress::addCentred(const rt::Ref<rt::Container>& part, double x) {
  DisplayUtils::movePivotToCenter(*part);
  part->setPosition(x, 0);
  addChild(part);
}

}  // namespace match
