#include "features/title/LoadingGameScreen.h"

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/device/PlatformUtil.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/consent/PrivacyPolicyPopUp.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/reminders/PushNoteOptinFlowManager.h"
#include "features/social/ConnectPlace.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/title/SplashScreenBackground.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using Track = TrackingManager;

constexpr Layouts::Name PLACES = "LoadingGameScreenLayout", BUTTON = "GenericButtonLayout",
                        TITLE = "TitleScreenLayout";
constexpr std::string_view SEASON_SCENE = "title_season";
constexpr double MUSIC_VOLUME = 0.25;
// What the layouts of the title are drawn on; the splash has the same friends in the same places.
constexpr double TITLE_WIDTH = 720, TITLE_HEIGHT = 1280;
// Of that, what the splash for wide screens shows, with more of the fair at both sides.
constexpr double WIDE_WIDTH = 1920, WIDE_HEIGHT = 960, WIDE_TOP = 130;
// From where to where the counter's awning hangs.
constexpr double COUNTER = 835, AWNING = 893;
constexpr double GAP = 12;
// Who waits less has nothing to read.
constexpr double BEFORE_TIP = 0.4;
constexpr double ENTRANCE = 0.45, FADE = 0.2;
// The title is seen before anything is asked.
constexpr double BEFORE_QUESTIONS = 1;

// Of several that are on, the last one holds.
constexpr struct {
  const bool* isOn;
  Layouts::Name layout;
} seasons[] = {
    {&GameConfig::HALLOWEEN_MODE, "TitleScreenHalloweenLayout"},
    {&GameConfig::WINTER_MODE, "TitleScreenWinterLayout"},
    {&GameConfig::VALENTINE_MODE, "TitleScreenValentineLayout"},
    {&GameConfig::CINCODEMAYO_MODE, "TitleScreenCincoDeMayoLayout"},
    {&GameConfig::NEWYEAR_MODE, "TitleScreenNewYearLayout"},
    {&GameConfig::STPATRICK_MODE, "TitleScreenStPatrickLayout"},
    {&GameConfig::FALL_MODE, "TitleScreenLayoutFall"},
    {&GameConfig::THANKSGIVING_MODE, "TitleScreenLayoutThanksgiving"},
    {&GameConfig::EASTER_MODE, "TitleScreenEasterLayout"},
    {&GameConfig::SUMMER_MODE, "TitleScreenSummerLayout"},
    {&GameConfig::MYSTERY_MODE, "TitleScreenMysteryLayout"},
};

Layouts::Name seasonLayout(const UiKit& ui) {
  Layouts::Name layout = TITLE;
  // A season that begins while the game runs has no pictures before the next start.
  if (!ui.loader || !ui.loader->sceneExists(SEASON_SCENE)) return layout;
  for (const auto& season : seasons) {
    if (*season.isOn) layout = season.layout;
  }
  return layout;
}

}  // namespace

const rt::Class& LoadingGameScreen::type() {
  static const rt::Class& type =
      rt::Class::define<LoadingGameScreen>("com.vessoria.match.ui.LoadingGameScreen", rt::Container::type())
          .fields<&LoadingGameScreen::_solenneTop, &LoadingGameScreen::_ravellTop,
                  &LoadingGameScreen::_dravoTop, &LoadingGameScreen::_titleLogo,
                  &LoadingGameScreen::_genericButton, &LoadingGameScreen::_genericButtonText>();
  return type;
}
RT_CLASS(LoadingGameScreen)
USES_LAYOUT(LoadingGameScreen, PLACES, "play_btn", "play_btn_single", "connect_btn")
USES_LAYOUT(LoadingGameScreen, BUTTON)
USES_LAYOUT(LoadingGameScreen, TITLE, "solenneEyes", "pomoEyes", "pomoEars", "ravellEyes", "ravellArm",
            "ravellCloth", "dravoEyes")

LoadingGameScreen::LoadingGameScreen(bool hasPlayButton, bool fromMainGame)
    : _hasPlayButton(hasPlayButton), _fromMainGame(fromMainGame) {
  setName("title");
}

void LoadingGameScreen::onCreated() {
  rt::Container::onCreated();
  Layouts::loadLayouts(PLACES);
  _layout = Layouts::getOrientationLayouts(PLACES, LayoutUtils::screenOrientation);
  const bool isCover = !_hasPlayButton && !_fromMainGame;
  // A cover lets the music of the level go on.
  if (!isCover) playMusic();
  addPicture();
  if (isCover) {
    addAnimLayout();
    startIdles();
    _ui.engine.timers.after(BEFORE_TIP, *this, [this] { addTip(); });
  }
  place();
  NotificationsManager::instance().on<&LoadingGameScreen::onResize>("resize", *this);
}

void LoadingGameScreen::onDispose() {
  _animations->dispose();
  _toolkit->dispose();
  rt::Container::onDispose();
}

void LoadingGameScreen::playMusic() {
  const Sounds::Key music = Sounds::mainMusicResume();
  if (Sounds::musicManager().isPlaying(music)) return;
  Sounds::musicManager().stopAll();
  Sounds::playMusic(music, MUSIC_VOLUME);
}

// ---- What is seen

// Another shape of the stage may have another picture.
void LoadingGameScreen::addPicture() {
  if (_picture) _picture->removeFromParent(true);
  _picture = SplashScreenBackground::create(_ui.engine);
  addChildAt(_picture, 0);
}

void LoadingGameScreen::addAnimLayout() {
  const UIBuilder::Loaded title = _ui.load(seasonLayout(_ui), this);
  _animLayout = dynamic_cast<rt::Container*>(title.object.get());
  _animLayout->setTouchable(false);
  addChildAt(_animLayout, 1);
  if (ITweenBuilder* tweens = _ui.uiBuilder().tweenBuilder()) tweens->start(*_animLayout, title.params);
}

void LoadingGameScreen::startIdles() {
  const auto part = [this](std::string_view name) { return rt::Ref(_animLayout->find(name)); };
  _animations->titleCharacterIdle({.sY = _solenneTop, .hide = part("solenneEyes")});
  _animations->titleCharacterIdle(
      {.sY = _ravellTop, .rot = part("ravellArm"), .hide = part("ravellEyes"), .cloth = part("ravellCloth")});
  _animations->titleCharacterIdle({.sY = _dravoTop, .hide = part("dravoEyes")});
  _animations->titlePomoIdle({.sY = part("pomoEars"), .hide = part("pomoEyes")});
  _animations->titleLogoAnimation({.s = _titleLogo});
}

// The friends come up from behind the counter, one after the other.
void LoadingGameScreen::enter() {
  double delay = 0;
  for (const rt::Ref<rt::Container>& figure : {_solenneTop, _ravellTop, _dravoTop}) {
    figure->setScale(0);
    _ui.engine.plain.tween(*figure, ENTRANCE - 0.15).delay(delay).to("scale", 1).ease(rt::Ease::backOut);
    delay += 0.07;
  }
  _ui.engine.plain.after(ENTRANCE, *_animLayout, [this] { startIdles(); });
}

void LoadingGameScreen::addMeter() {
  // The very first title is there before the meter's pictures.
  if (_meter || _assetsLoaded || !_ui.assets.getTexture("loader_frame")) return;
  _meter = rt::make<LoaderMeter>();
  _meter->setPivot(_meter->width() / 2, _meter->height() / 2);
  addChild(_meter);
  place();
}

void LoadingGameScreen::addTip() {
  if (_assetsLoaded) return;
  addMeter();
  _tip = rt::make<LoadingTipsElement>();
  _tip->setPivot(_tip->width() / 2, _tip->height() / 2);
  addChild(_tip);
  place();
}

// Who was a child is asked again in each new version.
bool LoadingGameScreen::hasToAskAge() {
  const User& user = *Singleton::instance().user();
  const bool isNewBuild = user.lastBuild != GameConfig::VERSION;
  const bool isAgeKnown = user.hasEnteredAge() && !(isNewBuild && user.isChild());
  return Singleton::instance().build().CONSENT_ENABLED && !isAgeKnown;
}

void LoadingGameScreen::askOrLetPlay() {
  const User& user = *Singleton::instance().user();
  _asksAge = hasToAskAge();
  _isNewBuild = user.lastBuild != GameConfig::VERSION;
  askForReminders();
  if (!_asksAge && (!_ui.build.CONSENT_ENABLED || user.seenPrivacyPolicy())) return addPlayButton();
  _ui.engine.plain.after(BEFORE_QUESTIONS, *this, [this] { askConsent(); });
}

// One question after the other.
void LoadingGameScreen::askConsent() {
  if (!PrivacyPolicyPopUp::popupFlowShow()) return askAge();
  _ui.bus.on<&LoadingGameScreen::onPopupClosed>(NotificationType::CLOSE_POPUP, *this);
}

void LoadingGameScreen::onPopupClosed() {
  if (dynamic_cast<PrivacyPolicyPopUp*>(VSPopUpManager::getCurrentPopUp())) return;
  _ui.bus.off<&LoadingGameScreen::onPopupClosed>(NotificationType::CLOSE_POPUP, *this);
  askAge();
}

void LoadingGameScreen::askAge() {
  if (!_asksAge) return addPlayButton();
  _ageGate = rt::make<AgeGate>(_isNewBuild);
  _ageGate->on<&LoadingGameScreen::onAge>("complete", *this);
  addChild(_ageGate);
  place();
  _ageGate->setAlpha(0);
  _ui.engine.plain.tween(*_ageGate, FADE).to("alpha", 1);
}

// The device asks now, unless the game itself is to ask first, at a better moment.
void LoadingGameScreen::askForReminders() const {
  const bool mayAsk = LocalNotificationsManager::maySendTo(*Singleton::instance().user());
  if (GameConfig::PUSH_NOTE_OPTIN_ENABLED || !_ui.build.CONSENT_ENABLED || !mayAsk) return;
  if (!PlatformUtil::isAndroid()) OrvoMobile::registerForNotifications();
}

void LoadingGameScreen::onAge() {
  std::exchange(_ageGate, nullptr)->removeFromParent(true);
  addPlayButton();
}

void LoadingGameScreen::addPlayButton() {
  const rt::Ref<rt::Container> button = _ui.create(BUTTON, this);
  _genericButtonText->setText(TextManager().getText("play_game"));
  _genericButton->on<&LoadingGameScreen::onPlay>("triggered", *this);
  if (GameConfig::FB_CONNECT_MENU_BUTTON_ENABLED && ConnectPlace::isOpen()) addConnectButton();
  const double scale = playSpot().width / _genericButton->width();
  _genericButton->setScale(scale);
  addChild(_genericButton);
  place();
  _toolkit->bounceDown(*_genericButton, 0.1, 0, scale, scale);

  if (CRMManager* offers = CRMManager::current()) {
    offers->showPlayScreenBadge();
    _ui.bus.on(NotificationType::CLOSE_CRM_POPUP, *this,
               [offers](rt::Event&) { offers->showPlayScreenBadge(); });
  }

  TrackingManager& tracking = Singleton::instance().tracking();
  tracking.trackEvent(Track::APP_ITEMLOAD_END, rt::Value::object({{Track::ITEM_ID, "InitialScreen"}}));
  tracking.flush();
}

void LoadingGameScreen::addConnectButton() {
  _connect = rt::make<TitleConnect>();
  _connect->on<&LoadingGameScreen::onConnected>("connected", *this);
  _connect->on<&LoadingGameScreen::complete>("complete", *this);
  addChild(_connect);
}

// The player's progress comes before anything else.
void LoadingGameScreen::onConnected() {
  std::exchange(_genericButton, nullptr)->removeFromParent(true);
  place();
}

const SubObject& LoadingGameScreen::playSpot() const {
  return *_layout->getChildByName(_connect ? "play_btn" : "play_btn_single");
}

void LoadingGameScreen::place() {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  SplashScreenBackground::cover(*_picture, *_ui.engine.stage);
  const bool isWide = width > height;
  const double scale = isWide ? std::max(width / WIDE_WIDTH, height / WIDE_HEIGHT)
                              : std::max(width / TITLE_WIDTH, height / TITLE_HEIGHT);
  double top =
      isWide ? (height - WIDE_HEIGHT * scale) / 2 - WIDE_TOP * scale : (height - TITLE_HEIGHT * scale) / 2;
  if (PlatformUtil::isHighResolution(width, height)) top -= 0.05 * TITLE_HEIGHT * scale;
  if (_animLayout) {
    _animLayout->setScale(scale);
    _animLayout->setPosition((width - TITLE_WIDTH * scale) / 2, top);
    // The light of a season.
    if (rt::DisplayObject* light = _animLayout->find("light")) {
      const double middle = light->bounds().centre().x;
      light->setWidth(isWide ? WIDE_WIDTH : TITLE_WIDTH);
      light->setX(light->x() + middle - light->bounds().centre().x);
    }
  }
  if (_ageGate) _ageGate->place();
  // The friends stay in sight: where there is little room below them, the tip is smaller.
  double meterY = 0.7 * height + 50;
  const double tipY = 1.1 * meterY;
  if (_tip && _tip->hasImage) meterY -= height / 10;
  meterY = std::max(meterY, top + COUNTER * scale + 2 * GAP);
  if (_meter) _meter->setPosition(width / 2, meterY);
  if (_tip) {
    _tip->setScale(1);
    const double tall = _tip->height(), upper = std::max(tipY - tall / 2, meterY + 3 * GAP);
    const double tipScale = std::min(1.0, (height - GAP - upper) / tall);
    _tip->setScale(tipScale);
    _tip->setPosition(width / 2, upper + tall * tipScale / 2);
  }
  double belowPlay = 0;
  if (_genericButton) {
    const SubObject& spot = playSpot();
    const double highest = top + AWNING * scale + 0.6 * spot.height;
    // In a wide window the counter lies below the screen, but nobody could begin without the buttons.
    const double below = GAP + (_connect ? _layout->getChildByName("connect_btn")->height : 0);
    const double lowest = height - below - spot.height / 2;
    _genericButton->setPosition(width * spot.x, std::min(std::max(height * spot.y, highest), lowest));
    belowPlay = _genericButton->y() + spot.height / 2;
  }
  if (_connect) _connect->place(*_layout->getChildByName("connect_btn"), belowPlay);
}

// While pictures load, nothing jumps.
void LoadingGameScreen::onResize() {
  if (_fromMainGame && !_assetsLoaded) return;
  addPicture();
  place();
  _ui.bus.dispatchEventWith(NotificationType::SCREEN_INVALIDATED);
}

// ---- Loading, and what comes then

void LoadingGameScreen::updateProgress(double value) {
  if (_fromMainGame) addMeter();
  if (_meter) _meter->update(value);
}

void LoadingGameScreen::completeLoad() {
  _assetsLoaded = true;
  if (const rt::Ref<LoaderMeter> meter = std::exchange(_meter, nullptr)) meter->removeFromParent(true);
}

void LoadingGameScreen::postLoadActions() {
  Singleton& singleton = Singleton::instance();
  if (_fromMainGame) {
    _ui.bus.dispatchEventWith(NotificationType::APP_INIT_END);
    singleton.deviceVitalsManager().endFPSTracking();
    singleton.deviceVitalsManager().endMemoryTracking();
  }
  if (_ui.lockRotation) _ui.lockRotation(false);
  AgeGate::tellDeviceToken();
  if (_hasPlayButton) {
    addAnimLayout();
    place();
    enter();
    askOrLetPlay();
    countBuild();
    singleton.tracking().trackTimespan(Track::GAMESTART_PLAYENABLED);
  }
  singleton.tracking().trackEvent(Track::APP_TITLESCREEN_START);
  // Whoever hears it takes this screen away.
  if (!_hasPlayButton) complete();
}

void LoadingGameScreen::countBuild() {
  User& user = *Singleton::instance().user();
  if (user.lastBuild != GameConfig::VERSION) {
    ++user.buildsPlayed;
    user.lastBuild = GameConfig::VERSION;
  }
  if (user.firstBuild.empty()) user.firstBuild = GameConfig::VERSION;
}

void LoadingGameScreen::onPlay() {
  _genericButton->off<&LoadingGameScreen::onPlay>("triggered", *this);
  complete();
}

void LoadingGameScreen::complete() {
  if (std::exchange(_isComplete, true)) return;
  if (CRMManager* offers = CRMManager::current()) offers->removePlayScreenBadge();
  Singleton::instance().tracking().startTimespanTrack(Track::HITPLAY_FIRSTSCENE);
  const rt::Ref<LoadingGameScreen> keep(this);
  dispatchEventWith("complete");
}

// What it covers has begun already.
void LoadingGameScreen::leave() {
  setTouchable(false);
  _picture->setBlendMode(rt::BlendMode::normal);
  _ui.engine.plain.tween(*this, FADE).to("alpha", 0);
  // Even if somebody ends all motions.
  _ui.engine.timers.after(FADE, *this, [this] { removeFromParent(true); });
}

}  // namespace match
