#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"
#include "runtime/system/Files.h"

namespace match {

// What a player writes to support where nobody sits behind it, and what it answers by itself. All of it is
// kept in the player's own folder, together with what the game told about them.
class SupportConversation : public rt::EventDispatcher {
 public:
  static constexpr std::string_view LOG = "support.json";
  // There is another message.
  static constexpr std::string_view CHANGED = "changed";
  // Who asks for the end of the account is asked back.
  static constexpr std::string_view DELETION_TAG = "ios_account_deletion_request";

  struct Message {
    bool isPlayers;
    std::string text;
  };
  // Hears what happens, by the kit's names, with what the player has written.
  using Tell = std::function<void(std::string_view event, const std::string& message)>;

  // `window` is the record of a conversation's window.
  SupportConversation(rt::Timers& timers, rt::AppFolder& folder, const rt::Value& window, Tell tell);

  const std::vector<Message>& messages() const { return _messages; }
  // What the player's first message may begin with.
  const std::string& prefill() const { return _window["prefillText"].text(); }
  // It begins with the first message; blanks say nothing.
  void write(std::string_view text);
  void finish();

 protected:
  void onCreated() override;

 private:
  void add(bool isPlayers, std::string text);
  std::string_view answerTo(std::string_view text);
  void keep() const;

  rt::Timers& _timers;
  rt::AppFolder& _folder;
  const rt::Value _window;
  const Tell _tell;
  std::vector<Message> _messages;
  bool _hasBegun = false, _isAboutDeletion;
};

}  // namespace match
