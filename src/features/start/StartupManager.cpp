#include "features/start/StartupManager.h"

#include "config/RemoteConfig.h"
#include "features/Singleton.h"

namespace match {
namespace {

// Makes or starts one manager, and is done. Its name is what the analysts see.
struct InitCommand : ICommand {
  explicit InitCommand(Singleton& singleton) : singleton(singleton) {}
  Singleton& singleton;
};

struct InitVersionChangeNotifier : InitCommand {
  using InitCommand::InitCommand;
  void execute() override {
    singleton.initVersionChangeNotifier();
    complete();
  }
};

}  // namespace

StartupManager::StartupManager(Singleton& singleton) : BaseStartupManager(singleton.questions()) {
  // What ships was loaded at the very start; only what a server lays over it is new.
  if (RemoteConfig::current.size() > 0 && !singleton.configUpdateManager().hasUpdated()) {
    addCommand(rt::Ref<ICommand>(&singleton.configs()));
    addCommand(rt::make<InitGameConfig>(singleton.engine().clock, singleton.engine().system.device));
  }
  addCommand(rt::make<InitVersionChangeNotifier>(singleton));
}

PostStartupManager::PostStartupManager(Singleton& singleton) : BaseStartupManager(singleton.questions()) {}

}  // namespace match
