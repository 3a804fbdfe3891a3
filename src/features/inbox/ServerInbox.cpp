#include "features/inbox/ServerInbox.h"

#include "gs/GS.h"
#include "gs/inbox/Inbox.h"

namespace match {

void ServerInbox::join(rt::Object& owner, GameQuestions& questions) {
  questions.fetchMessages.answer(owner, [](int most, const GameQuestions::Friends& callback) {
    gs::GS::api().service<gs::Inbox>()->list(callback, false, 0, most);
  });
  questions.forgetMessages.answer(owner, [](const rt::Value& ids) {
    if (ids.size() > 0) gs::GS::api().service<gs::Inbox>()->del(ids);
  });
}

}  // namespace match
