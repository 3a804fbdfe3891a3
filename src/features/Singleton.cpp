#include "features/Singleton.h"

#include <memory>

#include "animation/DragonBoneAnimationManager.h"
#include "app/NotificationType.h"
#include "app/OrvoTimer.h"
#include "app/device/Facebook.h"
#include "app/device/PlatformUtil.h"
#include "app/device/Ratings.h"
#include "app/device/TestNotificationService.h"
#include "app/device/TestRatingService.h"
#include "assets/FileLoader.h"
#include "assets/Fonts.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/ExperimentManager.h"
#include "config/GameConfig.h"
#include "config/InitGameConfig.h"
#include "config/JSONLoader.h"
#include "config/LocalizationUtil.h"
#include "config/RemoteConfig.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/account/AccountPopups.h"
#include "features/ads/AdFakeManager.h"
#include "features/ads/AdMediationManager.h"
#include "features/ads/InterstitialPromptPopup.h"
#include "features/ads/TestAdService.h"
#include "features/ads/TestVideoPopUp.h"
#include "features/boosters/UnlimitedBoosterManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/consent/CCPAController.h"
#include "features/consent/PrivacyPolicyPopUp.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "features/dailyRewards/DailyRewardPopUp.h"
#include "features/events/LiveFeatures.h"
#include "features/inbox/InboxManager.h"
#include "features/inbox/ServerInbox.h"
#include "features/level/GameMainScreen.h"
#include "features/level/WholeGame.h"
#include "features/lives/LifeManager.h"
#include "features/map/Pomo.h"
#include "features/map/popups/ConfigPopupManager.h"
#include "features/map/popups/FlowPersistence.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/phone/PhoneServices.h"
#include "features/profile/GSAsyncQueue.h"
#include "features/profile/User.h"
#include "features/promotions/GiftReceivedFromCRMPopup.h"
#include "features/rating/RatingPopup.h"
#include "features/rating/RatingsManager.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/reminders/PushNoteOptinFlowManager.h"
#include "features/reminders/PushNoteOptinPopup.h"
#include "features/rewards/GrantLedger.h"
#include "features/rewards/RewardsManager.h"
#include "features/screens/DevTools.h"
#include "features/screens/UIManager.h"
#include "features/social/GameSocialHelper.h"
#include "features/social/PassedFriendManager.h"
#include "features/social/SocialManager.h"
#include "features/social/SocialServices.h"
#include "features/stars/StarManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/start/InitGameServices.h"
#include "features/start/LoadingFlowManager.h"
#include "features/start/PersistenceWatcher.h"
#include "features/start/PlaySessionManager.h"
#include "features/start/ServerAddresses.h"
#include "features/start/TimeManager.h"
#include "features/start/VersionChangeNotifier.h"
#include "features/store/PurchaseFlowManager.h"
#include "features/store/StoreManager.h"
#include "features/store/TestPurchaseService.h"
#include "features/store/popups/PurchasePopups.h"
#include "features/support/SupportRequest.h"
#include "features/tracking/AnalyticsLog.h"
#include "features/tracking/OrvoAnalyticsManager.h"
#include "features/tracking/StoreTracking.h"
#include "features/tracking/TrackingManager.h"
#include "features/tracking/TrackingRecords.h"
#include "features/tracking/server/AnalyticsManager.h"
#include "features/tracking/server/AnalyticsRelay.h"
#include "features/tuning/VLRDynamicTuningServicesAPI.h"
#include "features/tutorial/TutorialManager.h"
#include "features/tutorial/TutorialStage.h"
#include "features/update/UpdateGameManager.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "gs/services/PromotionServices.h"
#include "gs/system/Runtime.h"
#include "model/MatchManager.h"
#include "runtime/core/Failure.h"
#include "runtime/page/Page.h"
#include "ui/buttons/ButtonTooltip.h"
#include "view/AnimationManager.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

gs::Client* client() {
  return gs::GS::isInitialized() ? &gs::GS::api() : nullptr;
}

gs::Persistence* persistence() {
  return client() ? &client()->persistence() : nullptr;
}

bool isSocialConnected() {
  return Singleton::instance().questions().isSocialConnected();
}

constexpr std::string_view DESCRIPTOR = "data/configs/application.xml";

// Below a phone's system lies another one, whose name says nothing about the phone.
void nameSystem(rt::Device& device) {
  const rt::Value phone = OrvoMobile::deviceInfo();
  if (!phone["systemName"]) return;
  std::string system = rt::join(phone["systemName"].text(), ' ', phone["systemVersion"].text());
  if (PlatformUtil::isiOS()) system += ' ' + phone["deviceModel"].text();
  device.set("system", system);
}

// Nobody goes on with a level that another player has reached, or hears what they have won in it.
void leaveUnreachedLevel(Singleton& game) {
  User& user = *game.user();
  user.levelUpLevel.clear();
  const UIManager* screens = game.uiManager();
  if (!screens || screens->activeScreenID() != ScreenID::GAME_MAIN_SCREEN) return;
  const LevelDef* level = game.gameController()->board().level();
  if (!level || level->event != 0 || user.isLevelUnlocked(level->episode, level->game)) return;
  user.setOpenWin(nullptr);
  game.engine().timers.after(0, game, [&bus = game.bus()] {
    bus.dispatchEventWith(NotificationType::CLOSE_POPUPS);
    bus.dispatchEventWith(NotificationType::EXIT_GAME);
  });
}

Singleton* current = nullptr;

}  // namespace

Singleton::Singleton(rt::Engine& engine, const BuildConfig& build)
    : _engine(engine),
      _embedded(engine.system.content),
      _build(build),
      _sounds(engine.system.content),
      _assets(rt::make<AssetManager>(engine.system.content, engine.timers, *_bus)),
      _loader(rt::make<FolderAssetLoader>(engine.system.content, *_assets)) {
  if (current) throw std::logic_error("Singleton enforce fail!");
  AccountDeleter::forget(engine.system);
  // What one listener gets wrong costs nobody else anything.
  _bus->guardListeners();
  choosePictures();
  engine.stage->on<&Singleton::choosePictures>("resize", *this);
  OrvoTimer::setClock(&engine.clock);
  NativePlatform::current = {&engine.system, &engine.timers};
  // Whoever has asked before found no phone.
  OrvoMobile::end();
  if (!PlatformUtil::isPhone()) {
    TestNotificationService::install(engine.system.modules, engine.system.data, engine.clock);
    TestRatingService::install(engine.system.modules, engine.system.data);
  }
  OrvoMobile::init(engine.stage.get());
  nameSystem(engine.system.device);
  if (rt::Page::current)
    engine.system.device.set("userAgent", rt::Page::current->call("window.navigator.userAgent.toString"));
  if (!SocialServices::hasNetwork()) _build.FACEBOOK_ENABLE = false;
  FontsManager::maker = engine.system.device.maker();
  FontsManager::addFonts(engine.system.content);
  readSettings();
  // The configs know some devices' notches better than the devices.
  PlatformUtil::updateAreaInsets();
  startTracking();
  _deviceVitalsManager =
      rt::make<DeviceVitalsManager>(*engine.stage, engine.system.device, engine.clock, nullptr);
  _deviceVitalsManager->hasRested = [&engine] { return engine.hasRested(); };
  _purchaseService = rt::make<TestPurchaseService>(engine.timers, engine.system.data);
  _adService = rt::make<TestAdService>(engine.timers);
  startServices();
  if (!engine.system.content.exists("sounds"))
    rt::logWarning("there are no sounds in ", engine.system.content.path());
  Sounds::start(
      {*engine.sounds, _sounds, _setting, *_bus, *engine.stage, engine.timers, _questions.trackEvent});
  Sounds::init();
  _assets->enqueueWithName("particles/megapex.xml", AssetManager::PARTICLES);
  _loader->enqueueFonts();
  startInterface();
  current = this;
}

Singleton::~Singleton() {
  saveNow();
  if (_tutorialManager) _tutorialManager->dispose();
  if (_tutorialStage) _tutorialStage->dispose();
  if (_uiManager) _uiManager->dispose();
  _configPopupManager = nullptr;
  ExperimentManager::instance().setReport({});
  if (_gameController) _gameController->dispose();
  if (_viewServices) _viewServices->dispose();
  current = nullptr;
  Sounds::end();
  _orientation = nullptr;
  ButtonTooltip::isCelebrating = {};
  _ui = nullptr;
  _assets->dispose();
  gs::GS::reset();
  gs::Runtime::current = nullptr;
  RemoteConfig::current = {};
  Ratings::end();
  Helpshift::end();
  Crashlytics::end();
  Facebook::end();
  OrvoMobile::end();
  NativePlatform::current = {};
  OrvoTimer::setClock(nullptr);
  ConfigsGetter::disposeConfigGetter();
}

Singleton& Singleton::instance() {
  if (!current) throw std::logic_error("the game hasn't been set up");
  return *current;
}

bool Singleton::exists() {
  return current != nullptr;
}

// A window on a desktop may grow, and gets the finer ones then.
void Singleton::choosePictures() {
  FileLoader::suitScreen(_engine.stage->contentScale());
}

// Who we are, the device, the configs, and last the texts.
void Singleton::readSettings() {
  rt::System& system = _engine.system;
  const rt::Device& device = system.device;
  const std::vector<std::string> languages = device.languages();
  const std::string descriptor = system.content.read(DESCRIPTOR).value_or("");
  rt::ParseError error;
  if (!descriptor.empty() && !rt::parseXml(descriptor, &error)) rt::logError(error.at(DESCRIPTOR));
  GameConfig::loadConfigWithDescriptor(descriptor, device.maker());
  // That shop has no page for them.
  if (GameConfig::VENDOR == VendorFlag::AMAZON) _build.RATINGS_ENABLE = false;
  TextManager::isWeb = !_build.MOBILE_BUILD;
  GameConfig::initPerformanceVariables(device.maker(), device.system());
  if (rt::Page::current) GameConfig::initPageParameters(rt::Page::current->parameters());
  GameConfig::init(languages.empty() ? "" : languages.front());
  FontsManager::followLanguage();
  ConfigsGetter::initConfigGetter(std::make_unique<JSONLoader>(system.content));
  const auto downloader = rt::make<FileDownloader>(system.content, system.data, system.http);
  _configs = rt::make<LoadConfigCommand>(downloader, _embedded);
  _configUpdateManager = rt::make<ConfigUpdateManager>(downloader, _embedded, _engine.clock, device);
  _configs->execute();
  rt::make<InitGameConfig>(_engine.clock, device)->execute();
  LocalizationUtil::loadLocals();
}

// To the privacy policy; nobody has before it's known who plays.
bool Singleton::hasAgreed() const {
  return !_build.CONSENT_ENABLED || (_user && _user->seenPrivacyPolicy());
}

void Singleton::startTracking() {
  rt::System& system = _engine.system;
  const auto log = rt::make<AnalyticsLog>(system.data, _engine.clock, _build.SHOW_EVENTS);
  rt::Ref<AnalyticsClient> analysts = log;
  const ServerAddresses servers(_embedded, _build);
  rt::Ref<AnalyticsManager> figures;
  if (!servers.figures.empty()) figures = rt::make<AnalyticsManager>(system, _engine.timers, servers.figures);
  if (figures || !servers.revenue.empty()) analysts = rt::make<AnalyticsRelay>(log, figures);
  _tracking = rt::make<TrackingManager>(
      *_bus, _engine.clock, _questions,
      rt::make<OrvoAnalyticsManager>(analysts, _engine.clock, system.device, [this] { return hasAgreed(); }));
  _crashUploader = rt::make<CrashUploader>(system);
  _trackingRecords = rt::make<TrackingRecords>(TrackingRecords::Services{
      *_bus, system.device, _questions, *_tracking, *_crashUploader,
      [this] { return _gameController ? &_gameController->board() : nullptr; },
      [this] { return _versionChangeNotifier.get(); }, [this] { return activeScreen(); }});
  ExperimentManager::instance().setReport(_questions.trackEvent, [this] { _tracking->flush(); });
}

std::string_view Singleton::activeScreen() const {
  return _uiManager ? _uiManager->activeScreenID() : std::string_view();
}

void Singleton::startInterface() {
  rt::registerEase("BackDecelerate",
                   rt::easeFromSegments({{0, 0.51, 0.768}, {0.768, 1.026, 1.032}, {1.032, 1.038, 1}}));
  Layouts::start(_engine.system.content);
  _ui = rt::make<UiKit>(_engine, *_bus, *_assets, _build);
  _ui->loader = _loader.get();
  _ui->track = _questions.trackEvent;
  _dragonBoneManager = rt::make<DragonBoneAnimationManager>(_engine.frames, _sounds, *_assets);
  _orientation = rt::make<OrientationManager>(_engine, *_assets);
  _ui->lockRotation = [this](bool isLocked) { _orientation->setLockRotation(isLocked); };
  _ui->isVideoAwaited = [this] { return _adVideoManager && _adVideoManager->adPlaying(); };
  ButtonTooltip::isCelebrating = [this] {
    return activeScreen() == ScreenID::GAME_MAIN_SCREEN && _gameController &&
           _gameController->board().rules().gameState() == GameState::GAME_COMPLETE;
  };
}

// The player's switches come back before the first sound.
void Singleton::startServices() {
  _services = rt::make<InitGameServices>(_engine, _embedded, _build, [this](bool) { setup(); });
  if (!GameConfig::ENABLE_GS) {
    _engine.timers.after(0, *this, [this] { setup(); });
    return;
  }
  gs::Runtime::current = rt::make<gs::Runtime>(_engine.timers, _engine.system, *_engine.window);
  _services->execute();
  if (gs::GS::isInitialized()) _setting.keepIn(gs::GS::api().persistence());
}

const rt::Value& Singleton::gsDescriptor() const {
  return _services->descriptor();
}

void Singleton::setup() {
  GSUser::syncOp("CheckSaveOp");
  _uiManager = rt::make<UIManager>(*this);
  if (client()) _persistenceWatcher = rt::make<PersistenceWatcher>(*client());
  _gsUser = rt::make<GSUser>(_engine.clock, _questions);
  _user = rt::make<User>(User::Services{*_bus, _engine.clock, _questions, *_gsUser, _sessionFlags});
  if (persistence()) _user->keepIn(*persistence());
  _questions.mayDataBeSold.answer(*_user,
                                  [this] { return CCPAController(*_user, _questions).IsSellingData(); });
  _grantLedger = rt::make<GrantLedger>();
  _flowPersistence = rt::make<FlowPersistence>();
  _lifeManager =
      rt::make<LifeManager>(LifeManager::Services{*_bus, _engine.timers, _questions, _sessionFlags, *_user});
  _userBoostersManager =
      rt::make<UserBoostersManager>(UserBoostersManager::Services{*_bus, _questions, *_gsUser, *_user});
  _unlimitedBoosterManager =
      rt::make<UnlimitedBoosterManager>(UnlimitedBoosterManager::Services{*_bus, _engine.timers, _questions});
  _user->joinLedger(*_grantLedger);
  _lifeManager->joinLedger(*_grantLedger);
  _userBoostersManager->joinLedger(*_grantLedger);
  _unlimitedBoosterManager->joinLedger(*_grantLedger);
  _rewardManager = rt::make<RewardsManager>(RewardsManager::Services{*_grantLedger, *_user, *_lifeManager});
  _inboxManager = rt::make<InboxManager>(
      InboxManager::Services{*_user, *_rewardManager, *_grantLedger, [this] { return _networkAvailable; },
                             [](const InboxManager::Friends& friends, const auto& sent) {
                               if (GameSocialHelper* helper = GameSocialHelper::current())
                                 helper->sendLives(friends, sent);
                             },
                             [](const std::string& friendId) {
                               const GameSocialHelper* helper = GameSocialHelper::current();
                               return helper && helper->isAsking(GameSocialHelper::RQ_TYPE_LIFE, friendId);
                             }});
  if (persistence()) {
    _grantLedger->keepIn(*persistence());
    _flowPersistence->keepIn(*persistence());
    _lifeManager->keepIn(*persistence());
    _userBoostersManager->keepIn(*persistence());
    _unlimitedBoosterManager->keepIn(*persistence());
    _inboxManager->keepIn(*persistence());
  }
  _asyncQueue = rt::make<GSAsyncQueue>(_engine.timers, _questions);
  gs::ServerTime* server = client() && gsDescriptor()["http"]["url"] ? &client()->serverTime() : nullptr;
  _timeManager = rt::make<TimeManager>(TimeManager::Services{*_bus, _engine.clock, server, persistence(),
                                                             [this] { return _user->showDevTool(); }});
  makeDailyRewards();
  if (persistence()) _deviceVitalsManager->keepIn(*persistence());
  _loadingFlowManager = rt::make<LoadingFlowManager>(
      LoadingFlowManager::Player{[this] { return _user->unlockedLevelId(); }, isSocialConnected},
      persistence());
  _playSessionManager = rt::make<PlaySessionManager>(*_bus, _engine.clock, _questions, persistence());
  _starManager = rt::make<StarManager>(
      StarManager::Services{*_bus, _questions, *_user, [this] { return _networkAvailable; }}, persistence());
  makeReminders();
  _socialServices = rt::make<SocialServices>(*this);
  _features = rt::make<LiveFeatures>();
  _features->make(*this);
  _questions.hasSummaryRewards.answer(*_features, [this] { return _features->hasReward(); });
  _phoneServices = rt::make<PhoneServices>(*this);
  makeTuning();
  hookServices();
  _gsInited = true;
  _bus->dispatchEventWith(NotificationType::GS_INITED);
}

void Singleton::makeReminders() {
  _localNotificationsManager = rt::make<LocalNotificationsManager>(
      LocalNotificationsManager::Services{_engine.clock, _questions, *_user, *_lifeManager, _build});
  _pushNoteOptinFlowManager = rt::make<PushNoteOptinFlowManager>(PushNoteOptinFlowManager::Services{
      *_bus, _engine.clock, _questions, *_user,
      [](const std::string& text) { rt::make<PushNoteOptinPopup>(text)->displayPopUp(); }});
  _ratingsManager = rt::make<RatingsManager>(RatingsManager::Services{
      *_bus, _engine.clock, _questions, *_tracking, *_user, [this] { return _networkAvailable; },
      [this] { rt::make<RatingPopup>(*_ratingsManager)->displayPopUp(); }});
  _updateGameManager = rt::make<UpdateGameManager>(*_bus, _questions);
  _questions.showSystemRating.answer(*_ratingsManager, [] { Ratings::showRatePopup(); });
  _localNotificationsManager->join("daily_reward", [this](const LocalNotificationDef&) {
    return _dailyRewardManager->getReminderDelay();
  });
  _localNotificationsManager->join("come_back_rewards", [this](const LocalNotificationDef& reminder) {
    return _inboxManager->comeBackRewards().getReminderDelay(reminder);
  });
  if (persistence()) {
    _localNotificationsManager->keepIn(*persistence());
    _pushNoteOptinFlowManager->keepIn(*persistence());
    _ratingsManager->keepIn(*persistence());
  }
  _localNotificationsManager->listen();
}

void Singleton::makeTuning() {
  _dynamicTuningServiceAPI = rt::make<VLRDynamicTuningServicesAPI>(VLRDynamicTuningServicesAPI::Services{
      _engine.timers, _engine.system.http, _questions, _build.MOBILE_BUILD,
      [this] { return _user->showDevTool(); }, [this] { return _networkAvailable; }});
  if (persistence()) _dynamicTuningServiceAPI->keepIn(*persistence());
  _questions.askForDTSValues.answer(*_dynamicTuningServiceAPI, [this](std::string_view) {
    _dynamicTuningServiceAPI->askForDTSValues([this] { return GameMainScreen::chosenLevel(*this); });
  });
}

void Singleton::hookServices() {
  if (!gs::GS::isInitialized()) return;
  gs::Client& client = gs::GS::api();
  // The services may have had to start twice.
  if (!_setting.isKept()) _setting.keepIn(client.persistence());
  RemoteConfig::current = client.config();
  // The configs are loaded anew with what the server says now, and then the others hear of it.
  client.on(gs::GSEvent::CONFIG_CHANGE, *this,
            [&client](rt::Event&) { RemoteConfig::current = client.config(); });
  _configUpdateManager->init(client);
  _configUpdateManager->on(ICommand::COMPLETE, *this, [this](rt::Event&) {
    for (const char* step : {"LoadConfigCommand", "InitGameConfig"})
      _questions.trackEvent("APP_ITEMLOAD_END", rt::Value::object({{"item_id", step}}));
  });
  client.on(gs::GSEvent::CONFIG_CHANGE, *this,
            [this](rt::Event&) { _bus->dispatchEventWith(NotificationType::GS_CONFIG_CHANGE); });
  client.on<&Singleton::onStateChange>(gs::GSStateEvent::CHANGE, *this);
  client.on<&Singleton::onStateRecovered>(gs::GSStateEvent::RECOVERED, *this);
  const std::string& vendor = GameConfig::VENDOR;
  GSUser::setIdentifier("store", vendor == VendorFlag::APPLE    ? "ios"
                                 : vendor == VendorFlag::GOOGLE ? "android"
                                 : vendor == VendorFlag::AMAZON ? "amazon"
                                                                : "facebook");
  GSUser::setIdentifier("unlockedLevelId", std::to_string(_user->unlockedLevelId()));
  ServerInbox::join(*_inboxManager, _questions);
}

// The server has another state for this player.
void Singleton::onStateChange() {
  _grantLedger->checkAccount();
  if (const rt::Value profile = GSUser::state()["user"]; profile.size() > 0) {
    const std::string before = _user->unlockedLevel();
    const int reached = _user->unlockedLevelIdPure();
    const bool hadWonAll = _user->unlockedGame() == 1 && _user->unlockedEpisode() > GameConfig::MAX_EPISODES;
    _user->fromJSONObject(profile);
    // Another player has logged in.
    const bool isBack = _user->unlockedLevelIdPure() < reached;
    if (isBack) leaveUnreachedLevel(*this);
    if (before != _user->unlockedLevel() && (isBack || !hadWonAll)) {
      // In a level it would mean to give up.
      if (activeScreen() != ScreenID::GAME_MAIN_SCREEN) {
        if (_questions.isTutorialRunning()) _questions.resetTutorial();
        _bus->dispatchEventWith(NotificationType::CLOSE_POPUPS);
      }
      GSUser::setIdentifier("unlockedLevelId", std::to_string(_user->unlockedLevelId()));
      if (RootScreen* root = _uiManager->rootScreen()) root->renewMapScreen();
    }
  }
  _bus->dispatchEventWith(NotificationType::GS_STATE_CHANGED);
}

void Singleton::onStateRecovered(rt::Event& event) {
  const rt::Value kept = event.data()["recoveredState"];
  if (!GSUser::syncOp("RecoverStateOp", rt::Value::object({{"state", kept}})) || !_inited) return;
  onStateChange();
  _user->init();
}

void Singleton::init(rt::Container& container) {
  if (_inited) return;
  // A saved file or a phone may say anything. Whoever stumbles over it keeps nobody else from the game.
  const auto begin = [](const char* who, const auto& step) { rt::Failure::guard(who, step); };
  begin("the profile", [this] {
    if (const rt::Value profile = GSUser::state()["user"]; profile.size() > 0)
      _user->fromJSONObjectAtStart(profile);
  });
  begin("the player", [this] { _user->init(); });
  begin("what comes and goes", [this] { _features->init(); });
  begin("open grants", [this] { _grantLedger->finishOpen(); });
  begin("lives", [this] { _lifeManager->init(GameConfig::MAX_LIFE, GameConfig::LIFE_REPLENISH_TIME); });
  makeStore();
  makeAds();
  begin("the inbox", [this] { _inboxManager->updateInbox(); });
  begin("the record", [this] { _gsUser->appStart(); });
  begin("days", [this] { _playSessionManager->init(); });
  begin("the device", [this] { _deviceVitalsManager->init(); });
  begin("stars", [this] { _starManager->init(); });
  begin("ratings", [this] { _ratingsManager->init(); });
  begin("reminders", [this] { _localNotificationsManager->init(); });
  makeBoard();
  _wholeGame->settleOpenWin();
  // Chooses a level's tutorial before the level is offered.
  makeTutorials();
  SupportRequest::join(*this);
  _accountDeleter = AccountPopups::makeDeleter(*this);
  if (persistence()) _accountDeleter->keepIn(*persistence());
  _configPopupManager = rt::make<ConfigPopupManager>(*this);
  _popupFlowManager = rt::make<PopupFlowManagerV2>(*_bus, _questions, *_user);
  begin("the popups of the map", [this] { _popupFlowManager->init(); });
  // Once more: when the other features began, nobody heard its flag yet.
  begin("daily rewards", [this] { _dailyRewardManager->init(); });
  _uiManager->init(container);
  // Hears of a win before any screen does.
  _passedFriendManager = rt::make<PassedFriendManager>(PassedFriendManager::Services{
      *_bus, _engine.timers, _questions, *_user, isSocialConnected, [this] { return _networkAvailable; }});
  _inited = true;
  begin("the bonus for connecting", [this] { _socialServices->manager()->bonus().pay(); });
  if (GSUser::state()["gsUser"]["consumables"]["coins"].isNone()) _gsUser->setCoinsValuable();
  const rt::Class* console = rt::Class::find(DevTools::ERROR_CONSOLE);
  if (console && GameConfig::EXCEPTION_CONSOLE_ENABLED) console->run("install");
}

void Singleton::initVersionChangeNotifier() {
  _versionChangeNotifier = rt::make<VersionChangeNotifier>(*_bus, persistence());
}

void Singleton::setNetworkAvailable(bool available) {
  if (std::exchange(_networkAvailable, available) == available || !_inited) return;
  _bus->dispatchEventWith(NotificationType::NETWORK_STATUS_CHANGED, false, available);
}

void Singleton::setAppInBackground(bool is) {
  _appInBackground = is;
  if (!is) _bus->dispatchEventWith(NotificationType::APP_BACKGROUND_STATUS, false, false);
}

// What was paid before is given now, when everybody who keeps things is there.
void Singleton::makeStore() {
  _storeManager = rt::make<StoreManager>(
      StoreManager::Services{*_bus, _engine.clock, _questions, *_user, *_grantLedger, *_purchaseService,
                             [this](bool isLocked) { _orientation->setLockRotation(isLocked); }});
  if (persistence()) _storeManager->keepAllIn(*persistence());
  _storeTracking = rt::make<StoreTracking>(StoreTracking::Services{
      *_bus, _questions, *_tracking, *_storeManager, [this] { return activeScreen(); }});
  _purchaseFlowManager = rt::make<PurchaseFlowManager>(PurchaseFlowManager::Services{
      *_bus, _questions, *_user, *_storeManager, [this] { return _networkAvailable; }});
  PurchasePopups::join(*_storeManager, _questions);
  rt::Failure::guard("the store", [this] { _storeManager->init(); });
}

void Singleton::makeDailyRewards() {
  const auto open = [this] { rt::make<DailyRewardPopUp>(_dailyRewardManager->inTutorial())->displayPopUp(); };
  _dailyRewardManager = rt::make<DailyRewardManager>(DailyRewardManager::Services{
      *_bus, _questions, *_timeManager, *_user, *_grantLedger, *_rewardManager, open});
  _dailyRewardManager->joinLedger();
  _timeManager->onServerFound = [this](double by) { _dailyRewardManager->moveClaim(by); };
  if (persistence()) _dailyRewardManager->keepIn(*persistence());
}

// Nobody sees an ad before they have agreed to the game's privacy policy, nor where the law forbids it.
void Singleton::makeAds() {
  const auto mayShowAds = [this] {
    return hasAgreed() && (!client() || client()->service<gs::CCPAService>()->showAds());
  };
  _adFeatureManager = rt::make<AdFeatureManager>(AdFeatureManager::Services{
      *_bus, _engine.clock, _questions, *_user, [this] { return _networkAvailable; }, mayShowAds});
  if (persistence()) _adFeatureManager->keepIn(*persistence());
  if (_adService->outcome == TestAdService::Outcome::NONE)
    _adVideoManager = rt::make<AdFakeManager>();
  else
    _adVideoManager = rt::make<AdMediationManager>(
        AdMediationManager::Services{*_bus, _engine.timers, _questions, *_user, *_adFeatureManager,
                                     *_grantLedger, *_adService, *_engine.window, &PlatformUtil::isPhone});
  _adFeatureManager->init(*_adVideoManager);
  TestVideoPopUp::join(*_adService);
  InterstitialPromptPopup::join(*_adVideoManager, _questions);
  GiftReceivedFromCRMPopup::join(*_adVideoManager, _questions);
  rt::Failure::guard("the ads", [this] { _adVideoManager->init(); });
}

void Singleton::makeBoard() {
  _questions.askForConsent.answer(*_user, [] { PrivacyPolicyPopUp::popupFlowShow(); });
  _wholeGame = std::make_unique<WholeGame>(*this);
  _viewServices = rt::make<ViewServices>(_engine, *_bus, *_assets);
  _viewServices->makeCompanion = &Pomo::onBoard;
  _gameController = rt::make<GameController>(*_viewServices, *_wholeGame, _sessionFlags, seed);
  const BoosterManager& boosters = _gameController->boosterManager();
  _questions.currentBooster.answer(*_gameController, [&boosters] {
    return boosters.currentBooster() ? boosters.currentBooster()->type : std::string();
  });
  _questions.isBoosterAtWork.answer(*_gameController, [&boosters] { return boosters.activated(); });
  _viewServices->animationManager->init();
  _viewServices->gameEffectManager->init();
}

void Singleton::makeTutorials() {
  _tutorialStage = rt::make<TutorialStage>(*_gameController);
  _tutorialManager = rt::make<TutorialManager>(TutorialManager::Services{
      *_bus, _engine.timers, *_viewServices->animationManager, _gameController->board(), *_tutorialStage,
      _questions, *_user, _sessionFlags, _build, [this] { return _uiManager->mapEpisode(); },
      [this] { return _networkAvailable; }});
}

void Singleton::load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready) {
  _loader->enqueuePermanentScenes(scenes);
  _loader->loadScenes(owner, [this, &owner, ready = std::move(ready)] {
    if (_gsInited) return ready();
    _bus->once(NotificationType::GS_INITED, owner, [ready](rt::Event&) { ready(); });
  });
}

void Singleton::saveSoon() {
  if (persistence()) persistence()->hurry();
}

bool Singleton::saveNow() {
  if (!gs::GS::isInitialized()) return false;
  bool isSaved = false;
  rt::Failure::guard("saving", [&] { isSaved = gs::GS::api().persistence().saveNow(); });
  if (!isSaved) rt::logError("not all that the player has achieved could be saved");
  return isSaved;
}

}  // namespace match
