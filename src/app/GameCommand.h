#pragma once

#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Value.h"

namespace match {

// A line of text that tells the game to do something: a name, then pairs of "-key value". Tutorials are lists
// of such lines, and the booster bar speaks this way too:
//
//   addHole -type rectangle -offsetX 12 -text "two words"
//
// Values are read as JSON where they are JSON, else as text. The first text in quotes may hold blanks.
struct GameCommand {
  std::string name;
  rt::Value param = rt::Value::object();

  static GameCommand fromString(std::string_view text);
  // Blanks of the first quoted text as "&nbsp;", and back.
  static std::string replaceSpace(std::string_view text);
  static std::string restoreSpace(std::string_view text);
};

class GameCommandEvent : public rt::Event {
 public:
  // The command must outlive the send.
  explicit GameCommandEvent(const GameCommand& command) : rt::Event(command.name), command(command) {}
  const GameCommand& command;

  static const rt::Value& paramOf(const rt::Event& event) {
    return dynamic_cast<const GameCommandEvent&>(event).command.param;
  }
};

// Hands each command to whoever listens to its name; one that nobody knows is dropped.
class GameCommandDispatcher : public rt::EventDispatcher {
 public:
  static GameCommandDispatcher& instance();

  void executeCommandFromString(std::string_view text) { executeCommand(GameCommand::fromString(text)); }
  void executeCommand(const GameCommand& command);
};

}  // namespace match
