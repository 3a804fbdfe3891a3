#include "features/level/panel/ScoreElement.h"

#include <numbers>

#include "animation/MotionSteps.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/level/panel/OrderWords.h"
#include "features/level/panel/PanelText.h"
#include "features/profile/User.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "runtime/stage/Touch.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr std::string_view CAPTION = Fonts::Caption_Size46_Color84253F,
                           DIGITS = Fonts::Digits_Size42_ColorWhite_StrokeBlue_FixedWidth;
constexpr PanelText SCORE_TITLE{"score_element_score_title", Fonts::Headline_Size55_StrokeGray, 22},
    SCORE{"score_element_score", DIGITS, 42, true}, LIMIT_TITLE{"score_element_limit_title", CAPTION, 24},
    LIMIT{"score_element_limit", DIGITS, 65, true},
    LIMIT_OVERLAY{"score_element_limit_overlay", DIGITS, 65, true},
    LEVEL_TITLE{"score_element_level_title", Fonts::Headline_Size55_StrokeGray, 28},
    OBJECTIVES_TITLE{"score_element_objectives_title", CAPTION, 22};

constexpr uint32_t ON_WOOD = 0xFFE3B0;
constexpr double COUNT_TIME = 0.5;
// From here on the number warns.
constexpr int FEW_MOVES = 5;
// Seconds without a touch. When nothing moves any more, the device can sleep.
constexpr double REST_AFTER = 60, REST_CHECK = 5;
// On the fiesta's map, the shares of all goals that bring a star.
constexpr double FIESTA_STARS[] = {0.3, 0.6, 0.8};

constexpr std::string_view slotName(CharacterPoses::Slot slot) {
  switch (slot) {
    case CharacterPoses::Slot::HEAD:
      return "score_element_doile_image_instance_head";
    case CharacterPoses::Slot::ARM:
      return "score_element_doile_image_instance_arm";
    case CharacterPoses::Slot::BODY:
      break;
  }
  return "score_element_doile_image_instance";
}

}  // namespace

const rt::Class& ScoreElement::type() {
  static const rt::Class& type =
      rt::Class::define<ScoreElement>("match.ScoreElement", BaseUiElement::type())
          .property<&ScoreElement::lastScore, &ScoreElement::setLastScore>("lastScore");
  return type;
}
RT_CLASS(ScoreElement)
USES_LAYOUT(ScoreElement, "GameMainScreenLayout", "ScoreElement", "score_element_background",
            SCORE_TITLE.entry, SCORE.entry, LIMIT_TITLE.entry, LIMIT.entry, LIMIT_OVERLAY.entry,
            LEVEL_TITLE.entry, OBJECTIVES_TITLE.entry, slotName(CharacterPoses::Slot::HEAD),
            slotName(CharacterPoses::Slot::BODY), slotName(CharacterPoses::Slot::ARM),
            "objectivesDisplay_instance_0")

ScoreElement::ScoreElement(Board& board)
    : _gameBoard(board),
      _isFiesta(board.game().inEpicFiestaMap()),
      _touchTime(UiKit::instance().engine.clock.seconds()) {
  useLayout("GameMainScreenLayout", "ScoreElement");
  initBackground();
  initDoileSection();
  _character = rt::make<CharacterPoses>(Board::getCharacter(board.level(), _isFiesta), _characterPhase,
                                        [this](CharacterPoses::Slot slot, rt::Ref<rt::DisplayObject> part) {
                                          LayoutUtils::initAssetWith(slotName(slot), _layout.get(), *this,
                                                                     std::move(part));
                                        });
  initScoreSection();
  initLimitSection();
  initObjectivesSection();
  sortDisplayListFromLayout();
  board.events.on<&ScoreElement::onThresholdPassed>(BoardEventType::THRESHOLD_CHANGE, *this);
  rt::Engine& engine = UiKit::instance().engine;
  engine.stage->on<&ScoreElement::onTouch>("touch", *this);
  engine.plain.every(REST_CHECK, *this, [this] { restWhenIdle(); });
}

void ScoreElement::initBackground() {
  LayoutUtils::initAsset("score_element_background_shadow", _layout.get(), *this);
  auto background = LayoutUtils::initAsset<rt::Image>("score_element_background", _layout.get(), *this);
  if (background && Singleton::instance().questions().isPlayingBanditoLevel())
    background->setTexture(_assetManager.getTexture("wanted_banditos_score_element_background"));
}

void ScoreElement::initDoileSection() {
  const LevelDef* level = _gameBoard.level();
  rt::Value stars = rt::Value::list();
  double end = 0;
  if (_isFiesta) {
    for (const rt::Ref<LevelRequirementDef>& goal : _gameBoard.goals) end += goal->value;
    for (const double share : FIESTA_STARS) stars.push(static_cast<int>(share * end));
  } else if (level && !level->scores.empty()) {
    for (const int score : level->scores) stars.push(score);
    end = level->scores.back();
  }
  const double empty = -std::numbers::pi, full = 0;
  _meter = LayoutUtils::initAsset<ScoreMeter>(
      "ScoreMeter", _layout.get(), *this,
      {0, end, empty, full, stars, meterValue(), Board::getRealGameType(level)});
}

void ScoreElement::initScoreSection() {
  const rt::Ref<VSTextField> title = SCORE_TITLE.addTo(*this, _layout.get(), TextManager().getText("score"));
  title->setColor(ON_WOOD);
  _scoreText = SCORE.addTo(*this, _layout.get());
  _score = _gameBoard.score();
  setLastScore(_score);
  if (!isDeveloper()) return;
  title->setTouchable(true);
  title->on<&ScoreElement::onTouchCheat>("touch", *this);
}

void ScoreElement::initLimitSection() {
  LIMIT_TITLE.addTo(*this, _layout.get(), TextManager().getText("moves"));
  _limitText = LIMIT.addTo(*this, _layout.get());
  _limitTextOverlay = LIMIT_OVERLAY.addTo(*this, _layout.get());
  _limitTextOverlay->setColor(0xFF0000);
  _limitTextOverlay->setVisible(false);
  if (!User::current()->showDevTool() || GameConfig::CLEAN_MODE) return;
  _levelText = LEVEL_TITLE.addTo(*this, _layout.get(), "LEVEL");
  _levelText->setY(_levelText->y() + _levelText->height());
}

void ScoreElement::initObjectivesSection() {
  const bool clears = Board::getRealGameType(_gameBoard.level()) == "waffle";
  const std::string order = OrderWords::of(_gameBoard.goals);
  OBJECTIVES_TITLE
      .addTo(*this, _layout.get(),
             order.empty() ? TextManager().getText(clears ? "objective" : "order") : order)
      ->setAutoScale(true);
  _objectivesDisplay_instance_0 = rt::make<ObjectivesDisplay>(_gameBoard);
  LayoutUtils::initAssetWith("objectivesDisplay_instance_0", _layout.get(), *this,
                             _objectivesDisplay_instance_0);
}

bool ScoreElement::isDeveloper() {
  return User::current()->showDevTool() || (GameConfig::LIVE_CHEATING_ENABLED && GameConfig::ENABLE_GS);
}

// On the fiesta's map it shows how much of the goals is done.
int ScoreElement::meterValue() const {
  if (!_isFiesta) return _gameBoard.score();
  int done = 0;
  for (const rt::Ref<LevelRequirementDef>& goal : _gameBoard.goals) done += goal->current;
  return done;
}

void ScoreElement::update() {
  if (_meter) _meter->update(meterValue());
  updateScoreSection();
  updateLimitSection();
  if (const LevelDef* level = _gameBoard.level(); level && _levelText)
    _levelText->setText(std::to_string(level->numericId) + "/" + level->title);
}

void ScoreElement::updateScoreSection() {
  if (_score == _gameBoard.score()) return;
  _score = _gameBoard.score();
  UiKit::instance().engine.plain.tween(*this, COUNT_TIME).to("lastScore", _score);
}

void ScoreElement::setLastScore(double score) {
  _lastScore = score;
  _scoreText->setText(std::to_string(static_cast<int>(score)));
  RecipeObjective* goal =
      _objectivesDisplay_instance_0 ? getObjectiveByTarget(RecipeObjective::SCORE) : nullptr;
  if (goal) goal->showScore(static_cast<int>(score));
}

void ScoreElement::updateLimitSection() {
  const MatchManager& rules = _gameBoard.rules();
  const int shown = rules.moveLeft() - limitOffset;
  for (VSTextField* text : {_limitText.get(), _limitTextOverlay.get()}) text->setText(std::to_string(shown));
  pulseMoves(!_isResting && shown > 0 && shown <= FEW_MOVES && rules.gameState() != GameState::GAME_COMPLETE);
}

void ScoreElement::pulseMoves(bool isOn) {
  if (isOn != _pulses.empty()) return;
  rt::Tweens& tweens = UiKit::instance().engine.plain;
  _limitTextOverlay->setVisible(isOn);
  if (!isOn) {
    for (const rt::Ref<rt::Timeline>& pulse : _pulses) pulse->dispose();
    _pulses.clear();
    tweens.tween(*_limitText, 0.1).to("scale", 1);
    return;
  }
  _limitTextOverlay->setAlpha(0);
  _limitTextOverlay->setScale(1);
  const auto pulse = [&](VSTextField& text, IdlePulse kind) {
    rt::Ref<rt::Timeline> timeline = tweens.timeline(text);
    MotionSteps(*timeline, text).idle(kind);
    timeline->repeat(-1).play();
    _pulses.push_back(std::move(timeline));
  };
  pulse(*_limitText, IdlePulse::TEXT_PULSE);
  pulse(*_limitTextOverlay, IdlePulse::TEXT_PULSE_FADE);
}

// A new attempt sets the stars back; nobody cheers at that.
void ScoreElement::onThresholdPassed(const BoardEvent& event) {
  if (event.number > 0) _character->jumpAnimation();
}

void ScoreElement::onTouchCheat(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *this);
  if (touch && touch->phase() == rt::TouchPhase::began && isDeveloper())
    _gameBoard.rules().forceGameComplete();
}

void ScoreElement::onTouch() {
  _touchTime = UiKit::instance().engine.clock.seconds();
  if (!_isResting) return;
  _isResting = false;
  _character->wake();
  updateLimitSection();
}

void ScoreElement::restWhenIdle() {
  if (_isResting || UiKit::instance().engine.clock.seconds() - _touchTime < REST_AFTER) return;
  _isResting = true;
  _character->rest();
  pulseMoves(false);
}

RecipeObjective* ScoreElement::getObjectiveByTarget(std::string_view target) const {
  return _objectivesDisplay_instance_0->getObjectiveByTarget(target);
}

}  // namespace match
