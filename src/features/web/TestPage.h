#pragma once

#include "runtime/core/Timers.h"
#include "runtime/system/System.h"

namespace match {

// Plays a browser on a machine where there is none: the page of the friends' network with the game in it, and
// one of the developers' friends logged in. What it's told is noted in "page.json" of the data folder.
struct TestPage {
  // Before the game starts. False without a FriendsFile: nobody would know who plays.
  static bool open(rt::System& system, rt::Timers& timers);
  static void close();
};

}  // namespace match
