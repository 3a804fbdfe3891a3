#include "features/social/SocialServices.h"

#include "features/Singleton.h"
#include "features/social/FriendsFile.h"
#include "features/social/GameSocialHelper.h"
#include "features/social/IncentSocialReferralManager.h"
#include "features/social/MockSocialLibrary.h"
#include "features/social/PassedFriendPopUp.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "features/social/SocialMugshotFetcher.h"

namespace match {
namespace {

SocialServices* services() {
  return Singleton::exists() ? Singleton::instance().socialServices() : nullptr;
}

}  // namespace

SocialServices::SocialServices(Singleton& game)
    : _manager(rt::make<SocialManager>(game, [&game](SocialSession& session) {
        return rt::make<MockSocialLibrary>(session, game.engine().timers);
      })) {
  if (_data) _manager->setData(*_data);
  PassedFriendPopUp::join(*this, game.questions());
}

SocialServices::~SocialServices() = default;

bool SocialServices::hasNetwork() {
  return FriendsFile::current();
}

SocialManager* SocialManager::current() {
  return services() ? services()->manager() : nullptr;
}

SocialDataManager* SocialDataManager::current() {
  return services() ? services()->data() : nullptr;
}

SocialMugshotFetcher* SocialMugshotFetcher::current() {
  return services() ? services()->mugshots() : nullptr;
}

GameSocialHelper* GameSocialHelper::current() {
  return services() ? services()->helper() : nullptr;
}

IncentSocialReferralManager* IncentSocialReferralManager::current() {
  return services() ? services()->referral() : nullptr;
}

}  // namespace match
