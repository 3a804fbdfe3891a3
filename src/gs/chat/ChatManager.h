#pragma once

#include <string_view>
#include <vector>

#include "gs/chat/ChatMessage.h"
#include "runtime/core/EventDispatcher.h"

namespace gs {

struct ChatError {
  enum Code {
    NONE,
    ERROR,
    HTTP_ERROR,
    IO_ERROR,
    SECURITY_ERROR,
    BAD_JSON,
    // These come from the server.
    INTERNAL_ERROR,
    BAD_REQUEST,
    BAD_SESSION,
    UNKNOWN_SESSION,
    BAD_CLAN_OR_USER
  };
};

class ChatEvent : public rt::Event {
 public:
  static constexpr std::string_view RECEIVED = "gsChatReceived";
  static constexpr std::string_view DISCONNECTED = "gsChatDisconnected";
  static constexpr std::string_view ERROR = "gsChatError";

  explicit ChatEvent(std::string_view type) : rt::Event(type) {}

  // What has come, and the index of the last one that the answer covers.
  std::vector<ChatMessage> messages;
  int lastMessage = 0;
  std::string error;
  int errorCode = ChatError::NONE;
};

// Talks with others, in one topic at a time. All outcomes are ChatEvents. What couldn't be sent goes out
// again, also after a restart.
class ChatManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.chat.ChatManager";

  // Brings all messages after that index. False when it's connected already.
  virtual bool connect(std::string_view topic, int lastMessage = -1) = 0;
  virtual bool isConnected() const = 0;
  virtual int getLastMessage() const = 0;
  virtual void disconnect() = 0;
  virtual void getMessages(int start, int count) = 0;

  // ## Once a topic was connected
  virtual ChatMessage createMessage(int tag, std::string_view body, std::string_view userTag = {},
                                    const rt::Value& userData = {}) const = 0;
  virtual void send(const ChatMessage& message) = 0;
  virtual void requestGift(std::string_view itemId, std::string_view requestId) = 0;
};

}  // namespace gs
