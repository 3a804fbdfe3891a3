#pragma once

#include "features/GameQuestions.h"

namespace match {

// Brings the messages that wait on the server. They stay there until the game has them on its disk.
struct ServerInbox {
  static void join(rt::Object& owner, GameQuestions& questions);
};

}  // namespace match
