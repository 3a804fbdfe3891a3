#include "features/boss/GrulokV2View.h"

#include "features/boss/GrulokV2Context.h"

namespace match {
namespace {

using State = GrulokV2AbstractState;

constexpr int LEVELS_TO_SHOW_POPUP = 3;
constexpr double DAY = 86400;

}  // namespace

// ---- Which one is due

bool GrulokV2View::showPopup(std::string_view popupName) {
  if (!_context.enabled()) return false;
  const State& state = _context.stateMachine().currentState();
  if (popupName == GRULOK_V2_INTRO && (state.is(State::INTRO) || state.is(State::IN_PROGRESS)))
    return showIntro();
  if (popupName == GRULOK_V2_IN_PROGRESS && state.is(State::IN_PROGRESS)) return showInProgress(false);
  if (popupName == GRULOK_V2_COMPLETE && state.is(State::COMPLETED)) return showComplete();
  if (popupName == GRULOK_V2_FAILED && state.is(State::FAILED)) return showFailed();
  return false;
}

bool GrulokV2View::show(Popup popup) {
  if (!open) return false;
  open(popup);
  _context.store();
  return true;
}

bool GrulokV2View::showOnce(bool& isShown, Popup popup) {
  if (isShown || !open) return false;
  isShown = true;
  return show(popup);
}

bool GrulokV2View::showDaily(bool& isShown, double& date, Popup popup) {
  if ((isShown && _context.now() - date <= DAY) || !open) return false;
  isShown = true;
  date = _context.now();
  return show(popup);
}

bool GrulokV2View::showIntro() {
  const GrulokV2StateMachine& machine = _context.stateMachine();
  if (machine.isInDuel())
    return showDaily(_phaseTwoIntroShown, _phaseTwoIntroDateShown, Popup::PHASE_TWO_INTRO);
  if (!machine.phaseOne.is(State::INTRO) || !showOnce(_phaseOneIntroShown, Popup::PHASE_ONE_INTRO))
    return false;
  _phaseOneInProgressShown = true;
  return true;
}

bool GrulokV2View::showInProgress(bool fromBadge) {
  if (_context.stateMachine().isInDuel()) return false;
  if (fromBadge) _phaseOneInProgressShown = false;
  return showOnce(_phaseOneInProgressShown, Popup::PHASE_ONE_IN_PROGRESS);
}

bool GrulokV2View::showComplete() {
  const GrulokV2StateMachine& machine = _context.stateMachine();
  if (!machine.isInDuel()) return showOnce(_phaseOneCompleteShown, Popup::PHASE_ONE_COMPLETE);
  return machine.phaseTwo.isWon() && showOnce(_phaseTwoCompleteShown, Popup::PHASE_TWO_COMPLETE);
}

bool GrulokV2View::showFailed() {
  const GrulokV2StateMachine& machine = _context.stateMachine();
  if (machine.isInDuel())
    return showDaily(_phaseTwoFailedShown, _phaseTwoFailedDateShown, Popup::PHASE_TWO_FAILED);
  return !machine.phaseOne.isCounting() && showOnce(_phaseOneFailedShown, Popup::PHASE_ONE_FAILED);
}

bool GrulokV2View::showTimeUp() {
  const GrulokV2StateMachine& machine = _context.stateMachine();
  if (!_context.enabled() || machine.isInDuel() || machine.phaseOne.getTimeLeft() > 0) return false;
  return showPopup(machine.phaseOne.is(State::COMPLETED) ? GRULOK_V2_COMPLETE : GRULOK_V2_FAILED);
}

// ---- The badge

void GrulokV2View::track(std::string_view step) const {
  _context.track(step);
}

void GrulokV2View::onBadgePressed() {
  if (_context.inGrulokMap()) {
    track("onBadgeClickPhase2MainMap");
    return _context.leaveMap();
  }
  if (!_context.enabled()) return;
  const GrulokV2StateMachine& machine = _context.stateMachine();
  const State& state = machine.currentState();
  if (machine.isInDuel() && state.is(State::IN_PROGRESS)) {
    track("onBadgeClickPhase2GrulokMap");
    return _context.enterMap();
  }
  track("onBadgeClickPhase1");
  if (state.is(State::INTRO)) {
    _phaseOneIntroShown = false;
    showIntro();
  } else if (state.is(State::IN_PROGRESS) || (!machine.isInDuel() && machine.phaseOne.isCounting())) {
    _levelsWon = LEVELS_TO_SHOW_POPUP;
    showInProgress(true);
  } else if (state.is(State::COMPLETED)) {
    _phaseOneCompleteShown = _phaseTwoCompleteShown = false;
    showComplete();
  } else {
    _phaseOneFailedShown = _phaseTwoFailedShown = false;
    showFailed();
  }
}

int GrulokV2View::takeStars() {
  GrulokV2Phase1& phase = _context.stateMachine().phaseOne;
  const int stars = _context.stateMachine().isInDuel() ? 0 : phase.lastStarsAdded();
  phase.clearLastStarsAdded();
  return stars;
}

GrulokV2View::Blow GrulokV2View::takeBlow() {
  const GrulokV2Phase2& duel = _context.stateMachine().phaseTwo;
  const bool isGrulok = std::exchange(_grulokLivesSeen, duel.grulokLives()) > duel.grulokLives(),
             isPomo = std::exchange(_pomoLivesSeen, duel.pomoLives()) > duel.pomoLives();
  return isGrulok ? Blow::GRULOK : isPomo ? Blow::POMO : Blow::NONE;
}

void GrulokV2View::setFirstTimeEnterMap(bool is) {
  _firstTimeEnterMap = is;
  _context.store();
}

// ---- What the context tells

void GrulokV2View::onStartEvent() {
  const bool isFirst = _firstTimeEnterMap;
  recover({});
  _firstTimeEnterMap = isFirst;
  _phaseOneInProgressShown = _phaseOneCompleteShown = _phaseTwoCompleteShown = _phaseOneFailedShown = false;
}

// Its end is still to come.
void GrulokV2View::onBroughtBack() {
  _phaseOneCompleteShown = _phaseTwoCompleteShown = _phaseOneFailedShown = false;
}

// Every third win it may tell again how it goes.
void GrulokV2View::onWinLevel() {
  if (++_levelsWon < LEVELS_TO_SHOW_POPUP) return;
  _levelsWon = 0;
  _phaseOneInProgressShown = false;
}

// ---- What is kept

rt::Value GrulokV2View::getData() const {
  return rt::Value::object({{"firstTimeEnterMap", _firstTimeEnterMap},
                            {"phaseOneIntroShown", _phaseOneIntroShown},
                            {"phaseTwoIntroShown", _phaseTwoIntroShown},
                            {"phaseTwoFailedShown", _phaseTwoFailedShown},
                            {"phaseTwoIntroDateShown", _phaseTwoIntroDateShown},
                            {"phaseTwoFailedDateShown", _phaseTwoFailedDateShown}});
}

void GrulokV2View::recover(const rt::Value& data) {
  _firstTimeEnterMap = data["firstTimeEnterMap"].boolean(true);
  // No star counts before his gift is taken, and the game may have ended before that.
  _phaseOneIntroShown = false;
  _phaseTwoIntroShown = data["phaseTwoIntroShown"].boolean();
  _phaseTwoFailedShown = data["phaseTwoFailedShown"].boolean();
  _phaseTwoIntroDateShown = data["phaseTwoIntroDateShown"].number();
  _phaseTwoFailedDateShown = data["phaseTwoFailedDateShown"].number();
}

}  // namespace match
