#pragma once

#include <string>

#include "ui/popup/BaseGamePopup.h"

namespace match {

struct GameQuestions;

// The player has passed a friend: both, with their scores or levels, and a button that tells the others.
// Whoever waits for a level's end hears "completeFriendPass" when it has closed, in whatever way.
class PassedFriendPopUp : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // Answers when somebody was passed in a level.
  static void join(rt::Object& owner, GameQuestions& questions);

  // What follows on it; both stay for the next showing.
  void setTrigger(std::string notification) { _trigger = std::move(notification); }
  void setCallback(Callback callback) { _callback = std::move(callback); }
  bool active() const { return isOpen(); }

 protected:
  void init(bool refresh = false) override;
  void onClosed() override;

 private:
  void showPlayer(const std::string& side, std::string_view name, const std::string& score,
                  const std::string& photoUrl);
  void onButton();
  void share() const;

  rt::Value _passee;
  std::string _trigger;
  Callback _callback;
};

}  // namespace match
