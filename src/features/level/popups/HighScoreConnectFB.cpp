#include "features/level/popups/HighScoreConnectFB.h"

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/level/popups/PlayLevelPopup.h"
#include "features/profile/User.h"
#include "features/social/ConnectPlace.h"
#include "features/social/SaveProgressPopup.h"
#include "features/social/SocialManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

constexpr const char* LAYOUT = "HighScoreLayout";

// A login that one of them has begun may end below the next one.
bool isLoginAwaited = false;

void tellOfFailure() {
  const TextManager texts;
  rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = texts.getText("dynamic_title_uhoh"),
                                               .body = texts.getText("network_unavailable_body")})
      ->displayPopUp();
}

std::string bodyOf(HighScoreConnectFB::Style style) {
  const TextManager texts;
  if (style == HighScoreConnectFB::CONNECT_CHECK_BEAT_FRIEND) return texts.getText("fb_if_beat_friend");
  if (style == HighScoreConnectFB::CONNECT_FOR_SHARE_TO_FRIEND) {
    return StringUtil::replace(texts.getText("fb_share_to_friend"),
                               {Singleton::instance().user()->currentLevelId()});
  }
  return texts.getText("highscorefb_body");
}

}  // namespace

const rt::Class& HighScoreConnectFB::type() {
  using Me = HighScoreConnectFB;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.elements.HighScoreConnectFB", BaseUiElement::type())
          .fields<&Me::_connectButton, &Me::_buttonText, &Me::_coinBg, &Me::_badge, &Me::_goldFace,
                  &Me::_coinNumber>();
  return type;
}
RT_CLASS(HighScoreConnectFB)
USES_LAYOUT(HighScoreConnectFB, "ButtonFBCoinRewardLayout")

HighScoreConnectFB::HighScoreConnectFB(Style style, BasePopUpWithHighScore* popup)
    : _style(style), _popup(popup) {
  useLayout(LAYOUT, "HighScoreConnectFB");
  const Layout& places = *_layout;
  LayoutUtils::initAsset("back_parchment", &places, *this);
  const auto body = LayoutUtils::initAsset<VSTextField>("connect_fb_body", &places, *this);
  if (!body) throw std::runtime_error("the panel of friends has no text");
  body->setFontName(std::string(Fonts::Caption_Size46_Color84253F));
  body->setFontSize(44);
  body->setText(bodyOf(style));
  const SubObject* place = places.getChildByName("high_score_button");
  const double middle = place ? place->y * height() : height() / 2;

  buildLayout("ButtonFBCoinRewardLayout");
  _layoutSprite->setPosition((width() - _connectButton->width()) / 2, middle - _connectButton->height() / 2);
  const std::string coins = style == CONNECT_WITH_FRIEND ? "" : ConnectPlace::reward();
  _coinNumber->setText(coins);
  _coinBg->setVisible(!coins.empty());
  const bool savesProgress = SaveProgressPopup::isWanted();
  _goldFace->setVisible(savesProgress);
  _badge->setVisible(!savesProgress);
  if (savesProgress) {
    _buttonText->setText(TextManager().getText("siwa_button_text"));
    _connectButton->on<&HighScoreConnectFB::onSaveProgress>("triggered", *this);
  } else {
    _connectButton->on<&HighScoreConnectFB::onConnectFB>("triggered", *this);
  }
  if (isLoginAwaited) waitForReady();
}

// The popup before a level is shown again for the next one.
void HighScoreConnectFB::onDispose() {
  enablePlay(true);
  BaseUiElement::onDispose();
}

void HighScoreConnectFB::enablePlay(bool isEnabled) const {
  if (auto* popup = dynamic_cast<PlayLevelPopup*>(_popup.get())) popup->setPlayEnabled(isEnabled);
}

void HighScoreConnectFB::waitForReady() {
  isLoginAwaited = true;
  SocialManager::current()->on<&HighScoreConnectFB::onReady>(SocialEventType::READY, *this);
}

void HighScoreConnectFB::onReady() {
  isLoginAwaited = false;
  SocialManager::current()->off<&HighScoreConnectFB::onReady>(SocialEventType::READY, *this);
  enablePlay(true);
  dispatchEventWith(CLOSE_POPUP);
}

void HighScoreConnectFB::onSaveProgress() {
  rt::make<SaveProgressPopup>()->displayPopUp();
  dispatchEventWith(CLOSE_POPUP);
}

void HighScoreConnectFB::onConnectFB() {
  SocialManager* social = SocialManager::current();
  if (!connectEnabled || !social || !_popup) return;
  enablePlay(false);
  const auto goOn = [self = rt::Weak<HighScoreConnectFB>(this)](const rt::Value&) {
    if (self) self->enablePlay(true);
  };
  SocialManager::Login login{.source = _popup->getPopupName(), .success = goOn, .useDefaultFail = false};
  login.fail = [goOn](const rt::Value& event) {
    isLoginAwaited = false;
    goOn(event);
    tellOfFailure();
  };
  if (_style == CONNECT_WITH_FRIEND || Singleton::instance().user()->hasFacebookConnected()) {
    waitForReady();
  } else {
    login.success = [goOn, self = rt::Weak<HighScoreConnectFB>(this)](const rt::Value& event) {
      goOn(event);
      if (self) self->dispatchEventWith(CLOSE_POPUP);
    };
  }
  social->setCantLoginCallback([goOn](const rt::Value& event) {
    isLoginAwaited = false;
    goOn(event);
  });
  social->setShowLevelPopupFlag(true);
  social->login(std::move(login));
}

}  // namespace match
