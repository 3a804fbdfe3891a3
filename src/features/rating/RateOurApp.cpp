/*
 * Asks for a rating with a title, a picture, a text and one green button. The layout's named
 * places are filled before the base class's init runs. A press reaches onGreen by the handler name
 * registered in type(), so that name must stay the one the layout uses. onGreen then closes the
 * popup and leaves the choice between the rating call and the news of no network to the closing
 * callback.
 */
#include "features/rating/RateOurApp.h"

#include "app/device/Ratings.h"
#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {

const rt::Class& RateOurApp::type() {
  static const rt::Class& type =
      rt::Class::define<RateOurApp>("com.vessoria.match.ui.popup.RateOurApp", BaseGamePopup::type())
          .constructor<>()
          .handler<&RateOurApp::onGreen>("onGreen");
  return type;
}
RT_CLASS(RateOurApp)
USES_LAYOUT(RateOurApp, "RateOurAppLayout", "generic_popup_bg", "generic_box_white", "rateapp_image_instance",
            "rateapp_body", "generic_button_green", "titleribbon_instance", "generic_exit")

void RateOurApp::init(bool refresh) {
  const TextManager texts;
  useLayout("RateOurAppLayout");
  place({"generic_popup_bg", "generic_box_white", "generic_exit"});
  place("rateapp_image_instance", rt::make<rt::Image>(_assetManager.getTexture("mainimagerect_rateapp")));
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("rateapp_title")));
  placeText("rateapp_body", texts.getText("rateapp_body"), Fonts::Caption_Size46_Color84253F, 38);
  place<VSScaleButton>("generic_button_green", {texts.getText("rateapp_button_green")});
  BaseGamePopup::init(refresh);
}

void RateOurApp::onGreen() {
  // The callback captures nothing, so it doesn't need this popup to be alive when it runs.
  closePopUp([] {
    Singleton& singleton = Singleton::instance();
    singleton.networkAvailable() ? Ratings::rateApp() : singleton.questions().showNoNetwork();
  });
}

}  // namespace match
