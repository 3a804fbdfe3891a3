#include "features/boss/GrulokV2Phase2InProgressPopup.h"

#include "app/display/DisplayUtils.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& GrulokV2Phase2InProgressPopup::type() {
  using Me = GrulokV2Phase2InProgressPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("match.GrulokV2Phase2InProgressPopup", GrulokV2BasePopup::type())
          .fields<&Me::_exitBtn, &Me::_levelButtonsContainer>();
  return type;
}
RT_CLASS(GrulokV2Phase2InProgressPopup)
USES_LAYOUT(GrulokV2Phase2InProgressPopup, "GrulokV2Phase2InProgressPopup", "0", "4")

void GrulokV2Phase2InProgressPopup::init(bool refresh) {
  buildBoss();
  showHearts(refresh);
  setLevelButtons();
  _goBtn->on("triggered", *this, [this](rt::Event&) {
    trackClick("green");
    closePopUp();
  });
  _exitBtn->on("triggered", *this, [this](rt::Event&) {
    trackClick("red");
    closePopUp(_leave);
  });
  GrulokV2BasePopup::init(refresh);
}

void GrulokV2Phase2InProgressPopup::setLevelButtons() const {
  const int current = _boss.stateMachine().phaseTwo.currentLevel() - 1;
  for (int i = 0; i < _levelButtonsContainer->childCount(); ++i) {
    const std::string_view state = i < current ? "available" : i == current ? "failed" : "locked";
    DisplayUtils::showOnly(*_levelButtonsContainer->child<rt::Container>(std::to_string(i)),
                           rt::join("level_button_background_", state, "_generic"));
  }
}

}  // namespace match
