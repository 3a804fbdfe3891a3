/*
 * Tells the player why lives cost nothing at the moment and how long that lasts. popupFlowShow
 * decides from the popup data, the state of the lives and one flag in the flow whether something
 * is to be shown; the offer is handed on to ConfigPopupManager, while the referral case makes this
 * popup. init then builds the layout and asks reason() once for its sentence, whereas the
 * countdown is written again by showTime at each LifeManager::CHANGE. Since showTime writes to
 * _time, init has to create that field first.
 */
#include "features/lives/popups/UnlimitedLivesPopUp.h"

#include "app/StringUtil.h"
#include "assets/Fonts.h"
#include "config/LocalizationUtil.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/lives/LifeManager.h"
#include "features/map/popups/ConfigPopupManager.h"
#include "features/map/popups/PopupFlowHook.h"
#include "features/profile/User.h"
#include "runtime/core/Text.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {
namespace {

// From ten hours on.
constexpr size_t LONG_TIME = 8;

// "2" and "часов" become "2 часа".
std::string withHours(std::string text, double hours) {
  // It replaces the first match and leaves a text without the part as it is, so texts in other
  // languages pass through unharmed.
  const auto replace = [&text](std::string_view part, const std::string& by) {
    if (const size_t at = text.find(part); at != std::string::npos) text.replace(at, part.size(), by);
  };
  replace("%v0", rt::numberText(hours));
  // The cast drops a fraction, so 2.7 hours ask for the word that goes with 2.
  replace("часов", LocalizationUtil::RussianPlurals(static_cast<int>(hours), "час", "часа", "часов"));
  return text;
}

using LivesHook = PopupFlowHook<LifeManager, UnlimitedLivesPopUp>;

}  // namespace

const rt::Class& UnlimitedLivesPopUp::type() {
  static const rt::Class& type = rt::Class::define<UnlimitedLivesPopUp>(
                                     "com.vessoria.match.ui.popup.UnlimitedLivesPopUp", BaseGamePopup::type())
                                     .constructor<>()
                                     .handler<&UnlimitedLivesPopUp::onGreen>("onGreen");
  return type;
}
RT_CLASS(UnlimitedLivesPopUp)
RT_CLASS(LivesHook)
USES_LAYOUT(UnlimitedLivesPopUp, "UnlimitedLivesPopUpLayout", "generic_popup_bg_small", "popup_stage",
            "outoflives_pomo_happy", "popup_stage_front", "outoflives_heart_2", "outoflives_timer",
            "generic_box_white", "unlimited_body_lower", "generic_button_green", "titleribbon_instance",
            "generic_exit")

UnlimitedLivesPopUp::UnlimitedLivesPopUp() : _lives(*Singleton::instance().lifeManager()) {}

bool UnlimitedLivesPopUp::popupFlowShow(const rt::Value& popupData) {
  constexpr PopupFlowManagerV2::Name SHOWN = "OfferUnlimitedShown";
  Singleton& singleton = Singleton::instance();
  PopupFlowManagerV2& flow = *singleton.popupFlowManager();
  LifeManager& lives = *singleton.lifeManager();
  // Both types share this flag: once either has been shown, neither comes again while it is set.
  if (flow.getFlag(SHOWN)) return false;
  const std::string& type = popupData["params"]["type"].text();
  if (type == "offerUnlimitedLife") {
    if (!lives.canShowInfinitePopup() ||
        !singleton.configPopupManager()->showPopup(ConfigPopupManager::OFFER_POPUP))
      return false;
  } else {
    // Whatever isn't the offer ends up here, so an unknown type gives isGift false and nothing is
    // shown. Infinite lives must be running, as the popup names the time that is left.
    const bool isGift = type == "referral" && singleton.questions().isReferralRewarded();
    if (!isGift || !singleton.user()->isAdult() || !lives.infiniteActive()) return false;
    rt::make<UnlimitedLivesPopUp>()->withPriority().displayPopUp();
  }
  // It is set last. The returns above leave it clear, so a request that was refused can be made
  // again later.
  flow.setFlag(SHOWN, true);
  return true;
}

std::string UnlimitedLivesPopUp::reason() const {
  const TextManager texts;
  // This has to come before the happy hour test, which would otherwise win when both are running.
  if (_lives.activeFirst() == LifeManager::HH_ACTIVE_FIRST && _lives.infiniteActive())
    return withHours(texts.getText("unlimited_lives_iap_bonus"), _lives.infiniteHoursLeft());
  if (_lives.happyHourActive())
    return withHours(texts.getText("unlimited_lives_happy_hours"), _lives.roundedTimeLeftForHappyHour());
  // This tier gets a sentence filled with another text instead of a number of hours.
  if (_lives.currInfiniteTier() == LifeManager::INFINITE_LIVES_CUSTOM_TIER)
    return StringUtil::replace(texts.getText("infinite_lives_play_on"),
                               {texts.getText("infinite_lives_general_no_time")});
  return withHours(texts.getText("unlimited_lives_general"), _lives.infiniteHoursLeft());
}

void UnlimitedLivesPopUp::init(bool refresh) {
  const TextManager texts;
  useLayout("UnlimitedLivesPopUpLayout");
  place({"generic_popup_bg_small", "popup_stage", "outoflives_pomo_happy", "popup_stage_front",
         "outoflives_heart_2", "generic_box_white", "generic_exit"});
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("unlimited_lives_title")));
  // It is placed empty because showTime picks both text and font size. If lives are no longer free
  // by then, it stays empty.
  _time = placeText("outoflives_timer", "", Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth, 46, true);
  showTime();
  placeText("unlimited_body_lower", reason(), Fonts::Caption_Size46_Color84253F, 38);
  place<VSScaleButton>("generic_button_green", {texts.getText("ok")});
  BaseGamePopup::init(refresh);
}

void UnlimitedLivesPopUp::initListeners() {
  BaseGamePopup::initListeners();
  _lives.events().on<&UnlimitedLivesPopUp::showTime>(LifeManager::CHANGE, *this);
}

// When it's over, the last time stays.
void UnlimitedLivesPopUp::showTime() {
  if (!_lives.isFree()) return;
  const std::string left =
      _lives.happyHourActive() ? _lives.timeLeftForHappyHour() : _lives.timeLeftForInfinite();
  // A text like "9:59:59" has 7 characters and keeps size 46; "10:00:00" has 8 and gets 38, so
  // that it still fits its field.
  _time->setFontSize(left.size() < LONG_TIME ? 46 : 38);
  _time->setText(left);
}

}  // namespace match
