#include "features/lives/popups/OutOfLivesPopUp.h"

#include "app/NotificationType.h"
#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/ads/VideoGift.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/store/PurchaseFlowManager.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/DynamicPopUp.h"
#include "ui/popup/TitleRibbon.h"

namespace match {
namespace {

constexpr std::string_view STORE_LAYOUT = "OutOfLivesLayout", TALL_STORE_LAYOUT = "OutOfLivesLayoutTall",
                           LAYOUT = "OutOfLivesLayoutFull";
constexpr std::string_view LIFE = "life", PURCHASE_ITEM_CONFIRM = "purchase_item_confirm",
                           PURCHASE_COMPLETE = "purchase_complete";

// Side by side in the middle of both boxes, however long the words are.
void centreTogether(VSTextField& words, VSTextField& time) {
  words.setHAlign("right");
  time.setHAlign("left");
  const double left = words.width() - words.textBounds().width,
               right = time.width() - time.textBounds().width;
  for (VSTextField* field : {&words, &time}) field->setX(field->x() + (right - left) / 2);
}

}  // namespace

const rt::Class& OutOfLivesPopUp::type() {
  static const rt::Class& type = rt::Class::define<OutOfLivesPopUp>(
      "com.vessoria.match.ui.popup.OutOfLivesPopUp", BaseGamePopup::type());
  return type;
}
RT_CLASS(OutOfLivesPopUp)
USES_LAYOUT(OutOfLivesPopUp, STORE_LAYOUT, "generic_popup_bg", "popup_stage", "outoflives_pomo",
            "popup_stage_front", "outoflives_heart", "num_lives", "generic_box_white", "lives_to_buy",
            "outoflives_countdown", "generic_text_bg_mapdark", "generic_coin", "current_currency_text",
            "outoflives_buttons", "outoflives_buy", "titleribbon_instance", "generic_exit")
USES_LAYOUT(OutOfLivesPopUp, TALL_STORE_LAYOUT, "generic_popup_bg", "popup_stage", "outoflives_pomo",
            "popup_stage_front", "outoflives_heart", "num_lives", "generic_box_white", "lives_to_buy",
            "outoflives_countdown", "generic_text_bg_mapdark", "generic_coin", "current_currency_text",
            "outoflives_buttons", "outoflives_buy", "titleribbon_instance", "generic_exit")
USES_LAYOUT(OutOfLivesPopUp, LAYOUT, "generic_popup_bg_small", "popup_stage", "outoflives_pomo",
            "popup_stage_front", "outoflives_heart", "num_lives", "generic_box_white", "lives_to_buy",
            "outoflives_countdown", "outoflives_full", "outoflives_buttons", "titleribbon_instance",
            "generic_exit")

OutOfLivesPopUp::OutOfLivesPopUp(Origin origin)
    : _origin(origin), _singleton(Singleton::instance()), _lives(*_singleton.lifeManager()) {}

void OutOfLivesPopUp::openSound() {
  BaseGamePopup::openSound();
  if (_origin != Origin::MAP) Sounds::playSound(Sounds::SOUND_POPUP_OUT_OF_LIVES);
}

void OutOfLivesPopUp::init(bool refresh) {
  const TextManager texts;
  _shownLives = _lives.numLife();
  const bool isFree = _lives.isFree(), isEmpty = !isFree && _shownLives == 0;
  const bool isSold = isEmpty && price() > 0;
  const bool isGame = _origin == Origin::GAME;
  decideOnVideo();
  useLayout(!isSold ? LAYOUT : isGame && !_isVideoOffered ? STORE_LAYOUT : TALL_STORE_LAYOUT);
  place({isSold ? "generic_popup_bg" : "generic_popup_bg_small"});
  place("popup_stage",
        rt::make<rt::Image>(_assetManager.getTexture(isEmpty ? "popup_stage_dusk" : "popup_stage")));
  place("outoflives_pomo", rt::make<rt::Image>(_assetManager.getTexture(isEmpty ? "outoflives_pomo_sad"
                                                                                : "outoflives_pomo_happy")));
  place({"popup_stage_front", "outoflives_heart", "generic_box_white"});
  constexpr std::string_view DIGITS = Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth;
  placeText("num_lives", isFree ? "∞" : std::to_string(_shownLives), DIGITS, 92, true);

  const bool isComing = !isFree && !_lives.isLifeAtMax();
  _countdown = nullptr;
  if (isComing) {
    const auto words =
        placeText("lives_to_buy", texts.getText("ool_timer_text"), Fonts::Caption_Size46_Color84253F, 36);
    _countdown = placeText("outoflives_countdown", _lives.timeToSpawnFormatted(),
                           Fonts::Caption_Size46_Color84253F, 46, true);
    centreTogether(*words, *_countdown);
  } else {
    placeText("outoflives_full", texts.getText("life_element_full_tooltip"),
              Fonts::Caption_Size46_Color84253F, 38);
  }
  if (isSold) {
    place({"generic_text_bg_mapdark", "generic_coin"});
    const int coins = _singleton.user()->lollipops();
    placeText("current_currency_text", std::to_string(coins), DIGITS, 34, true);
  }
  showButtons(isSold);
  place("titleribbon_instance",
        rt::make<TitleRibbon>(texts.getText(isGame && isEmpty ? "outoflives_title" : "askforlives_title")));
  place({"generic_exit"});
  BaseGamePopup::init(refresh);
}

int OutOfLivesPopUp::price() const {
  const GameQuestions& questions = _singleton.questions();
  return questions.coinPrice(LIFE, LIFE, questions.missingLives());
}

// "OK" is for those who only look at their lives, and for those who can't get any here.
void OutOfLivesPopUp::showButtons(bool isSold) {
  const TextManager texts;
  const bool isMap = _origin == Origin::MAP;
  const auto row = rt::make<rt::Container>();
  const SubObject& frame = entry("outoflives_buttons");
  place(frame.name, row);
  row->setPivot(frame.width / 2.0, frame.height / 2.0);
  LayoutUtils::Objects buttons;
  const auto add = [&](const rt::Ref<rt::DisplayObject>& button) {
    button->setY(frame.height / 2.0);
    row->addChild(button);
    buttons.push_back(button.get());
  };
  const auto make = [&](std::string_view name, const std::string& label, const VSScaleButton::Look& look,
                        void (OutOfLivesPopUp::*press)()) {
    const auto button = rt::make<VSScaleButton>(label, LabelButton::GREEN, look);
    button->setName(std::string(name));
    button->setPivot(button->width() / 2, button->height() / 2);
    button->on("triggered", *this, [this, press](rt::Event&) { (this->*press)(); });
    return button;
  };
  _present = nullptr;
  if (_isVideoOffered) {
    _present = rt::make<VideoGift>("generic_heart", texts.getText("watch_video_button"));
    _present->setName("outoflives_video");
    _present->on<&OutOfLivesPopUp::onVideo>("triggered", *this);
    _present->offline = [popup = rt::Weak<OutOfLivesPopUp>(this)] {
      if (popup) popup->closePopUp();
    };
    add(_present);
  }
  if (isSold) {
    const rt::Ref<rt::Texture> coin = _assetManager.getTexture("generic_coin");
    const auto fillUp =
        make("outoflives_buy", rt::join(texts.getText("buy"), ' ', price()),
             {&entry("outoflives_buy"), coin, 22, "right", 0.8}, &OutOfLivesPopUp::onPurchase);
    place("outoflives_buy", fillUp);
    // Who fills up while the video is on its way would see it for nothing.
    if (_present) _present->holdBack({fillUp});
  }
  if (isMap || (buttons.empty() && !isSold))
    add(make("outoflives_ok", texts.getText("ok"), {}, &OutOfLivesPopUp::onOk));
  LayoutUtils::hCenterDisplayObjects(buttons, frame.width);
}

// Once, for chance has a say in it and the analysts hear of it, but the popup is built anew when the screen
// turns.
void OutOfLivesPopUp::decideOnVideo() {
  if (std::exchange(_decidedFor, _shownLives) == _shownLives) return;
  constexpr std::string_view ZONE = AdFeatureManager::OOL_ZONE;
  _isVideoOffered = AdFeatureManager::ForceAds ||
                    (_lives.adVideoLivesAllowed() && _singleton.questions().isVideoReady(ZONE));
  if (_isVideoOffered) _singleton.adFeatureManager()->trackOffer(ZONE);
}

void OutOfLivesPopUp::initListeners() {
  BaseGamePopup::initListeners();
  _lives.events().on<&OutOfLivesPopUp::onLivesChange>(LifeManager::CHANGE, *this);
}

void OutOfLivesPopUp::onLivesChange() {
  if (_isBuying || isClosing()) return;
  if (_lives.numLife() != _shownLives && !isOpening()) return refresh();
  if (_countdown) _countdown->setText(_lives.timeToSpawnFormatted());
}

// ---- Ways out

void OutOfLivesPopUp::onExit() {
  onCloseButton();
  closePopUp();
}

void OutOfLivesPopUp::onExitCallback() {
  if (_lives.numLife() == 0) _singleton.questions().raisePopupFlowFlag("crmOutOfLives");
  if (_origin == Origin::GAME) _notificationDispatcher.dispatchEventWith(NotificationType::EXIT_GAME);
}

void OutOfLivesPopUp::onOk() {
  if (_lives.numLife() == 0) return closePopUp();
  goOn();
}

// There are lives: on to the level that the player wanted.
void OutOfLivesPopUp::goOn() {
  closePopUp([origin = _origin, &bus = _notificationDispatcher] {
    if (origin == Origin::GAME) bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  });
}

// ---- A life for a video

void OutOfLivesPopUp::onVideo() {
  const auto answer = [popup = rt::Weak<OutOfLivesPopUp>(this)](bool isSeen) {
    if (isSeen) Singleton::instance().lifeManager()->addALifeFromVideo();
    if (!popup) return;
    if (isSeen) return popup->onVideoSeen();
    if (popup->_present) popup->_present->fail();
  };
  _singleton.adVideoManager()->playV4VC(answer, _origin == Origin::GAME ? "game" : "map",
                                        AdFeatureManager::OOL_ZONE);
}

void OutOfLivesPopUp::onVideoSeen() {
  if (!GameConfig::SHOW_VIDEO_AD_SUCCESS) return goOn();
  const TextManager texts;
  const auto goOn = [popup = rt::Weak<OutOfLivesPopUp>(this)] {
    if (popup) popup->goOn();
  };
  const auto message = rt::make<DynamicPopUp>(
      DynamicPopUp::Message{.title = texts.getText("view_vid_success_title"),
                            .body = texts.getText("view_video_complete"),
                            .buttons = {{texts.getText("ok"), LabelButton::GREEN, goOn}},
                            .textureName = "mainimagerect_life"});
  message->callbackOnClose = true;
  message->beforeOnExit(goOn);
  message->displayPopUp();
}

// ---- All lives for coins

// A life may have come while the player was thinking.
void OutOfLivesPopUp::onPurchase() {
  const int missing = _singleton.questions().missingLives();
  if (missing == 0 || _lives.numLife() > 0) return goOn();
  trackClick("buy");
  _isBuying = true;
  _notificationDispatcher.on<&OutOfLivesPopUp::onPurchaseComplete>(PURCHASE_COMPLETE, *this);
  _notificationDispatcher.dispatchEventWith(
      PURCHASE_ITEM_CONFIRM, false, rt::Value::object({{"type", LIFE}, {"name", LIFE}, {"amount", missing}}));
  if (!_singleton.purchaseFlowManager()->isWaiting()) stopBuying();
}

void OutOfLivesPopUp::stopBuying() {
  _notificationDispatcher.off<&OutOfLivesPopUp::onPurchaseComplete>(PURCHASE_COMPLETE, *this);
  _isBuying = false;
}

void OutOfLivesPopUp::onPurchaseComplete(rt::Event& event) {
  stopBuying();
  if (!event.data().boolean()) return closePopUp();
  Sounds::playSound(Sounds::SOUND_LIVES_PURCHASED);
  goOn();
}

}  // namespace match
