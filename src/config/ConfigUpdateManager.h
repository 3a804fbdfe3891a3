#pragma once

#include "config/InitGameConfig.h"
#include "config/LoadConfigCommand.h"

namespace match {

// Loads every config anew when the server's have changed, and carries them over into the settings. Sends
// "complete" after each time. What changes meanwhile waits for the next change.
class ConfigUpdateManager : public rt::EventDispatcher {
 public:
  ConfigUpdateManager(rt::Ref<IDownloader> downloader, const BootstrapConfig& embedded,
                      const rt::Clock& clock, const rt::Device& device)
      : _downloader(std::move(downloader)), _embedded(embedded), _clock(clock), _device(device) {}

  // From now on, when the game has services: they tell of changes by "gsConfigChange".
  void init(rt::EventDispatcher& services);
  bool isUpdating() const { return _load.get(); }
  // What the server says is in the configs.
  bool hasUpdated() const { return _hasUpdated; }

 private:
  void onConfigChange();
  void onLoaded();

  rt::Ref<IDownloader> _downloader;
  const BootstrapConfig& _embedded;
  const rt::Clock& _clock;
  const rt::Device& _device;
  rt::Ref<LoadConfigCommand> _load;
  bool _hasUpdated = false;
};

}  // namespace match
