#pragma once

#include <deque>

#include "app/ICommand.h"
#include "features/GameQuestions.h"

namespace match {

// Runs steps one after the other, some of which end at once and others only when something has come;
// "complete" tells that nothing is left. It may be filled and started again.
class BaseStartupManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view COMPLETE = ICommand::COMPLETE;

  explicit BaseStartupManager(const GameQuestions& questions) : _questions(questions) {}

  void start() { execute(); }
  bool running() const { return static_cast<bool>(_currentCommand); }

 protected:
  void addCommand(rt::Ref<ICommand> command) { _commands.push_back(std::move(command)); }
  void execute();

 private:
  const GameQuestions& _questions;
  std::deque<rt::Ref<ICommand>> _commands;
  rt::Ref<ICommand> _currentCommand;
};

}  // namespace match
