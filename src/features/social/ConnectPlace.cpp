/*
 * Decides whether to offer the Facebook login and which coins to promise for it, reading the
 * SocialManager, the build and the player afresh on every call.
 */
#include "features/social/ConnectPlace.h"

#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/social/SocialManager.h"

namespace match {

bool ConnectPlace::isThere() {
  const Singleton& game = Singleton::instance();
  return SocialManager::current() && game.build().FACEBOOK_ENABLE && game.user()->isAdult();
}

bool ConnectPlace::isOpen() {
  // isThere() has to come first: it rules out a null SocialManager before connected() is called.
  return isThere() && Singleton::instance().build().MOBILE_BUILD && !SocialManager::current()->connected();
}

std::string ConnectPlace::reward() {
  const bool isDue =
      GameConfig::CONNECT_FACEBOOK_REWARD_ENABLED && !Singleton::instance().user()->hasFacebookConnected();
  return isDue ? rt::join('+', GameConfig::FB_CONNECT_UNIFIED_COIN_REWARD) : "";
}

}  // namespace match
