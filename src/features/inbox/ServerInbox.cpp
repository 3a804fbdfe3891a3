#include "features/inbox/ServerInbox.h"

#include "features/social/SocialManager.h"
#include "gs/GS.h"
#include "gs/inbox/Inbox.h"
#include "gs/persist/RemoteStore.h"

namespace match {
namespace {

// The friends' network keeps requests too. Nobody reads them there.
void clearRequests() {
  SocialManager* social = SocialManager::current();
  if (!social || !social->connected()) return;
  const auto remove = [social = rt::Weak<SocialManager>(social)](const rt::Value& requests) {
    SocialManager::Texts ids;
    for (const rt::Value& each : requests.items()) ids.push_back(rt::toText(each["id"]));
    if (social && !ids.empty()) social->deleteRequests(ids);
  };
  social->getRequests(remove, {});
}

}  // namespace

void ServerInbox::join(rt::Object& owner, GameQuestions& questions) {
  questions.fetchMessages.answer(owner, [](int most, const GameQuestions::Friends& callback) {
    clearRequests();
    gs::GS::api().service<gs::Inbox>()->list(callback, false, 0, most);
  });
  questions.forgetMessages.answer(owner, [](const rt::Value& ids) {
    if (ids.size() == 0) return;
    gs::RemoteStore::whenSafe([ids] { gs::GS::api().service<gs::Inbox>()->del(ids); });
  });
}

}  // namespace match
