#pragma once

#include <string>

#include "runtime/core/Clock.h"
#include "runtime/system/System.h"

namespace match {

// Plays a phone on a machine that is none, from a record: its "maker" ("Android" or "iOS"), what it says of
// itself under "device", a "link" that has opened the game, and "consent", the player's answer to being
// tracked. With "friends" it has the kit of their network: whether the player "isLoggedIn", how a "login"
// ends (a type of SessionEvent), the "accessToken", and "answers" by path, of dialogs by method. What the
// game asks of it is noted in "phone.json" of the data folder: shares, crash reports, attribution, friends.
struct TestPhone {
  // Before the game starts. False when the file is no such record.
  static bool install(rt::System& system, const rt::Clock& clock, const std::string& file);
};

}  // namespace match
