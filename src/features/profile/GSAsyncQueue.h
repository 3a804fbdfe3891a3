#pragma once

#include <functional>

#include "features/start/BaseStartupManager.h"
#include "runtime/core/Timers.h"

namespace match {

// Something that is asked of the server, as a step of the queue below. It ends with the answer, or as an
// error when none has come in time.
class GSAsyncCommand : public ICommand {
 public:
  static constexpr std::string_view SOCIAL_CONNECT = "socialConnect", SOCIAL_SYNC = "socialSync",
                                    SOCIAL_DISCONNECT = "socialDisconnect";
  // The social ones answer true or false, the others with a record, "_error" in it when they have failed.
  using Callback = std::function<void(const rt::Value& answer)>;

  GSAsyncCommand(rt::Timers& timers, std::string_view name, rt::Value parameters, Callback callback)
      : _timers(timers), _name(name), _parameters(std::move(parameters)), _callback(std::move(callback)) {}
  void execute() override;

 private:
  static constexpr double LONGEST_WAIT = 60;

  void ask();
  void answer(const rt::Value& data);
  void fail(std::string_view message);
  bool isSocial() const;

  rt::Timers& _timers;
  const std::string _name;
  const rt::Value _parameters;
  Callback _callback;
  bool _isAnswered = false;
};

// The player's social links, and questions about friends, go to the server one at a time, in order: the state
// can follow one such change only.
class GSAsyncQueue : public BaseStartupManager {
 public:
  GSAsyncQueue(rt::Timers& timers, const GameQuestions& questions)
      : BaseStartupManager(questions), _timers(timers) {}

  // Begins at once when nothing else waits.
  void add(std::string_view name, const rt::Value& parameters = nullptr,
           GSAsyncCommand::Callback callback = {});

 private:
  rt::Timers& _timers;
};

}  // namespace match
