#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "gs/Client.h"

namespace gs {

// The game-services library: starts it and hands out its client. `Runtime::current` must be set before.
// Several instances can live side by side under identifiers of their own; the one without is the game's.
class GS {
 public:
  using Started = std::function<void(bool success)>;

  GS() = delete;

  // Reads the descriptor and builds the services at once, raising an APIError for what is wrong there; the
  // client can be used from then on. `callback` hears on a later turn whether the library has started. When
  // it hasn't, nothing of it is left, and `init` may be called again.
  static void init(const rt::Value& descriptor, Started callback, const std::string& identifier = {});
  // An APIError before `init`.
  static Client& api();
  static bool isInitialized();
  static rt::Ref<Client> getAPI(const std::string& identifier = {});
  // Saves and ends that instance; without an identifier all of them, and the debug flags.
  static void reset(const std::string& identifier = {});
  static rt::Value debug(std::string_view flag, const rt::Value& value = true);
};

}  // namespace gs
