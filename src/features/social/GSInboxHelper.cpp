#include "features/social/GSInboxHelper.h"

#include "gs/GS.h"
#include "gs/core/Logger.h"
#include "gs/inbox/Inbox.h"

namespace match {

void GSInboxHelper::send(const rt::Value& recipients, std::string_view type, std::string_view subject,
                         const rt::Value& data, std::function<void(bool)> callback) {
  std::string names = recipients.text();
  for (const rt::Value& each : recipients.items()) names += (names.empty() ? "" : ",") + each.text();
  gs::getLogger("audit.gift").info("sendGift(%s, [%s])", type, names);
  if (gs::GS::isInitialized())
    gs::GS::api().service<gs::Inbox>()->send(recipients, type, subject, data, std::move(callback));
}

void GSInboxHelper::claimGift(std::string_view type, std::string_view sender, int balanceBefore,
                              int balanceAfter) {
  gs::getLogger("audit.gift").info("claimGift(%s, %s, %s, %s)", type, sender, balanceBefore, balanceAfter);
}

}  // namespace match
