#pragma once

#include <functional>

#include "app/GameCommand.h"
#include "config/BuildConfig.h"
#include "model/Board.h"
#include "runtime/engine/Engine.h"

namespace match {

// Carries out what developers type about the game that is on the screen:
//
//   save, load                    the pieces of the board (see BoardLoader)
//   destroy_context               the graphics card forgets everything, as when some phones wake up
//   set_unlocked_level -id 3_7    how far the player has come
//   reminders                     what the device would tell a player who left now
//
// Players' builds obey none of it, unless the config has turned the developers' tools on.
class GameCommandController : public rt::Object {
 public:
  GameCommandController(rt::Engine& engine, Board& board, const BuildConfig& build);

  // Told of the level that was set.
  std::function<void(int episode, int game)> unlockLevel;
  // Plans them as if the player had left.
  std::function<void(bool away)> leave;
  // Gets what there is to read.
  std::function<void(const std::string& text)> answer;

 private:
  void listen(std::string_view name, std::function<void(const rt::Value& param)> call);
  void setUnlockedLevel(std::string_view id) const;
  void listReminders(const rt::Clock& clock) const;

  const BuildConfig& _build;
};

}  // namespace match
