#include "features/start/StartupManager.h"

#include "assets/ResourceManager.h"
#include "config/GameConfig.h"
#include "config/RemoteConfig.h"
#include "features/Singleton.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "features/social/SocialServices.h"
#include "runtime/page/Page.h"

namespace match {
namespace {

// Their names are what the analysts see, one after the other. Most have been done by now: what needs nobody
// is made at the very start, and the rest when the player goes on.
struct Done : ICommand {
  void execute() override { complete(); }
};
struct InitTutorialManager : Done {};
struct InitConfigUpdateManager : Done {};
struct InitConfigPopupManager : Done {};
struct InitStoreManager : Done {};
struct InitPopupFlowManager : Done {};

// Where no server has sent anything, the configs that ship are all there is.
namespace shipped {
struct LoadConfigCommand : Done {};
struct InitGameConfig : Done {};
}  // namespace shipped

struct InitSocialManager : ICommand {
  explicit InitSocialManager(SocialManager& manager) : manager(manager) {}
  void execute() override {
    manager.init();
    complete();
  }
  SocialManager& manager;
};

// In a browser the player is logged in to the page around the game, so the game waits for its word, but not
// for long. Whoever logs out of it later gets the page anew, which asks them in.
struct InitWebSocialManager : ICommand {
  explicit InitWebSocialManager(Singleton& game) : game(game), manager(*game.socialServices()->manager()) {}
  void execute() override {
    using Type = SocialEventType;
    manager.on(Type::LOGOUT, *this, [](rt::Event&) {
      const std::string address = GameConfig::FB_APP_URL + GameConfig::FB_APP_NS + '/';
      if (rt::Page::current) rt::Page::current->call("window.top.location.replace", {address});
    });
    manager.on(Type::LOGIN, *this, [this](rt::Event&) {
      release();
      complete();
    });
    for (const Type::Name failure : {Type::LOGIN_FAILED, Type::LOGIN_CANCELED, Type::INIT_FAILED})
      manager.on(failure, *this, [this](rt::Event&) {
        if (manager.connected()) manager.logout();
      });
    manager.on(Type::INIT_SUCCESS, *this, [this](rt::Event&) {
      manager.publishPermissionsCheck([this] {
        manager.data().refresh();
        complete();
      });
    });
    manager.init();
    game.engine().timers.after(GameConfig::URL_TIMEOUT, *this, [this] { complete(); });
  }
  Singleton& game;
  SocialManager& manager;
};

struct InitVersionChangeNotifier : ICommand {
  explicit InitVersionChangeNotifier(Singleton& singleton) : singleton(singleton) {}
  void execute() override {
    singleton.initVersionChangeNotifier();
    complete();
  }
  Singleton& singleton;
};

}  // namespace

StartupManager::StartupManager(Singleton& singleton) : BaseStartupManager(singleton.questions()) {
  if (RemoteConfig::current.size() > 0 && !singleton.configUpdateManager().hasUpdated()) {
    addCommand(rt::Ref<ICommand>(&singleton.configs()));
    addCommand(rt::make<InitGameConfig>(singleton.engine().clock, singleton.engine().system.device));
  } else {
    addCommand(rt::make<shipped::LoadConfigCommand>());
    addCommand(rt::make<shipped::InitGameConfig>());
  }
  // Nothing is queued there yet.
  addCommand(rt::make<LoadAssetCommand>(rt::make<ResourceManager>(
      singleton.engine().system.http, singleton.gsDescriptor()["resources"]["url"].text())));
  addCommand(rt::make<InitTutorialManager>());
  if (!singleton.build().MOBILE_BUILD) addCommand(rt::make<InitStoreManager>());
  addCommand(rt::make<InitConfigUpdateManager>());
  addCommand(rt::make<InitConfigPopupManager>());
  if (singleton.build().FACEBOOK_ENABLE) {
    if (singleton.build().MOBILE_BUILD) {
      addCommand(rt::make<InitSocialManager>(*singleton.socialServices()->manager()));
    } else {
      _page = rt::make<InitWebSocialManager>(singleton);
      addCommand(_page);
    }
  }
  addCommand(rt::make<InitVersionChangeNotifier>(singleton));
}

PostStartupManager::PostStartupManager(Singleton& singleton) : BaseStartupManager(singleton.questions()) {
  if (singleton.build().MOBILE_BUILD) addCommand(rt::make<InitStoreManager>());
  addCommand(rt::make<InitPopupFlowManager>());
}

}  // namespace match
