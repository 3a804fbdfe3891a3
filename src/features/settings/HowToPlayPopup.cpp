/*
 * Builds one page of the instructions from its number, which picks the picture, the text and the
 * label of the button. Going on closes this popup and opens a new one with the next number, so no
 * page is changed in place. A press on the box behind the picture also sends the map a
 * notification to scroll. The pages need pictures and texts numbered from 1 to MAX_SEQUENCE.
 */
#include "features/settings/HowToPlayPopup.h"

#include "app/NotificationType.h"
#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "runtime/core/Log.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {

const rt::Class& HowToPlayPopup::type() {
  static const rt::Class& type =
      rt::Class::define<HowToPlayPopup>("com.vessoria.match.ui.popup.HowToPlayPopup", BaseGamePopup::type())
          .constructor<int>()
          .handler<&HowToPlayPopup::onNext>("onNext");
  return type;
}
RT_CLASS(HowToPlayPopup)
USES_LAYOUT(HowToPlayPopup, "HowToPlayLayout", "generic_popup_bg_small", "generic_text_bg_mapdark",
            "generic_box_white", "howtoplay_next", "generic_exit", "howtoplay_progress",
            "titleribbon_instance", "howtoplay_image_1", "howtoplay_image_6", "levelstartslider_shelf",
            "howtoplay_body")

void HowToPlayPopup::init(bool refresh) {
  const TextManager texts;
  // On page 6 the button says "play" instead of "next", since onNext opens nothing after it.
  const bool isLast = _sequenceNum == MAX_SEQUENCE;
  useLayout("HowToPlayLayout");
  place({"generic_popup_bg_small", "generic_text_bg_mapdark", "generic_box_white"});
  place<VSScaleButton>("howtoplay_next", {texts.getText(isLast ? "play" : "next")});
  place({"generic_exit"});
  placeText("howtoplay_progress", rt::join(_sequenceNum, "/", MAX_SEQUENCE),
            Fonts::Caption_Size46_Color84253F, 30, true);
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("howtoplay_title")));
  place({rt::join("howtoplay_image_", _sequenceNum), "levelstartslider_shelf"});
  placeText("howtoplay_body", texts.getText(rt::join("howtoplay_body_", _sequenceNum)),
            Fonts::Caption_Size46_Color84253F, 36);
  // The box has to be made touchable before it can report touches; if the layout has none, the
  // page works without it.
  if (rt::DisplayObject* box = child("generic_text_bg_mapdark")) {
    box->setTouchable(true);
    box->on<&HowToPlayPopup::onBox>("touch", *this);
  }
  BaseGamePopup::init(refresh);
}

// The map below goes back to where the player once began.
void HowToPlayPopup::onBox(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *this);
  // Only the start of a touch counts, so that moving or lifting the finger doesn't send the
  // notification again.
  if (touch && touch->phase() == rt::TouchPhase::began)
    _notificationDispatcher.dispatchEventWith(NotificationType::CHEAT_SCROLL);
}

void HowToPlayPopup::onNext() {
  // The number is copied into the callback, which therefore doesn't need this popup once it has
  // closed. From page 6 next is 7, and nothing opens.
  closePopUp([next = _sequenceNum + 1] {
    if (next <= MAX_SEQUENCE) rt::make<HowToPlayPopup>(next)->displayPopUp();
  });
}

}  // namespace match
