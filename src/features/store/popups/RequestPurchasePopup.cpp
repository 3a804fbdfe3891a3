/*
 * Puts up a message without buttons and an endlessly turning spinner in the place where they would
 * be.
 */
#include "features/store/popups/RequestPurchasePopup.h"

#include <numbers>

#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "runtime/stage/Image.h"

namespace match {
namespace {

constexpr double TURN_TIME = 1.2;

}  // namespace

const rt::Class& RequestPurchasePopup::type() {
  static const rt::Class& type = rt::Class::define<RequestPurchasePopup>(
      "com.vessoria.match.ui.popup.RequestPurchasePopup", DynamicPopUp::type());
  return type;
}
RT_CLASS(RequestPurchasePopup)

RequestPurchasePopup::RequestPurchasePopup()
    : DynamicPopUp({.title = TextManager().getText("storeconnect_title"),
                    .body = TextManager().getText("storeconnect_body"),
                    .hideButtons = true}) {}

// Where others have their buttons, something turns.
void RequestPurchasePopup::init(bool refresh) {
  // The group below is looked up by name in what the base has set up, so this has to run first.
  DynamicPopUp::init(refresh);
  const SubObject& room = entry("dynamic_button_group_instance");
  const auto spinner = rt::make<rt::Image>(_assetManager.getTexture("generic_loader_spinner"));
  // The spinner turns about its pivot and is placed by it; with the pivot at a corner it would
  // swing round instead.
  DisplayUtils::movePivotToCenter(*spinner);
  spinner->setPosition(room.width / 2.0, room.height / 2.0);
  child<rt::Container>(room.name)->addChild(spinner);
  // Even speed and a full turn bring each round back to where it began, so the repeat shows no
  // jump.
  UiKit::tweens()
      .tween(*spinner, TURN_TIME)
      .to("rotation", 2 * std::numbers::pi)
      .ease(rt::Ease::linear)
      .repeat(-1);
}

}  // namespace match
