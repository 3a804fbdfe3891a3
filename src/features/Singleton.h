#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/InjectionManager.h"
#include "assets/AssetManager.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "assets/FolderAssetLoader.h"
#include "config/BootstrapConfig.h"
#include "config/BuildConfig.h"
#include "config/ConfigUpdateManager.h"
#include "config/GameSetting.h"
#include "config/LoadConfigCommand.h"
#include "config/SessionFlagsVO.h"
#include "features/GameQuestions.h"
#include "runtime/engine/Engine.h"
#include "ui/OrientationManager.h"
#include "ui/UiKit.h"

namespace match {

class AccountDeleter;
class AdFeatureManager;
class ConfigPopupManager;
class DailyRewardManager;
class DragonBoneAnimationManager;
class CrashUploader;
class GameController;
class GrantLedger;
class GSAsyncQueue;
class GSUser;
class IAd;
class InboxManager;
class InitGameServices;
class DeviceVitalsManager;
class FlowPersistence;
class LifeManager;
class LiveFeatures;
class LoadingFlowManager;
class LocalNotificationsManager;
class PassedFriendManager;
class PersistenceWatcher;
class PhoneServices;
class PlaySessionManager;
class PopupFlowManagerV2;
class PushNoteOptinFlowManager;
class RatingsManager;
class SocialServices;
class StarManager;
class StoreTracking;
class PurchaseFlowManager;
class RewardsManager;
class StoreManager;
class TestAdService;
class TestPurchaseService;
class TimeManager;
class TrackingManager;
class TrackingRecords;
class TutorialManager;
class TutorialStage;
class UIManager;
class UpdateGameManager;
class UnlimitedBoosterManager;
class UserBoostersManager;
class VersionChangeNotifier;
class User;
class ViewServices;
class VLRDynamicTuningServicesAPI;
class WholeGame;

// Who exists in a running game, made in one order: first what needs nobody, with the services' start;
// `setup`, once they have answered; `init`, when the player goes on to play. Whoever is made first also hears
// first, and some rely on it: a new manager takes its place among the others here. Screens and popups reach
// everybody through it; whoever isn't there (yet) is none, and the game goes on without.
class Singleton : public rt::Object {
 public:
  explicit Singleton(rt::Engine& engine, const BuildConfig& build = {});
  ~Singleton() override;
  // The one that there is; throws when there is none.
  static Singleton& instance();
  static bool exists();

  const BuildConfig& build() const { return _build; }
  rt::EventDispatcher& bus() const { return *_bus; }
  // Waits for the game's services, which have to be handed to it.
  ConfigUpdateManager& configUpdateManager() const { return *_configUpdateManager; }
  AssetManager& assets() const { return *_assets; }
  rt::Engine& engine() const { return _engine; }
  GameQuestions& questions() { return _questions; }
  SessionFlagsVO& sessionFlags() { return _sessionFlags; }
  const BuildConfig& buildConfig() const { return _build; }
  LoadConfigCommand& configs() const { return *_configs; }
  FolderAssetLoader& assetLoader() const { return *_loader; }
  TrackingManager& tracking() const { return *_tracking; }
  CrashUploader& crashUploader() const { return *_crashUploader; }
  // Links, crash reports and attribution, from `setup` on.
  PhoneServices* phoneServices() const { return _phoneServices.get(); }
  // Its measures begin before `setup`.
  DeviceVitalsManager& deviceVitalsManager() const { return *_deviceVitalsManager; }
  // What the services were started with.
  const rt::Value& gsDescriptor() const;
  // From `setup` on.
  User* user() const { return _user.get(); }
  GSUser* gsUser() const { return _gsUser.get(); }
  // Who grants things, each once.
  GrantLedger* grantLedger() const { return _grantLedger.get(); }
  // Who pays what configs promise, and where gifts wait to be picked up.
  RewardsManager* rewardManager() const { return _rewardManager.get(); }
  InboxManager* inboxManager() const { return _inboxManager.get(); }
  // What events remember of their popups.
  FlowPersistence* flowPersistence() const { return _flowPersistence.get(); }
  LifeManager* lifeManager() const { return _lifeManager.get(); }
  UserBoostersManager* userBoostersManager() const { return _userBoostersManager.get(); }
  UnlimitedBoosterManager* unlimitedBoosterManager() const { return _unlimitedBoosterManager.get(); }
  // What is for sale, from `init` on, and who buys it for coins.
  StoreManager* storeManager() const { return _storeManager.get(); }
  PurchaseFlowManager* purchaseFlowManager() const { return _purchaseFlowManager.get(); }
  // There is no store for real money on this platform, but one that does everything but take it.
  TestPurchaseService& purchaseService() const { return *_purchaseService; }
  // Who plays videos, from `init` on, and the rules by which they are offered.
  IAd* adVideoManager() const { return _adVideoManager.get(); }
  AdFeatureManager* adFeatureManager() const { return _adFeatureManager.get(); }
  // No network of ads serves this platform: a dark panel stands for a video.
  TestAdService& adService() const { return *_adService; }
  GSAsyncQueue* asyncQueue() const { return _asyncQueue.get(); }
  UIManager* uiManager() const { return _uiManager.get(); }
  // Only where there are services.
  PersistenceWatcher* persistenceWatcher() const { return _persistenceWatcher.get(); }
  TimeManager* timeManager() const { return _timeManager.get(); }
  LoadingFlowManager* loadingFlowManager() const { return _loadingFlowManager.get(); }
  PassedFriendManager* passedFriendManager() const { return _passedFriendManager.get(); }
  // Friends, from `setup` on.
  SocialServices* socialServices() const { return _socialServices.get(); }
  StarManager* starManager() const { return _starManager.get(); }
  // What brings players back, and what they are asked on the map.
  LocalNotificationsManager* localNotificationsManager() const { return _localNotificationsManager.get(); }
  PushNoteOptinFlowManager* pushNoteOptinFlowManager() const { return _pushNoteOptinFlowManager.get(); }
  RatingsManager* ratingsManager() const { return _ratingsManager.get(); }
  UpdateGameManager* updateGameManager() const { return _updateGameManager.get(); }
  // When the configs are there.
  void initVersionChangeNotifier();
  // A chest for each day.
  DailyRewardManager* dailyRewardManager() const { return _dailyRewardManager.get(); }
  // Figures with skeletons.
  DragonBoneAnimationManager& dragonBoneManager() const { return *_dragonBoneManager; }
  // From `init` on, before there is a screen.
  AccountDeleter* accountDeleter() const { return _accountDeleter.get(); }
  PopupFlowManagerV2* popupFlowManager() const { return _popupFlowManager.get(); }
  ConfigPopupManager* configPopupManager() const { return _configPopupManager.get(); }
  // From `setup` on: what comes and goes, such as events and offers.
  LiveFeatures& features() const { return *_features; }
  // From `init` on: the one board, and who shows it. They outlive the screens on which levels are played.
  GameController* gameController() const { return _gameController.get(); }
  ViewServices* viewServices() const { return _viewServices.get(); }
  // How hard levels are for this player.
  VLRDynamicTuningServicesAPI* dynamicTuningServiceAPI() const { return _dynamicTuningServiceAPI.get(); }
  TutorialManager* tutorialManager() const { return _tutorialManager.get(); }
  TutorialStage* tutorialStage() const { return _tutorialStage.get(); }
  // The same seed and moves give the same game. To be set before `init`.
  int seed = 0;

  bool gsInited() const { return _gsInited; }
  bool inited() const { return _inited; }
  // Everything that was saved is known, and play begins. Once. All screens will lie in `container`.
  void init(rt::Container& container);
  // A change is told once play has begun.
  bool networkAvailable() const { return _networkAvailable; }
  void setNetworkAvailable(bool available);
  bool appInBackground() const { return _appInBackground; }
  void setAppInBackground(bool is);
  // `ready` comes once all of it and the profile are there, at the earliest in the next frame.
  void load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready);
  // All that the player has achieved is on the disk when this returns; false when it couldn't be written.
  bool saveNow();
  // Without waiting for the disk.
  void saveSoon();

 private:
  void choosePictures();
  void readSettings();
  void startTracking();
  bool hasAgreed() const;
  std::string_view activeScreen() const;
  void startInterface();
  void startServices();
  void setup();
  void makeReminders();
  void makeTuning();
  void hookServices();
  void makeStore();
  void makeDailyRewards();
  void makeAds();
  void makeBoard();
  void makeTutorials();
  void onStateChange();
  void onStateRecovered(rt::Event& event);

  rt::Engine& _engine;
  InjectionManager _injectionManager;
  rt::Ref<rt::EventDispatcher> _bus = _injectionManager.getService<rt::EventDispatcher>();
  GameQuestions _questions;
  SessionFlagsVO _sessionFlags;
  BootstrapConfig _embedded;
  // Stays, to bring the texts of another language.
  rt::Ref<LoadConfigCommand> _configs;
  rt::Ref<ConfigUpdateManager> _configUpdateManager;
  BuildConfig _build;
  rt::Ref<InitGameServices> _services;
  GameSetting _setting{_build};
  DynamicEmbeddedAssets _sounds;
  rt::Ref<AssetManager> _assets;
  rt::Ref<FolderAssetLoader> _loader;
  rt::Ref<UiKit> _ui;
  rt::Ref<OrientationManager> _orientation;
  rt::Ref<TrackingManager> _tracking;
  rt::Ref<CrashUploader> _crashUploader;
  rt::Ref<TrackingRecords> _trackingRecords;
  rt::Ref<DeviceVitalsManager> _deviceVitalsManager;
  rt::Ref<UIManager> _uiManager;
  rt::Ref<PersistenceWatcher> _persistenceWatcher;
  rt::Ref<PhoneServices> _phoneServices;
  rt::Ref<GSUser> _gsUser;
  rt::Ref<User> _user;
  rt::Ref<GrantLedger> _grantLedger;
  rt::Ref<FlowPersistence> _flowPersistence;
  rt::Ref<LifeManager> _lifeManager;
  rt::Ref<UserBoostersManager> _userBoostersManager;
  rt::Ref<UnlimitedBoosterManager> _unlimitedBoosterManager;
  rt::Ref<RewardsManager> _rewardManager;
  rt::Ref<InboxManager> _inboxManager;
  rt::Ref<TestPurchaseService> _purchaseService;
  rt::Ref<StoreManager> _storeManager;
  rt::Ref<StoreTracking> _storeTracking;
  rt::Ref<PurchaseFlowManager> _purchaseFlowManager;
  rt::Ref<TestAdService> _adService;
  rt::Ref<AdFeatureManager> _adFeatureManager;
  rt::Ref<IAd> _adVideoManager;
  rt::Ref<GSAsyncQueue> _asyncQueue;
  rt::Ref<TimeManager> _timeManager;
  rt::Ref<LoadingFlowManager> _loadingFlowManager;
  rt::Ref<PlaySessionManager> _playSessionManager;
  rt::Ref<VersionChangeNotifier> _versionChangeNotifier;
  rt::Ref<PassedFriendManager> _passedFriendManager;
  rt::Ref<SocialServices> _socialServices;
  rt::Ref<StarManager> _starManager;
  rt::Ref<DailyRewardManager> _dailyRewardManager;
  rt::Ref<DragonBoneAnimationManager> _dragonBoneManager;
  rt::Ref<LocalNotificationsManager> _localNotificationsManager;
  rt::Ref<PushNoteOptinFlowManager> _pushNoteOptinFlowManager;
  rt::Ref<RatingsManager> _ratingsManager;
  rt::Ref<UpdateGameManager> _updateGameManager;
  rt::Ref<AccountDeleter> _accountDeleter;
  rt::Ref<PopupFlowManagerV2> _popupFlowManager;
  rt::Ref<ConfigPopupManager> _configPopupManager;
  rt::Ref<LiveFeatures> _features;
  rt::Ref<VLRDynamicTuningServicesAPI> _dynamicTuningServiceAPI;
  std::unique_ptr<WholeGame> _wholeGame;
  rt::Ref<ViewServices> _viewServices;
  rt::Ref<GameController> _gameController;
  rt::Ref<TutorialStage> _tutorialStage;
  rt::Ref<TutorialManager> _tutorialManager;
  bool _gsInited = false;
  bool _inited = false;
  bool _networkAvailable = true;
  bool _appInBackground = false;
};

}  // namespace match
