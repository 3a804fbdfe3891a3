#include "features/social/SocialDataManager.h"

#include "features/social/SocialManager.h"

namespace match {

SocialDataManager::SocialDataManager(const Services& services)
    : _me(rt::make<Me>(services.timers)),
      _friends(rt::make<Friends>(Friends::Services{services.timers, services.questions, *_me,
                                                   services.isNetworkAvailable, services.askServer})),
      _invitable_friends(rt::make<InvitableFriends>(services.timers)),
      _socialDataQueue(rt::make<SocialDataQueue>(services.questions)) {
  _socialDataQueue->on<&SocialDataManager::onComplete>(SocialDataQueue::COMPLETE, *this);
  if (!services.persistence) return;
  _me->keepIn(*services.persistence);
  _invitable_friends->keepIn(*services.persistence);
}

void SocialDataManager::refresh() {
  if (std::exchange(_refreshing, true)) return;
  _socialDataQueue->queue(_me);
  _socialDataQueue->queue(_friends);
  _socialDataQueue->queue(_invitable_friends);
  _socialDataQueue->start();
}

void SocialDataManager::onComplete() {
  _refreshing = false;
  const SocialManager* manager = SocialManager::current();
  dispatchEventWith(REFRESHED, false, rt::Value::object({{"connected", manager && manager->connected()}}));
}

void SocialDataManager::forget() {
  _me->forget();
  _friends->forget();
  _invitable_friends->forget();
}

}  // namespace match
