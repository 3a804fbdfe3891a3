#pragma once

#include "app/ICommand.h"
#include "features/social/ISocialLibrary.h"
#include "gs/persist/Persistence.h"
#include "runtime/core/Timers.h"

namespace match {

// Something that the friends' network knows, asked for anew with each `populate`. That ends with "complete",
// once, even if nobody answers; without an answer everything stays as it was.
class AbstractSocialObject : public ICommand, public gs::Persistable {
 public:
  explicit AbstractSocialObject(rt::Timers& timers) : _timers(timers) {}

  void populate();
  void execute() override { populate(); }
  virtual bool empty() const = 0;
  // The player has logged out.
  void forget();

  // Brings back what was kept.
  void keepIn(gs::Persistence& persistence);
  uint32_t persistableVersion() const override { return 0; }

 protected:
  using Answer = ISocialLibrary::Answer;

  virtual void ask(Answer success, Answer failure) = 0;
  virtual void take(const rt::Value& answer) = 0;
  virtual void clear() = 0;

 private:
  static constexpr double LONGEST_WAIT = 30;

  Answer answerOf(int fill, bool isSuccess);
  void store();
  void end();

  rt::Timers& _timers;
  rt::Weak<gs::Persistence> _persistence;
  // Counts the questions, so that a late answer isn't taken for that to the next one.
  int _fill = 0;
  bool _isFilling = false;
};

}  // namespace match
