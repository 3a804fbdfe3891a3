#pragma once

#include <functional>

#include "config/BootstrapConfig.h"
#include "config/BuildConfig.h"
#include "runtime/engine/Engine.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {

// Starts the game's services: completes the descriptor that ships with what only the running app knows, and
// wipes what was saved when the player has asked for that.
class InitGameServices : public rt::Object {
 public:
  // Lies in the data folder when all that was saved is to be forgotten at the next start.
  static constexpr std::string_view RESET_MARKER = "reset.data";
  // Always comes, and on a later turn. False: there are none, and the game plays on without.
  using Started = std::function<void(bool success)>;

  InitGameServices(rt::Engine& engine, const BootstrapConfig& embedded, const BuildConfig& build,
                   Started started)
      : _engine(engine), _embedded(embedded), _build(build), _started(std::move(started)) {}

  void execute();
  // As the services got it; they have a copy of their own.
  const rt::Value& descriptor() const { return _descriptor; }

 private:
  rt::Value describe() const;
  void describePhone(rt::Value& descriptor) const;
  void describePage(rt::Value& descriptor) const;
  void begin();
  void onStarted(bool success);
  void waitForServer();
  void consumeMarker();

  rt::Engine& _engine;
  const BootstrapConfig& _embedded;
  const BuildConfig& _build;
  Started _started;
  rt::Value _descriptor = rt::Value::object();
  bool _isSecondTry = false;
  // Why the player has to wait.
  rt::Ref<NetworkUnavailablePopup> _noNetwork;
};

}  // namespace match
