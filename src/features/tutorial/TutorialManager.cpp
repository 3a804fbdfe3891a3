/*
 * Chooses a tutorial, runs its steps and ends it, one at a time. A chosen definition goes to
 * start, which arms the start trigger and the first step; startTutorial then makes it active,
 * runCurrentStep carries out the commands, and nextStep moves on until complete or reset.
 * Triggers, events and commands can call back into these methods before they return. So the
 * methods copy _run, and where needed _index, beforehand and stop when either has changed. All
 * endings pass through reset, which raises _run and lets go of the board and the view.
 */
#include "features/tutorial/TutorialManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "logic/BoardGrid.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using Type = NotificationType;

// How often it looks after the player, and how long a step may hold all touches.
constexpr double WATCH = 0.5, LONGEST_HOLD = 10;
// What teaches four in a square: ours by its name, a server's by its level. Without butterflies there is
// nothing to teach.
constexpr std::string_view BUTTERFLY_LESSON = "LEVEL_BUTTERFLY";
constexpr int BUTTERFLY_LEVEL = 17;
// The step of the second level's tutorial at which its voice is heard.
constexpr int VOICE_STEP = 3;

}  // namespace

// Hears one trigger until it is let go.
class TutorialManager::Ear : public rt::Object {
 public:
  explicit Ear(std::function<void()> call) : _call(std::move(call)) {}
  void hear() {
    // The call may disarm this very Ear and drop the last other reference to it, so it keeps
    // itself alive until _call has returned.
    const rt::Ref<Ear> keep(this);
    _call();
  }

 private:
  std::function<void()> _call;
};

TutorialManager::TutorialManager(Services services)
    : _services(std::move(services)), _watch(_services.timers, WATCH, 0, [this] { look(); }) {}

void TutorialManager::onCreated() {
  rt::EventDispatcher::onCreated();
  // reset calls into _commands, so this has to exist before resetTutorial can be answered below.
  _commands =
      rt::make<TutorialCommandManager>(_services.bus, _services.board, _services.questions, _services.user);
  _definitions = ModelManager::instance().getModel(ModelManager::TUTORIAL_DICTIONARY);
  GameCommandDispatcher::instance().on<&TutorialManager::complete>("deactivateTutorial", *this);
  GameQuestions& questions = _services.questions;
  questions.isTutorialRunning.answer(*this, [this] { return active(); });
  questions.resetTutorial.answer(*this, [this] { reset(); });
  questions.tutorialId.answer(*this, [this] { return getTutorialId(); });
  questions.isTutorialAvailable.answer(*this,
                                       [this](std::string_view id) { return isTutorialAvailable(id); });
  questions.hasLevelTutorial.answer(*this, [this](int level) { return levelTutorialActive(level); });
  // Without TUTORIAL_ENABLED the questions above are still answered, but no event of the bus is
  // heard, so no tutorial gets chosen.
  if (_services.build.TUTORIAL_ENABLED) listen();
}

void TutorialManager::listen() {
  rt::EventDispatcher& bus = _services.bus;
  bus.on(Type::REQUEST_START_GAME, *this, [this](rt::Event&) {
    // The map's tutorial has to go first: checkAvailableTutorial does nothing while one is active.
    leaveMap();
    checkAvailableTutorial(TutorialDef::LEVEL);
  });
  bus.on<&TutorialManager::leaveMap>(Type::START_PREGAME_POPUP, *this);
  bus.on(Type::START_GAME_POPUP_SHOW, *this,
         [this](rt::Event&) { _areMapTutorialsAllowed = _isLevelOffered = true; });
  for (const Type::Name event : {Type::EXIT_GAME, Type::CLOSE_PLAY_POPUP})
    bus.on(event, *this, [this](rt::Event&) { _isLevelOffered = false; });
  for (const Type::Name event : {Type::MAP_ACTIVATED, Type::MAP_TRANSITION_COMPLETE})
    bus.on<&TutorialManager::onMap>(event, *this);
  bus.on(Type::TUTORIAL_EVENT, *this,
         [this](rt::Event& event) { checkAvailableTutorial(TutorialDef::EVENT, event.data().text()); });
  // It may go on after a win, and show the way to the next level.
  for (const Type::Name event : {Type::REPLAY_GAME, Type::FAIL_GAME, Type::SHOW_OLD_MAP_SCREEN})
    bus.on<&TutorialManager::resetChosen>(event, *this);
  bus.on<&TutorialManager::onTutorialSkip>(Type::TUTORIAL_SKIP, *this);
  bus.on<&TutorialManager::onStartTutorial>(Type::START_TUTORIAL, *this);
  bus.on<&TutorialManager::onSetBooster>(Type::SET_BOOSTER, *this);
  bus.on<&TutorialManager::onFtueComplete>(Type::FTUE_COMPLETE, *this);
  bus.on<&TutorialManager::onConnectToFacebook>(Type::CONNECT_TO_FACEBOOK, *this);
}

// ---- Choosing one

// On the fiesta's map each level stands for one of the main map's, which the event knows.
int TutorialManager::playersLevel() const {
  const User& user = _services.user;
  return _services.questions.inEpicFiestaMap()
             ? _services.questions.epicFiestaMainLevel(user.currentLevelId())
             : user.currentLevelId();
}

int TutorialManager::tutorialLevelCompleted() const {
  return _services.user.user_game_data.tutorial_level_completed;
}

// With level 5 completed, a tutorial of level 5 is no longer due and one of level 6 is.
// TUTORIAL_REPEAT and forced lift that limit.
bool TutorialManager::isDue(const TutorialDef& tutorial) const {
  return _services.build.TUTORIAL_REPEAT || tutorial.level > tutorialLevelCompleted() || tutorial.forced;
}

// Stricter than isDue: forced and TUTORIAL_REPEAT don't count, and the level must not lie behind
// the highest unlocked one. With level 3 unlocked, a tutorial of level 2 isn't available even if
// it was never completed.
bool TutorialManager::isTutorialAvailable(std::string_view id) const {
  const auto* tutorial = _definitions->def<TutorialDef>(id);
  return tutorial && tutorial->level >= _services.user.unlockedLevelId() &&
         tutorial->level > tutorialLevelCompleted();
}

bool TutorialManager::levelTutorialActive(int level) const {
  if (level <= tutorialLevelCompleted()) return false;
  const auto& all = _definitions->objects().members();
  return std::any_of(all.begin(), all.end(), [level](const rt::Value::Member& entry) {
    const auto* tutorial = entry.second.instance<TutorialDef>();
    return tutorial && tutorial->type == TutorialDef::LEVEL && tutorial->level == level;
  });
}

bool TutorialManager::fits(const TutorialDef& tutorial, std::string_view type,
                           std::string_view eventId) const {
  User& user = _services.user;
  const int level = tutorial.level;
  if (tutorial.type != type || tutorial.stepCount() == 0) return false;
  // An event's tutorial of level 10 fits everybody who has unlocked level 10 or more, while a
  // map's fits only as long as 10 is the highest unlocked level and its episode is on the map.
  if (type == TutorialDef::EVENT) return tutorial.id == eventId && level <= user.unlockedLevelId();
  if (type == TutorialDef::MAP)
    return level == user.unlockedLevelId() && user.unlockedEpisode() == _services.mapEpisode();
  const bool isOnButterflies = tutorial.id == BUTTERFLY_LESSON || level == BUTTERFLY_LEVEL;
  if (level != playersLevel() || (isOnButterflies && !GameConfig::ENABLE_BUTTERFLY)) return false;
  if (LevelDef::inGrulok() && !_services.questions.inEpicFiestaMap()) return false;
  if (_services.questions.isBoosterUnlimited(tutorial.booster)) return false;
  // This list is looked at on both maps. As fits and isDue must both agree, a level found here
  // gets no lesson even when the tutorial is forced.
  const std::vector<int>& seen = user.epicFiestaTutorials();
  return std::find(seen.begin(), seen.end(), level) == seen.end();
}

// Takes the first definition that both fits and is due, so their order in the config decides
// between several. Only an active tutorial stands in the way; one that is chosen but still waits
// for its start is replaced.
void TutorialManager::checkAvailableTutorial(std::string_view type, std::string_view eventId) {
  if (_active || _services.questions.isUpdateOffered()) return;
  if (_services.flags.soakingAllLevels || _services.flags.aiMode) return;
  // What a start brings about may load the config anew.
  const rt::Value all = _definitions->objects();
  for (const auto& [id, entry] : all.members()) {
    auto* tutorial = entry.instance<TutorialDef>();
    if (!tutorial || !fits(*tutorial, type, eventId) || !isDue(*tutorial)) continue;
    if (type == TutorialDef::MAP) _services.bus.dispatchEventWith(Type::CLOSE_POPUPS);
    return start(rt::Ref<TutorialDef>(tutorial));
  }
}

// Level and event tutorials are left alone. The flag falls only when a map tutorial was really cut
// short.
void TutorialManager::leaveMap() {
  if (!_tutorial || _tutorial->type != TutorialDef::MAP) return;
  reset();
  _areMapTutorialsAllowed = false;
}

// Whoever is past the first levels knows the game, however their tutorials ended: now the map's popups may
// come.
void TutorialManager::onMap() {
  User& user = _services.user;
  if (!user.ftue_completed() && !isTutorialAvailable(FTUE_LEVEL_1) && !isTutorialAvailable(FTUE_LEVEL_2))
    onFtueComplete();
  // The map says so, too, when it's only turned below the popup of a level: nobody has to find the way there
  // again.
  if (_areMapTutorialsAllowed && !_isLevelOffered) checkAvailableTutorial(TutorialDef::MAP);
}

// Goes by type and level alone and asks neither fits nor isDue, so a lesson already completed can
// be started again. A running one is reset by start.
void TutorialManager::onStartTutorial(rt::Event& event) {
  const std::string& type = event.data()["type"].text();
  const int level = event.data()["level"].integer();
  const rt::Value all = _definitions->objects();
  for (const auto& [id, entry] : all.members()) {
    auto* tutorial = entry.instance<TutorialDef>();
    if (!tutorial || tutorial->type != type || tutorial->level != level) continue;
    if (tutorial->id == FTUE_LEVEL_1)
      _services.questions.startTimespanTrack(TrackingManager::HITPLAY_GAMESCENE);
    return start(rt::Ref<TutorialDef>(tutorial));
  }
}

void TutorialManager::start(const rt::Ref<TutorialDef>& tutorial) {
  reset();
  // Read after reset, which raises _run; a copy from before it would never match below.
  const int run = _run;
  _started = true;
  _tutorial = tutorial;
  _step = _tutorial->getStep(0);
  if (!_step) return reset();
  if (_tutorial->start_trigger.size() > 0)
    arm(_startEar, TutorialTrigger(_tutorial->start_trigger), &TutorialManager::startTutorial);
  // One that starts at once may have ended already.
  if (_run == run) armStep();
}

// ---- Its steps

rt::EventDispatcher* TutorialManager::sourceOf(std::string_view origin) {
  if (origin == TutorialTrigger::ANIMATION_MANAGER) return &_services.animations;
  if (origin == TutorialTrigger::NOTIFICATION) return &_services.bus;
  if (origin == TutorialTrigger::COMMAND) return &GameCommandDispatcher::instance();
  if (origin == TutorialTrigger::TUTORIAL) return this;
  return nullptr;
}

void TutorialManager::arm(rt::Ref<Ear>& ear, const TutorialTrigger& trigger, Call call) {
  ear = rt::make<Ear>([this, call] { (this->*call)(); });
  if (trigger.origin == TutorialTrigger::BOARD) {
    if (const auto type = boardEventOf(trigger.name)) _services.board.events.on<&Ear::hear>(*type, *ear);
    return;
  }
  rt::EventDispatcher* source = sourceOf(trigger.origin);
  if (!source) return;
  source->on<&Ear::hear>(trigger.name, *ear);
  // The manager sends this one to itself as soon as the ear listens, so the call runs before arm
  // returns. That is why callers compare _run afterwards.
  if (source == this && trigger.name == TutorialTrigger::IMMEDIATE) dispatchEventWith(trigger.name);
}

// The slot is emptied before the old ear is disposed of, and an empty slot is fine, so this can be
// called at any time, even from within the ear's own call.
void TutorialManager::disarm(rt::Ref<Ear>& ear) {
  if (const rt::Ref<Ear> old = std::exchange(ear, nullptr)) old->dispose();
}

void TutorialManager::send(const TutorialTrigger& trigger) {
  if (trigger.origin == TutorialTrigger::BOARD) {
    _commands->sendToBoard(trigger.name);
  } else if (trigger.origin == TutorialTrigger::COMMAND) {
    // A command is carried out from its whole text, whereas arm listens for it by name.
    GameCommandDispatcher::instance().executeCommandFromString(trigger.name);
  } else if (rt::EventDispatcher* source = sourceOf(trigger.origin)) {
    source->dispatchEventWith(trigger.name);
  }
}

void TutorialManager::armStep() {
  const int run = _run, index = _index;
  // The step may be over before both are armed.
  const TutorialStep step = *_step;
  if (step.nextTrigger) arm(_nextEar, *step.nextTrigger, &TutorialManager::nextStep);
  // If step 2 is over at once, nextStep has armed step 3 before control comes back here. Without
  // the check, step 2's break trigger would take the place of step 3's.
  if (step.breakTrigger && _run == run && _index == index)
    arm(_breakEar, *step.breakTrigger, &TutorialManager::breakStep);
}

void TutorialManager::disarmStep() {
  disarm(_nextEar);
  disarm(_breakEar);
}

void TutorialManager::startTutorial() {
  // The player has turned to another level meanwhile.
  if (_tutorial->type == TutorialDef::LEVEL && _tutorial->level != playersLevel()) return reset();
  // Boosters that come with the level are still being put on the board, and would hide behind the lesson.
  if (_tutorial->type == TutorialDef::LEVEL && _services.board.placement) {
    // Otherwise the trigger could be heard again during the wait and begin a second chain of
    // timers.
    disarm(_startEar);
    _services.timers.after(0.1, *this, [this, run = _run] {
      // The timer outlives a reset, so it must not start a tutorial chosen since. If the placement
      // is done but the rules no longer play, the lesson is dropped; while the placement lasts,
      // startTutorial waits another 0.1 seconds.
      if (_run != run) return;
      const bool isOver = !_services.board.placement && !_services.board.rules().playing();
      isOver ? reset() : startTutorial();
    });
    return;
  }
  // Set before TUTORIAL_START goes out, so that its listeners already find the tutorial active.
  _active = true;
  _hasIntroPlayed = false;
  if (_tutorial->type == TutorialDef::LEVEL) _currentTutorialLevel = _tutorial->level;
  const int run = _run;
  disarm(_startEar);
  dispatchEventWith(Type::TUTORIAL_START);
  if (_run != run) return;
  runCurrentStep();
  // After a reset _tutorial is null, and obstacle below reads it unchecked.
  if (_run != run) return;
  // The watch begins only once the first step's commands have run. The check that follows gives up
  // at once, without the second look that look allows.
  _watch.start();
  // What can't be shown at all doesn't start.
  if (const std::string reason = obstacle(); !reason.empty()) giveUp(reason);
}

void TutorialManager::runCurrentStep() {
  const int run = _run, index = _index;
  _hasStepRun = true;
  playIntro();
  // A command may bring the next step about, or the end; the others are carried out all the same.
  const TutorialStep step = *_step;
  for (const std::string& command : step.commands)
    rt::Failure::guard("a tutorial", [&] { _commands->executeCommandFromString(command); });
  // reset has cleared the view already, but commands that came after the one which ended the
  // tutorial may have put something on it again. If another tutorial has begun instead, the view
  // is left to that one.
  if (!_tutorial) return _services.view.reset();
  // A step without a next trigger has nothing to wait for, so it ends the whole tutorial, even if
  // more steps are listed behind it.
  if (_run == run && _index == index && !step.nextTrigger) complete();
}

// Asked at every step but heard once per tutorial. The first level's sound comes with its first
// step, the second's at _index 3, which is the fourth step as counting starts at 0.
void TutorialManager::playIntro() {
  if (_hasIntroPlayed) return;
  const bool isFirst = _tutorial->id == FTUE_LEVEL_1;
  if (!isFirst && (_tutorial->id != FTUE_LEVEL_2 || _index != VOICE_STEP)) return;
  Sounds::playSound(isFirst ? Sounds::TUTORIAL_INTRO_BONJOUR : Sounds::TUTORIAL_INTRO_VOICE);
  _hasIntroPlayed = true;
}

void TutorialManager::trackStep() const {
  _services.questions.trackEvent(TrackingManager::GAME_TUTORIALSTEP,
                                 rt::Value::object({{TrackingManager::STEP_NUM, getTrackingId()}}));
}

void TutorialManager::nextStep() {
  // The first step is armed while the tutorial may still wait for its start, and stopTutorial
  // clears _active too. A trigger heard at such a time is dropped, not kept for later.
  if (!_active) return;
  const int run = _run;
  // Tracked before _index moves, so it's the finished step that counts: numericId 12 at _index 3
  // is sent as 1203.
  trackStep();
  dispatchEventWith(Type::TUTORIAL_STEP_COMPLETE);
  if (_run != run) return;
  disarmStep();
  // With four steps, _index 3 is the last: 3 + 1 reaches the count and the tutorial completes.
  if (_index + 1 >= _tutorial->stepCount()) return complete();
  const int index = ++_index;
  _hasStepRun = false;
  // The new step gets a second look and a full stretch of held touches of its own.
  _obstacle.clear();
  _held = 0;
  // Listeners find _index already new while _step is still the one before.
  dispatchEventWith(Type::TUTORIAL_NEXT_STEP);
  if (_run != run) return;
  _step = _tutorial->getStep(_index);
  armStep();
  if (_run != run) return;
  // Unlike startTutorial, which only resets here, a tutorial under way counts as completed, so its
  // complete trigger and TUTORIAL_COMPLETE are sent.
  if (_tutorial->type == TutorialDef::LEVEL && _tutorial->level != playersLevel()) return complete();
  // One that is over at once has made way for the one behind it.
  if (_index == index && !_hasStepRun) runCurrentStep();
}

// Resets first, so listeners of TUTORIAL_BREAK find no tutorial running. The complete trigger
// isn't sent.
void TutorialManager::breakStep() {
  if (_started) reset();
  dispatchEventWith(Type::TUTORIAL_BREAK);
}

// ---- Its end

void TutorialManager::stopTutorial() {
  // Only the flag falls. The step, its ears and the watch stay, but nextStep ignores triggers,
  // look does nothing and swipes are free until resumeTutorial.
  if (_tutorial) _active = false;
}

void TutorialManager::resumeTutorial() {
  if (_tutorial) _active = true;
}

void TutorialManager::complete() {
  if (!_tutorial) return;
  const int run = _run;
  if (_tutorial->complete_trigger.size() > 0) send(TutorialTrigger(_tutorial->complete_trigger));
  // The complete trigger may itself end this tutorial or start another, which must not be reset
  // here. TUTORIAL_COMPLETE goes out either way.
  if (_run == run) reset();
  dispatchEventWith(Type::TUTORIAL_COMPLETE);
}

// However it ends, the board goes on and everything can be touched.
void TutorialManager::reset() {
  // Comes first, so that whoever holds an older copy of _run, such as the waiting timer in
  // startTutorial, sees that its tutorial is over.
  ++_run;
  _watch.reset();
  _obstacle.clear();
  _held = 0;
  _index = 0;
  _tutorial = nullptr;
  _currentTutorialLevel = 0;
  disarmStep();
  _step.reset();
  disarm(_startEar);
  _services.view.reset();
  _active = _started = false;
  _services.board.hintEnabled = true;
  // Comes last because it may tell of a win, and those who hear that should find the tutorial
  // gone.
  _commands->resumeGame();
}

void TutorialManager::resetChosen() {
  if (_started) reset();
}

void TutorialManager::onTutorialSkip() {
  if (!_tutorial) return;
  _services.questions.trackEvent(TrackingManager::GAME_TUTORIALSKIP,
                                 rt::Value::object({{TrackingManager::STEP_NUM, getTrackingId()}}));
  // A skipped lesson is reported like a finished one, and onTutorialLevelComplete notes its level.
  // Should a listener end the tutorial here, complete finds none and returns.
  _services.bus.dispatchEventWith(Type::TUTORIAL_LEVEL_COMPLETE, false,
                                  rt::Value::object({{"level", _tutorial->level}}));
  complete();
}

// Things on their way get a second look before it gives up.
void TutorialManager::look() {
  if (!_active || _services.view.isInterrupted()) return;
  const std::string reason = obstacle();
  // Two looks in a row must find something, though not the same thing: missing at 0.5 seconds and
  // covered at 1.0 ends it. One clear look in between starts the count afresh.
  if (!reason.empty() && !_obstacle.empty()) return giveUp(reason);
  _obstacle = reason;
  // Grows by half a second a look, so 20 looks in a row reach the limit. A single look with
  // touches free sets it back to 0.
  _held = _services.view.holdsTouches() ? _held + WATCH : 0;
  if (_held >= LONGEST_HOLD) giveUp("nothing can be touched");
}

void TutorialManager::giveUp(const std::string& reason) {
  // Logged before breakStep, as reset clears both the id and the step.
  rt::logWarning("the tutorial ", getTutorialId(), " ends at step ", _index, ": ", reason);
  breakStep();
}

// Needs a chosen tutorial, since _tutorial is read unchecked. The cheaper questions come first and
// the search for a move last.
std::string TutorialManager::obstacle() const {
  if (_tutorial->type == TutorialDef::LEVEL && _tutorial->level != playersLevel())
    return "the player has left the level behind";
  if (std::string reason = _services.view.obstacle(); !reason.empty()) return reason;
  return hasOpenMove() ? "" : "no swap within its cells makes a match";
}

bool TutorialManager::hasOpenMove() const {
  const std::vector<std::string> open = _services.view.openCells();
  Board& board = _services.board;
  // A booster asks for a tap.
  if (!_services.questions.currentBooster().empty()) return true;
  // When no cells are named or the board can't be judged just now, a move is taken to exist, so a
  // board in motion doesn't end the lesson.
  if (open.empty() || !board.level() || !board.interactable()) return true;
  BoardGrid grid;
  grid.read(board);
  const auto isOpen = [&](int x, int y) {
    return std::find(open.begin(), open.end(), LevelDef::cellKey(x, y)) != open.end();
  };
  for (int y = 0; y < board.height(); ++y) {
    for (int x = 0; x < board.width(); ++x) {
      if (!isOpen(x, y)) continue;
      // A tap is enough for some.
      if (const GameObject* piece = board.getObject(x, y); piece && piece->tapable()) return true;
      // Both cells of a swap must be open. Looking north and east is enough, as each pair is met
      // from its other cell: (2,3) with (3,3) is tried eastward from (2,3).
      if (isOpen(x, y + 1) && grid.isValidMove(grid.place(x, y), Direction::N)) return true;
      if (isOpen(x + 1, y) && grid.isValidMove(grid.place(x, y), Direction::E)) return true;
    }
  }
  return false;
}

// ---- What steps ask for

void TutorialManager::onSetBooster(rt::Event& event) {
  const rt::Value& data = event.data();
  _services.user.setTutorialBooster(data["type"].text(), data["booster"].text(), data["amount"].integer());
}

// Reached from the bus and directly from onMap. Only onMap asks beforehand whether it's done
// already; each call here tracks the event again.
void TutorialManager::onFtueComplete() {
  _services.user.services().record.ftueComplete();
  _services.questions.trackEvent(TrackingManager::APP_MISC_EVENT,
                                 rt::Value::object({{"type", Type::FTUE_COMPLETE}}));
}

// Whoever waits for it goes on when there is nothing to connect to.
void TutorialManager::onConnectToFacebook() {
  const bool mayConnect =
      GameConfig::ENABLE_GS && _services.build.FACEBOOK_ENABLE && !_services.questions.isSocialConnected();
  if (mayConnect && _services.isNetworkAvailable()) {
    // The closing event below is held back in two cases: something was shown here, or there's no
    // network and a player in an EU locale hasn't seen the privacy policy. If nothing could be
    // shown, it's sent after all.
    if (_services.questions.showSocialConnect()) return;
  } else if (mayConnect && LocalizationUtil::isEULocale() && !_services.user.seenPrivacyPolicy()) {
    return;
  }
  _services.bus.dispatchEventWith(Type::FB_CONNECT_POPUP_CLOSE);
}

}  // namespace match
