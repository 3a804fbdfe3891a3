#pragma once

#include "app/AbstractPersistableObject.h"
#include "app/device/Helpshift.h"
#include "features/GameQuestions.h"
#include "runtime/system/System.h"

namespace match {

// The way out for players who want to be forgotten. They write it to support, which asks once more; with
// their "1" a marker is written, and the next start begins as if they had never been here.
class AccountDeleter : public AbstractPersistableObject<AccountDeleter> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.account.AccountDeleter";
  static std::span<const Field<AccountDeleter>> fields();

  struct Services {
    rt::EventDispatcher& bus;
    rt::AppFolder& data;
    const GameQuestions& questions;
    // Shows the message of that layout, until "deleteAccountFailed" is sent.
    std::function<void(std::string_view layout)> show;
    // Where players write to support in the browser, with what it is about.
    std::function<void(const rt::Value& about)> openForm;
    // Nothing can be deleted now.
    std::function<void()> showFailure;
  };
  explicit AccountDeleter(Services services);

  // Removes all that the game has kept of somebody who has left. At the start, before anybody reads it.
  static void forget(rt::System& system);
  // Whether the game has written that file of its folder, or folder in it. Others may keep things beside
  // them.
  static bool isOurs(const rt::System& system, std::string_view name);

  // A number of up to five digits that the player has to copy; another one in each run.
  const std::string& deleteKey() const { return _deleteKey; }
  void requestDeleteAccount();

 private:
  void converse();
  void writeForm() const;
  support::ConversationWindow window() const;
  void onStarted();
  void onReplied(rt::Event& event);
  void onFinished();
  void onLeft();
  void setAwaiting(bool awaits);
  void confirm();
  void fail();

  const Services _services;
  const std::string _deleteKey;
  std::string _socialId;
  bool _isRequested = false, _isOpening = false;
  bool _awaitingResponse = false;
};

inline std::span<const Field<AccountDeleter>> AccountDeleter::fields() {
  static constexpr Field<AccountDeleter> all[] = {
      field<&AccountDeleter::_awaitingResponse>("awaitingResponse")};
  return all;
}

}  // namespace match
