#pragma once

#include "features/inbox/AbstractMessage.h"

namespace match {

// Stands in an inbox without messages: it brings nothing, but leads to friends, who write some.
class MailPrompt : public AbstractMessage {
 public:
  static constexpr std::string_view FB_CONNECT = "fb_connect", FB_INVITE_FRIEND = "fb_invite_friend",
                                    FB_SEND_LIFE = "fb_send_life";

  // `acceptSource` is told to the analysts when the player connects here.
  explicit MailPrompt(std::string_view type, std::string acceptSource = {});

  void accept() const;

  const std::string acceptSource, buttonText;
};

}  // namespace match
