#include "features/inbox/MailPrompt.h"

#include <algorithm>

#include "config/TextManager.h"
#include "features/social/GameSocialHelper.h"
#include "features/social/SocialManager.h"

namespace match {
namespace {

// What friends are asked, if they are there already.
constexpr struct Row {
  std::string_view type, body, button, request;
} ROWS[] = {
    {MailPrompt::FB_CONNECT, "facebook_connect", "connectFB_button_blue", {}},
    {MailPrompt::FB_INVITE_FRIEND, "inbox_invite_friends_body", "inbox_invite_button", "invite"},
    {MailPrompt::FB_SEND_LIFE, "sendlives_title", "sendlives_button", "life"},
};

const Row& rowOf(std::string_view type) {
  return *std::ranges::find(ROWS, type, &Row::type);
}

}  // namespace

MailPrompt::MailPrompt(std::string_view type, std::string acceptSource)
    : acceptSource(std::move(acceptSource)), buttonText(TextManager().getText(rowOf(type).button)) {
  this->type = type;
  body = TextManager().getText(rowOf(type).body);
}

void MailPrompt::accept() const {
  const std::string_view request = rowOf(type).request;
  if (request.empty()) {
    if (SocialManager* friends = SocialManager::current()) friends->login({.source = acceptSource});
  } else if (GameSocialHelper* helper = GameSocialHelper::current()) {
    helper->sendGameRequest(request, {}, {}, {}, {});
  }
}

}  // namespace match
