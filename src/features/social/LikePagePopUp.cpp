#include "features/social/LikePagePopUp.h"

#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/map/popups/ConfigPopupManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/PageLink.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {

const rt::Class& LikePagePopUp::type() {
  static const rt::Class& type =
      rt::Class::define<LikePagePopUp>("com.vessoria.match.ui.popup.LikePagePopUp", BaseGamePopup::type())
          .handler<&LikePagePopUp::onButton>("onButton")
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(LikePagePopUp)
USES_LAYOUT(LikePagePopUp, "LikePageLayout", "generic_popup_bg_small", "generic_box_white", "generic_exit",
            "likepage_image_instance", "titleribbon_instance", "button_facebookconnect")

bool LikePagePopUp::alreadyLiked() {
  const User& user = *Singleton::instance().user();
  return user.hasFacebookLiked() || user.hasFacebookDismissed();
}

bool LikePagePopUp::popupFlowShow() {
  constexpr PopupFlowManagerV2::Name SHOWN = "LikePagePopUpShown";
  constexpr int FIRST_LEVEL = 100;
  const Singleton& game = Singleton::instance();
  PopupFlowManagerV2& flow = *game.popupFlowManager();
  if (flow.getFlag(SHOWN) || !game.networkAvailable()) return false;
  if (!GameConfig::LIKE_FB || GameConfig::FB_APP_PAGE.empty()) return false;
  if (game.user()->unlockedLevelId() < FIRST_LEVEL || !game.user()->isAdult() || alreadyLiked()) return false;
  if (!game.configPopupManager()->showPopup(ConfigPopupManager::LIKE_POPUP)) return false;
  flow.setFlag(SHOWN, true);
  return true;
}

void LikePagePopUp::openLikePage() {
  Singleton::instance().user()->setHasFacebookLiked(true);
  PageLink::open(GameConfig::FB_APP_PAGE);
}

void LikePagePopUp::init(bool refresh) {
  const TextManager texts;
  useLayout("LikePageLayout");
  place({"generic_popup_bg_small", "generic_box_white", "generic_exit"});
  place("likepage_image_instance", rt::make<rt::Image>(_assetManager.getTexture("mainimagerect_likepage")));
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("likepage_title")));
  place<VSScaleButton>("button_facebookconnect",
                       {texts.getText("likepage_button"), std::string(LabelButton::BLUE)});
  BaseGamePopup::init(refresh);
}

void LikePagePopUp::onButton() {
  closePopUp();
  openLikePage();
}

void LikePagePopUp::onExitCallback() {
  User& user = *Singleton::instance().user();
  if (!user.hasFacebookLiked()) user.setHasFacebookDismissed(true);
}

}  // namespace match
