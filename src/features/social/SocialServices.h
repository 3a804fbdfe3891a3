#pragma once

#include "runtime/core/Object.h"

namespace match {

class GSInboxHelper;
class GameSocialHelper;
class IncentSocialReferralManager;
class Singleton;
class SocialDataManager;
class SocialManager;
class SocialMugshotFetcher;

// Everything that has to do with friends, made once the game's services have answered.
class SocialServices final : public rt::Object {
 public:
  explicit SocialServices(Singleton& game);
  ~SocialServices() override;
  // Whether there are friends to log in to.
  static bool hasNetwork();

  // Each is none as long as the game goes without it.
  SocialManager* manager() const { return _manager.get(); }
  SocialDataManager* data() const { return _data.get(); }
  SocialMugshotFetcher* mugshots() const { return _mugshots.get(); }
  GameSocialHelper* helper() const { return _helper.get(); }
  IncentSocialReferralManager* referral() const { return _referral.get(); }

 private:
  void makeRequests(Singleton& game);

  rt::Ref<SocialMugshotFetcher> _mugshots;
  rt::Ref<SocialDataManager> _data;
  rt::Ref<SocialManager> _manager;
  rt::Ref<GSInboxHelper> _mail;
  rt::Ref<GameSocialHelper> _helper;
  rt::Ref<IncentSocialReferralManager> _referral;
};

}  // namespace match
