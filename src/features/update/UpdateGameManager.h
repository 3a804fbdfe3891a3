#pragma once

#include <string>
#include <string_view>

#include "features/GameQuestions.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// The server may ask players of an old version to update: its page "versions" has, for each platform, the
// least version that is "required" and the one from which on it's "optional". It is looked at once after each
// change.
class UpdateGameManager : public rt::Object {
 public:
  UpdateGameManager(rt::EventDispatcher& bus, GameQuestions& questions);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  static bool popupFlowShow();
  bool checkIfNeedToShowPopup();
  // The player is being asked.
  bool active() const { return _active; }

  // "" for a platform that has no versions of its own.
  static std::string_view getPlatform();
  // The game's page in the store; "" when there is none.
  static std::string getUpdateUrl();
  static void openUpdatePage();

  // 1, 0 or -1. "2.10" is greater than "2.9" and equals "2.10.0"; what is no number decides nothing.
  static int compareVersions(std::string_view one, std::string_view other);
  static bool versionSmallerThan(std::string_view one, std::string_view other) {
    return compareVersions(one, other) == -1;
  }

 private:
  static std::string updatePage();

  rt::EventDispatcher& _bus;
  bool _active = false;
};

}  // namespace match
