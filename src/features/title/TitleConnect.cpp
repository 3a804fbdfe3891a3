/*
 * Leads from a connect button through the login to "complete". await() arms the button and
 * connect() starts the login, whose answer takes one of three ways: back to await(), to onFailed()
 * or to onConnected(). Once connected, a text takes the button's place, and a changed state, a
 * refused login or the end of PATIENCE leads to goOn(), which holds "complete" back while a popup
 * is open.
 */
#include "features/title/TitleConnect.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Fonts.h"
#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/social/ConnectPlace.h"
#include "features/social/SocialManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/text/VSTextField.h"

namespace match {
namespace {

constexpr Layouts::Name CONNECT_BUTTON = "ButtonFBCoinRewardLayout";
// Nobody waits longer for their progress.
constexpr double PATIENCE = 20;

User& user() {
  return *Singleton::instance().user();
}

}  // namespace

const rt::Class& TitleConnect::type() {
  static const rt::Class& type =
      rt::Class::define<TitleConnect>("match.TitleConnect", rt::Container::type())
          .fields<&TitleConnect::_connectButton, &TitleConnect::_buttonText, &TitleConnect::_goldFace,
                  &TitleConnect::_badge, &TitleConnect::_coinBg, &TitleConnect::_coinNumber>();
  return type;
}
RT_CLASS(TitleConnect)
USES_LAYOUT(TitleConnect, CONNECT_BUTTON)

void TitleConnect::onCreated() {
  rt::Container::onCreated();
  addChild(UiKit::instance().create(CONNECT_BUTTON, this));
  const std::string reward = ConnectPlace::reward();
  _coinNumber->setText(reward);
  // Without a reward there is no coin to show either.
  _coinBg->setVisible(!reward.empty());
  _goldFace->setVisible(false);
  await();
}

void TitleConnect::place(const SubObject& spot, double highest) {
  const double x = LayoutUtils::stageWidth() * spot.x, y = LayoutUtils::stageHeight() * spot.y;
  // The button is gone by the time _progress exists, so only the text is placed.
  if (_progress) return _progress->setPosition(x, y);
  // Starts from the present scale, so that another call with the same spot changes nothing: 300
  // wide at scale 1 for a spot of 150 gives 0.5, and then 0.5 * 150 / 150.
  _connectButton->setScale(_connectButton->scaleX() * spot.width / _connectButton->width());
  // It is the upper edge that stays below `highest`: with 400 and a spot 100 high, y is at least
  // 450.
  _connectButton->setPosition(x, std::max(y, highest + spot.height / 2));
}

void TitleConnect::await() {
  _connectButton->on<&TitleConnect::connect>("triggered", *this);
}

// A message says why a login can't begin; then the button is there again.
void TitleConnect::connect() {
  // A second tap must not start another login while this one runs.
  _connectButton->off<&TitleConnect::connect>("triggered", *this);
  if (CRMManager* offers = CRMManager::current()) offers->removePlayScreenBadge();
  // What the account is compared with.
  if (const rt::Value profile = GSUser::state()["user"]; profile.size() > 0)
    user().fromJSONObjectAtStart(profile);
  SocialManager& friends = *SocialManager::current();
  // The answers may come when this is gone already.
  const rt::Weak<TitleConnect> self(this);
  friends.setCantLoginCallback([self](const rt::Value&) {
    if (self) self->await();
  });
  // onFailed() runs the default handling itself, to have "complete" follow it; hence
  // useDefaultFail is off.
  friends.login({.source = "Start",
                 .success =
                     [self](const rt::Value&) {
                       if (self) self->onConnected();
                     },
                 .useDefaultFail = false,
                 .fail =
                     [self](const rt::Value& event) {
                       if (self) self->onFailed(event);
                     }});
}

void TitleConnect::onConnected() {
  constexpr double WIDTH = 560, HEIGHT = 160, SIZE = 54;
  user().syncStats();
  removeChildren(0, -1, true);
  _progress = rt::make<VSTextField>(WIDTH, HEIGHT, TextManager().getText("fb_sync"),
                                    std::string(Fonts::Headline_Size46_StrokeB75750F), SIZE, 0xFFFFFFu);
  _progress->setAutoScale(true);
  _progress->setPivot(WIDTH / 2, HEIGHT / 2);
  addChild(_progress);
  SocialManager& friends = *SocialManager::current();
  friends.loginWithRewardCallback();
  UiKit& ui = UiKit::instance();
  // Everybody else has to hear of the new state first.
  ui.bus.on(NotificationType::GS_STATE_CHANGED, *this,
            [this](rt::Event&) { UiKit::instance().engine.timers.after(0, *this, [this] { goOn(); }); });
  // The server may still refuse them, and a message says so.
  friends.on<&TitleConnect::goOn>(SocialEventType::LOGIN_FAILED, *this);
  ui.engine.timers.after(PATIENCE, *this, [this] { goOn(); });
  // Comes last, so that a listener calling place() finds the text there.
  dispatchEventWith("connected");
}

// Nothing of the title lies over the map.
void TitleConnect::goOn() {
  UiKit& ui = UiKit::instance();
  if (ui.popups->isEmpty()) return complete();
  // Each closed popup leads back here, until none is left.
  ui.bus.on<&TitleConnect::goOn>(NotificationType::CLOSE_POPUP, *this);
}

// The game is as good without.
void TitleConnect::onFailed(const rt::Value& event) {
  const rt::Weak<TitleConnect> self(this);
  SocialManager::current()->defaultLoginCallbackFail(event, [self](const rt::Value&) {
    if (self) self->complete();
  });
}

}  // namespace match
