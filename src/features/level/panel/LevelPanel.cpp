#include "features/level/panel/LevelPanel.h"

#include "animation/MotionSteps.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/level/panel/InGameGUIElement.h"
#include "features/level/panel/ScoreElement.h"
#include "features/profile/User.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "runtime/stage/Touch.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// From here on the number warns.
constexpr int FEW_MOVES = 5;
// Seconds without a touch. When nothing moves any more, the device can sleep.
constexpr double REST_AFTER = 60, REST_CHECK = 5;

// The figure stands behind its head, and its arm before both.
constexpr struct {
  std::string_view name;
  int depth;
} SLOTS[] = {{"score_element_doile_image_instance", 0},
             {"score_element_doile_image_instance_head", -1},
             {"score_element_doile_image_instance_arm", -1}};

}  // namespace

const rt::Class& LevelPanel::type() {
  static const rt::Class& type = rt::Class::define<LevelPanel>("match.LevelPanel", BaseUiElement::type());
  return type;
}
USES_LAYOUT(LevelPanel, "GameMainScreenLayout", "ScoreElement", SLOTS[0].name, SLOTS[1].name, SLOTS[2].name,
            "objectivesDisplay_instance_0")

rt::Ref<LevelPanel> LevelPanel::create(Board& board) {
  if (GameConfig::SCORE_REMOVAL_ENABLED) return rt::make<InGameGUIElement>(board);
  return rt::make<ScoreElement>(board);
}

LevelPanel::LevelPanel(Board& board)
    : _gameBoard(board),
      _isFiesta(board.game().inEpicFiestaMap()),
      _touchTime(UiKit::instance().engine.clock.seconds()) {
  useLayout("GameMainScreenLayout", "ScoreElement");
}

void LevelPanel::begin() {
  _gameBoard.events.on<&LevelPanel::onThresholdPassed>(BoardEventType::THRESHOLD_CHANGE, *this);
  // The moves that are left are no worry any more.
  _gameBoard.bus().on<&LevelPanel::updateLimitSection>(NotificationType::GLAZE_BURST, *this);
  rt::Engine& engine = UiKit::instance().engine;
  engine.stage->on<&LevelPanel::onTouch>("touch", *this);
  engine.plain.every(REST_CHECK, *this, [this] { restWhenIdle(); });
}

void LevelPanel::addCharacter(rt::Container& container) {
  const auto place = [&](CharacterPoses::Slot slot, rt::Ref<rt::DisplayObject> part) {
    const auto& [name, depth] = SLOTS[static_cast<size_t>(slot)];
    LayoutUtils::initAssetWith(name, _layout.get(), container, std::move(part), depth);
  };
  _character =
      rt::make<CharacterPoses>(Board::getCharacter(_gameBoard.level(), _isFiesta), _characterPhase, place);
}

void LevelPanel::addObjectives(rt::Container& container) {
  _objectivesDisplay_instance_0 = rt::make<ObjectivesDisplay>(_gameBoard);
  LayoutUtils::initAssetWith("objectivesDisplay_instance_0", _layout.get(), container,
                             _objectivesDisplay_instance_0);
}

void LevelPanel::setLimitTexts(rt::Ref<rt::TextField> text, rt::Ref<rt::TextField> overlay) {
  _limitText = std::move(text);
  _limitTextOverlay = std::move(overlay);
  _limitTextOverlay->setColor(0xFF0000);
  _limitTextOverlay->setVisible(false);
}

std::string LevelPanel::objectivesTitle() const {
  const bool clears = Board::getRealGameType(_gameBoard.level()) == "waffle";
  return TextManager().getText(clears ? "objective" : "order");
}

bool LevelPanel::isDeveloper() {
  return User::current()->showDevTool() || (GameConfig::LIVE_CHEATING_ENABLED && GameConfig::ENABLE_GS);
}

void LevelPanel::addCheat(rt::DisplayObject& button) {
  if (!isDeveloper()) return;
  button.setTouchable(true);
  button.on<&LevelPanel::onTouchCheat>("touch", *this);
}

void LevelPanel::onTouchCheat(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *this);
  if (touch && touch->phase() == rt::TouchPhase::began && isDeveloper())
    _gameBoard.rules().forceGameComplete();
}

RecipeObjective* LevelPanel::getObjectiveByTarget(std::string_view target) const {
  return _objectivesDisplay_instance_0->getObjectiveByTarget(target);
}

RecipeObjective* LevelPanel::getObjective(const LevelRequirementDef& goal) const {
  return _objectivesDisplay_instance_0->getObjective(goal);
}

void LevelPanel::update() {
  updateLimitSection();
}

void LevelPanel::updateLimitSection() {
  const MatchManager& rules = _gameBoard.rules();
  const int shown = rules.moveLeft() - limitOffset;
  for (rt::TextField* text : {_limitText.get(), _limitTextOverlay.get()})
    text->setText(std::to_string(shown));
  pulseMoves(!_isResting && shown > 0 && shown <= FEW_MOVES && rules.gameState() != GameState::GAME_COMPLETE);
}

void LevelPanel::pulseMoves(bool isOn) {
  if (isOn != _pulses.empty()) return;
  rt::Tweens& tweens = UiKit::tweens();
  _limitTextOverlay->setVisible(isOn);
  if (!isOn) {
    for (const rt::Ref<rt::Timeline>& pulse : _pulses) pulse->dispose();
    _pulses.clear();
    tweens.tween(*_limitText, 0.1).to("scale", 1);
    return;
  }
  _limitTextOverlay->setAlpha(0);
  _limitTextOverlay->setScale(1);
  const auto pulse = [&](rt::TextField& text, IdlePulse kind) {
    rt::Ref<rt::Timeline> timeline = tweens.timeline(text);
    MotionSteps(*timeline, text).idle(kind);
    timeline->repeat(-1).play();
    _pulses.push_back(std::move(timeline));
  };
  pulse(*_limitText, IdlePulse::TEXT_PULSE);
  pulse(*_limitTextOverlay, IdlePulse::TEXT_PULSE_FADE);
}

// A new attempt sets the stars back; nobody cheers at that.
void LevelPanel::onThresholdPassed(const BoardEvent& event) {
  if (event.number > 0) _character->jumpAnimation();
}

void LevelPanel::onTouch() {
  _touchTime = UiKit::instance().engine.clock.seconds();
  if (!_isResting) return;
  _isResting = false;
  _character->wake();
  updateLimitSection();
}

void LevelPanel::restWhenIdle() {
  if (_isResting || UiKit::instance().engine.clock.seconds() - _touchTime < REST_AFTER) return;
  _isResting = true;
  _character->rest();
  pulseMoves(false);
}

}  // namespace match
