/*
 * Runs one full reload for a change of the server's configs, ignoring changes that arrive while it
 * runs.
 */
#include "config/ConfigUpdateManager.h"

#include "config/GameConfig.h"
#include "gs/core/GSEvent.h"

namespace match {

void ConfigUpdateManager::init(rt::EventDispatcher& services) {
  if (GameConfig::ENABLE_GS)
    services.on<&ConfigUpdateManager::onConfigChange>(gs::GSEvent::CONFIG_CHANGE, *this);
}

void ConfigUpdateManager::onConfigChange() {
  if (isUpdating()) return;
  // Its end lets go of it.
  const rt::Ref<LoadConfigCommand> load = _load = rt::make<LoadConfigCommand>(_downloader, _embedded);
  load->on<&ConfigUpdateManager::onLoaded>(ICommand::COMPLETE, *this);
  load->execute();
}

void ConfigUpdateManager::onLoaded() {
  // The settings are written while isUpdating() is still true; listeners of "complete" already
  // find it false and may start another load.
  rt::make<InitGameConfig>(_clock, _device)->execute();
  _load = nullptr;
  _hasUpdated = true;
  dispatchEventWith(ICommand::COMPLETE);
}

}  // namespace match
