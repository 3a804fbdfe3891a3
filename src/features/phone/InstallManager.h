#pragma once

#include <functional>

#include "features/phone/AdjustManager.h"

namespace match {

class User;

// Remembers in the profile which of a new player's first steps have been reported, each once, and what was
// paid for. Nothing is told before the player has agreed to it.
class InstallManager final : public rt::Object {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    User& user;
    std::function<bool()> mayTell;
    std::function<bool()> isOnline;
  };
  explicit InstallManager(Services services) : _services(std::move(services)) {}

  void init();
  // The player has connected to a network of friends.
  void onSocial();

 private:
  void onCompleteGame(rt::Event& event);
  void onStoreBuy(rt::Event& event);
  void onSignup();
  // Starts as soon as it may.
  AdjustManager& adjust();

  const Services _services;
  // Where it isn't, first steps are remembered and nobody hears of them.
  bool _isOn = false;
  const rt::Ref<AdjustManager> _adjust = rt::make<AdjustManager>();
};

}  // namespace match
