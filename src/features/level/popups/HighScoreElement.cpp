#include "features/level/popups/HighScoreElement.h"

#include "features/level/popups/BasePopUpWithHighScore.h"
#include "features/profile/User.h"
#include "features/social/ConnectPlace.h"
#include "features/social/SocialManager.h"
#include "model/level/LevelDef.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& HighScoreElement::type() {
  static const rt::Class& type = rt::Class::define<HighScoreElement>(
      "com.vessoria.match.ui.elements.HighScoreElement", BaseUiElement::type());
  return type;
}
RT_CLASS(HighScoreElement)
USES_LAYOUT(HighScoreElement, "HighScoreLayout", "generic_panel_highscore", "HighScoreConnectFB_instance")

HighScoreElement::HighScoreElement(Style style, BasePopUpWithHighScore* basePopup)
    : _style(style), _basePopup(basePopup) {}

bool HighScoreElement::isDue() {
  Singleton& game = Singleton::instance();
  return ConnectPlace::isThere() && !GameConfig::SCORE_REMOVAL_ENABLED && !LevelDef::inGrulok() &&
         !game.questions().inEpicFiestaMap();
}

void HighScoreElement::init() {
  useLayout("HighScoreLayout");
  LayoutUtils::initAssetWith("generic_panel_highscore", _layout.get(), *this,
                             rt::make<rt::Image>(_assetManager.getTexture("stage_connectofacebook")));
  if (SocialManager::current()->connected()) return;
  const auto prompt = rt::make<HighScoreConnectFB>(_style, _basePopup.get());
  prompt->on<&HighScoreElement::onClosePopup>(HighScoreConnectFB::CLOSE_POPUP, *this);
  LayoutUtils::initAssetWith("HighScoreConnectFB_instance", _layout.get(), *this, prompt);
}

// By its own way out.
void HighScoreElement::onClosePopup() {
  if (_basePopup) _basePopup->closePopUp();
}

}  // namespace match
