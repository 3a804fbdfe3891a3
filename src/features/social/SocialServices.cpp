/*
 * Builds the social part of the game and connects its pieces. Faces, friends' data and the manager
 * are made every time; mail, helper and referrals only where hasNetwork finds friends to log in
 * to. Which library does the logging in depends on the build, the page and the phone. When the
 * friends' data is refreshed, faces that no longer belong to anyone in it are let go. The
 * current() methods of the classes find their instance through the Singleton and give null while
 * there is none.
 */
#include "features/social/SocialServices.h"

#include "app/device/Facebook.h"
#include "app/device/PlatformUtil.h"
#include "features/Singleton.h"
#include "features/profile/GSAsyncQueue.h"
#include "features/social/FacebookOverlayLibrary.h"
#include "features/social/FriendsFile.h"
#include "features/social/GSInboxHelper.h"
#include "features/social/GameSocialHelper.h"
#include "features/social/IncentSocialReferralManager.h"
#include "features/social/MockSocialLibrary.h"
#include "features/social/PassedFriendPopUp.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "features/social/SocialMugshotFetcher.h"
#include "features/web/WebFacebookOverlayLibrary.h"
#include "gs/GS.h"
#include "gs/inbox/Inbox.h"

namespace match {
namespace {

// Null before the Singleton exists, and also while it has no social services yet, so callers have
// to check.
SocialServices* services() {
  return Singleton::exists() ? Singleton::instance().socialServices() : nullptr;
}

rt::Ref<SocialMugshotFetcher> makeMugshots(Singleton& game) {
  rt::Engine& engine = game.engine();
  return rt::make<SocialMugshotFetcher>(SocialMugshotFetcher::Services{
      engine.timers, engine.system.http, engine.system.content, game.assets(), game.questions()});
}

rt::Ref<SocialDataManager> makeData(Singleton& game) {
  // Friends are kept between runs only in a mobile build whose GS is up. Otherwise the manager of
  // the data gets a null persistence.
  const bool isKept = game.build().MOBILE_BUILD && gs::GS::isInitialized();
  return rt::make<SocialDataManager>(SocialDataManager::Services{
      game.engine().timers, game.questions(), isKept ? &gs::GS::api().persistence() : nullptr,
      [&game] { return game.networkAvailable(); },
      [&game](std::string_view operation, const rt::Value& parameters, GameQuestions::Friends done) {
        if (gs::GS::isInitialized()) gs::GS::api().asyncOp(operation, parameters, std::move(done));
      }});
}

// The developers' friends come before those on their own phone.
bool isOnPhone() {
  return !FriendsFile::current() && PlatformUtil::isPhone() && Facebook::isNative();
}

// A web page comes first, but only outside mobile builds; then the phone's own Facebook. Whatever
// is left gets the mock, which includes a phone with a friends' file, because isOnPhone is false
// there.
rt::Ref<ISocialLibrary> makeLibrary(Singleton& game, SocialSession& session) {
  if (!game.build().MOBILE_BUILD && rt::Page::current)
    return rt::make<WebFacebookOverlayLibrary>(*rt::Page::current, game.engine().clock, session);
  if (isOnPhone()) return rt::make<FacebookOverlayLibrary>(session, game.bus(), game.engine().timers);
  return rt::make<MockSocialLibrary>(session, game.engine().timers);
}

rt::Ref<GSInboxHelper> makeMail(Singleton& game) {
  // The social id is asked for through a function whenever it's needed, as it may not be known yet
  // when the mail is made, or may change with a login.
  const auto mail = rt::make<GSInboxHelper>(GSInboxHelper::Services{
      game.engine().timers, [&game] { return game.questions().socialId(); },
      [](const rt::Value& letter, std::function<void(bool)> done) {
        if (gs::GS::isInitialized())
          gs::GS::api().service<gs::Inbox>()->send(letter["to"], letter["type"].text(),
                                                   letter["subject"].text(), letter["data"], std::move(done),
                                                   letter["id"].text());
      }});
  if (gs::GS::isInitialized()) mail->keepIn(gs::GS::api().persistence());
  return mail;
}

}  // namespace

// The members are made in the order of their declaration, which matters here: the manager takes
// the data by reference. The library is passed as a function because it needs a session, which the
// manager hands over when it calls it.
SocialServices::SocialServices(Singleton& game)
    : _mugshots(makeMugshots(game)),
      _data(makeData(game)),
      _manager(rt::make<SocialManager>(
          game, *_data, [&game](SocialSession& session) { return makeLibrary(game, session); })) {
  _data->on(SocialDataManager::REFRESHED, *_mugshots, [this, &game](rt::Event&) {
    // An empty list says nothing about which faces are still wanted, so nothing is dropped then.
    if (_data->friends().empty()) return;
    // The player isn't among the friends, so their own address has to be added by hand, or their
    // face would go with each refresh.
    std::set<std::string> faces = {game.questions().socialUser()["photoUrl"].text()};
    for (const auto& [id, each] : _data->friends().GetFriends().members())
      faces.insert(each["photoUrl"].text());
    _mugshots->keepOnly(faces);
  });
  PassedFriendPopUp::join(*this, game.questions());
  if (hasNetwork()) makeRequests(game);
}

// Friends can be written to, and invited.
void SocialServices::makeRequests(Singleton& game) {
  // Mail, helper and referral are made in this order because each later one holds references to
  // earlier ones: the helper to the mail, the referral to the helper. Both also need the manager,
  // so this runs after the constructor's list.
  _mail = makeMail(game);
  _helper = rt::make<GameSocialHelper>(
      GameSocialHelper::Services{*game.user(), *_manager, game.deviceVitalsManager(), *_mail, game.build(),
                                 [&game] { return game.networkAvailable(); }});
  _referral = rt::make<IncentSocialReferralManager>(IncentSocialReferralManager::Services{
      *game.user(), game.engine().timers, *_manager, *_helper, *game.rewardManager()});
  if (gs::GS::isInitialized()) _referral->keepIn(gs::GS::api().persistence());
}

SocialServices::~SocialServices() = default;

// Static, so it can be asked before any services are made. When it's false the library is the
// mock, and helper() and referral() stay null.
bool SocialServices::hasNetwork() {
  return FriendsFile::current() || isOnPhone() || rt::Page::current;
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
