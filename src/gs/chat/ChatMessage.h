#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace gs {

// What somebody says, or what has happened that others should hear of.
struct ChatMessage {
  enum Tag {
    DISCONNECT,
    TEXT,
    GIFT_REQUEST,
    GIFT_RECEIVE,
    SYSTEM,
    CLAN_REQUEST,
    CLAN_INVITE,
    CLAN_UNINVITE,
    CLAN_ACCEPT,
    CLAN_REJECT,
    CLAN_JOIN,
    CLAN_LEAVE,
    CLAN_KICK,
    CLAN_BAN,
    CLAN_UNBAN,
    CLAN_PROMOTE,
    CLAN_DEMOTE,
    CLAN_CREATE,
    GIFT_ACCEPT
  };

  ChatMessage() = default;
  // From the form in which it travels.
  explicit ChatMessage(const rt::Value& json);
  rt::Value asJSONValue() const;

  double timestamp = 0;
  int tag = TEXT;
  // Who says it, and where: the game's id, a dot and the topic.
  std::string source, name, dest;
  std::string body;
  // Of gifts.
  std::string item, request;
  std::string user;
  // The game's own.
  std::string userTag;
  rt::Value userData;
};

}  // namespace gs
