#include "features/map/popups/EndOfContentPopUp.h"

#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/forgotten/EOCLeaderboardEventManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {

const rt::Class& EndOfContentPopUp::type() {
  static const rt::Class& type =
      rt::Class::define<EndOfContentPopUp>("com.vessoria.match.ui.popup.EndOfContentPopUp",
                                           BaseGamePopup::type())
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(EndOfContentPopUp)
USES_LAYOUT(EndOfContentPopUp, "EndOfContentLayout", "generic_popup_bg", "generic_popup_bg_small",
            "generic_box_white", "endofcontent_main_image_instance", "titleribbon_instance",
            "endofcontent_body_upper", "endofcontent_body_lower", "generic_button_green", "generic_exit")

bool EndOfContentPopUp::popupFlowShow() {
  constexpr PopupFlowManagerV2::Name SHOWN = "endOfContent";
  Singleton& singleton = Singleton::instance();
  PopupFlowManagerV2& flow = *singleton.popupFlowManager();
  if (flow.getFlag(SHOWN) || !singleton.user()->hasWonLastLevel()) return false;
  if (singleton.questions().isPlayingEndOfContent()) return false;
  const auto* forgotten = singleton.features().find<EOCLeaderboardEventManager>();
  if (forgotten && forgotten->isWaiting()) return false;
  flow.setFlag(SHOWN, true);
  rt::make<EndOfContentPopUp>()->displayPopUp();
  return true;
}

void EndOfContentPopUp::closePopUp(Callback, TweenMotion, Callback) {
  BaseGamePopup::closePopUp();
}

void EndOfContentPopUp::init(bool refresh) {
  const TextManager texts;
  useLayout("EndOfContentLayout");
  const bool isAdult = Singleton::instance().user()->isAdult();
  LayoutUtils::initAsset("generic_popup_bg_small", _layout.get(), *this, {},
                         isAdult ? "generic_popup_bg" : "");
  place({"generic_box_white", "generic_exit"});
  place("endofcontent_main_image_instance",
        rt::make<rt::Image>(_assetManager.getTexture("mainimagerect_endofcontent")));
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("endofcontent_title")));
  for (const char* body : {"endofcontent_body_upper", "endofcontent_body_lower"})
    placeText(body, texts.getText(body), Fonts::Caption_Size46_Color84253F, 36);
  // Adults are to be asked for their friends in its place, and until then have the cross.
  if (!isAdult) place<VSScaleButton>("generic_button_green", {texts.getText("endofcontent_back")});
  BaseGamePopup::init(refresh);
}

}  // namespace match
