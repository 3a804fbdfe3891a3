#pragma once

#include <functional>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// Brings the faces of players from their addresses, each once.
class SocialMugshotFetcher : public rt::Object {
 public:
  // A texture, and the address that it was asked for by.
  using Callback = std::function<void(const rt::Value&, std::string_view)>;

  // None without a game.
  static SocialMugshotFetcher* current();

  // At once when it's there already; a plain face for whoever has none.
  virtual void fetchMugshot(std::string_view photoUrl, Callback callback) = 0;
};

}  // namespace match
