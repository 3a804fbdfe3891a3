#include "features/boss/GrulokV2StateMachine.h"

namespace match {

void GrulokV2StateMachine::resetProgress() {
  _isInDuel = false;
  phaseOne.setupState();
  phaseTwo.setupState();
}

void GrulokV2StateMachine::transitionToNextPhase() {
  if (_isInDuel) return;
  _isInDuel = true;
  phaseTwo.startState();
}

void GrulokV2StateMachine::finish() {
  _isInDuel ? phaseTwo.exitState() : phaseOne.exitState();
}

rt::Value GrulokV2StateMachine::getAllStatesData() const {
  return rt::Value::object({{"1", phaseOne.getData()}, {"2", phaseTwo.getData()}});
}

void GrulokV2StateMachine::recover(const rt::Value& machine, const rt::Value& states) {
  _isInDuel = machine["currentStateIndex"].integer() == 1;
  phaseOne.recover(states["1"]);
  phaseTwo.recover(states["2"]);
}

// ---- For developers

void GrulokV2StateMachine::cheatFinishPhase(int phase) {
  if (currentState().phase != phase) return;
  // Only a won duel has a prize.
  if (_isInDuel) phaseTwo.CheatSetGrulokLives(-phaseTwo.grulokLives());
  finish();
}

void GrulokV2StateMachine::cheatPhaseOneGSStarsCollected(int stars) {
  if (!_isInDuel) phaseOne.CheatGSStars(stars);
}

void GrulokV2StateMachine::cheatSetPhaseTwoLevel(int level) {
  if (!_isInDuel) return;
  phaseTwo.CheatResetPhase();
  phaseTwo.CheatSetLevel(level, level - 1);
  phaseTwo.startState();
}

void GrulokV2StateMachine::cheatResetPhaseTwo() {
  if (!_isInDuel) return;
  phaseTwo.CheatResetPhase();
  phaseTwo.startState();
}

void GrulokV2StateMachine::cheatModifyGrulokLives(int delta) {
  if (_isInDuel) phaseTwo.CheatSetGrulokLives(delta);
}

void GrulokV2StateMachine::cheatModifyPomoLives(int delta) {
  if (_isInDuel) phaseTwo.CheatSetPomoLives(delta);
}

}  // namespace match
