#pragma once

#include "features/boss/GrulokV2Phase1.h"
#include "features/boss/GrulokV2Phase2.h"

namespace match {

// The two halves of a visit, and which of them it is: the second follows the first however that went, and
// only the next visit leads back.
class GrulokV2StateMachine {
 public:
  explicit GrulokV2StateMachine(GrulokV2Context& context) : phaseOne(context), phaseTwo(context) {}

  GrulokV2Phase1 phaseOne;
  GrulokV2Phase2 phaseTwo;

  bool isInDuel() const { return _isInDuel; }
  // A visit has just begun, or goes on in another run.
  void init() { _isInDuel ? phaseTwo.init() : phaseOne.init(); }
  const GrulokV2AbstractState& currentState() const {
    return _isInDuel ? static_cast<const GrulokV2AbstractState&>(phaseTwo) : phaseOne;
  }

  void resetProgress();
  void transitionToNextPhase();
  void finish();

  // As {"currentStateIndex"}, and both by their number.
  rt::Value getMachineData() const { return rt::Value::object({{"currentStateIndex", _isInDuel ? 1 : 0}}); }
  rt::Value getAllStatesData() const;
  void recover(const rt::Value& machine, const rt::Value& states);

  // ## For developers. Each does something only in the half that it's about.
  void cheatFinishPhase(int phase);
  void cheatPhaseOneGSStarsCollected(int stars);
  void cheatSetPhaseTwoLevel(int level);
  void cheatResetPhaseTwo();
  void cheatModifyGrulokLives(int delta);
  void cheatModifyPomoLives(int delta);

 private:
  bool _isInDuel = false;
};

}  // namespace match
