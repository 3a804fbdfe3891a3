#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace rt {

// Opens addresses outside the game, in the player's browser or in another app. They may come from servers:
// http and https go out, other schemes only when the caller names them, and never through a shell.
class Links {
 public:
  using Opener = std::function<bool(const std::string& address)>;

  Links();
  // Stands in for the system's way of opening.
  void setOpener(Opener opener) { _opener = std::move(opener); }
  // True when the address has been handed over.
  bool open(std::string_view address, const std::vector<std::string>& ownSchemes = {});

 private:
  Opener _opener;
};

}  // namespace rt
