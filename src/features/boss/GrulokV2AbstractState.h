#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

class GrulokV2Context;

// What both halves of the boss's visit have in common: first a group drives him out with its stars, then the
// player meets him in a duel. Each knows its rules and what is kept of it; the GrulokV2Context tells them
// what happens and saves them.
class GrulokV2AbstractState {
 public:
  using Name = std::string_view;
  static constexpr Name INTRO = "intro", IN_PROGRESS = "in_progress", COMPLETED = "completed",
                        FAILED = "failed";

  virtual ~GrulokV2AbstractState() = default;

  const int phase;
  const std::string& getStateStatus() const { return _status; }
  bool is(Name status) const { return _status == status; }
  // In seconds; negative once its time is over.
  double getTimeLeft() const;

  // The next visit begins: everything anew.
  virtual void setupState();
  // A visit has just begun, or goes on in another run.
  virtual void init() {}
  virtual void startState();
  virtual void exitState();

  virtual rt::Value getData() const = 0;
  virtual void recover(const rt::Value& data);

 protected:
  GrulokV2AbstractState(int phase, GrulokV2Context& context) : phase(phase), _context(context) {}
  // When it has to be done, in seconds since 1970.
  virtual double expiry() const = 0;
  void setStatus(Name status);

  GrulokV2Context& _context;

 private:
  std::string _status;
};

}  // namespace match
