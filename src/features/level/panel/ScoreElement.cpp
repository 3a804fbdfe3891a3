#include "features/level/panel/ScoreElement.h"

#include <numbers>

#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/level/panel/PanelText.h"
#include "features/profile/User.h"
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
// On the fiesta's map, the shares of all goals that bring a star.
constexpr double FIESTA_STARS[] = {0.3, 0.6, 0.8};

}  // namespace

const rt::Class& ScoreElement::type() {
  static const rt::Class& type =
      rt::Class::define<ScoreElement>("match.ScoreElement", LevelPanel::type())
          .property<&ScoreElement::lastScore, &ScoreElement::setLastScore>("lastScore");
  return type;
}
RT_CLASS(ScoreElement)
USES_LAYOUT(ScoreElement, "GameMainScreenLayout", "ScoreElement", "score_element_background",
            SCORE_TITLE.entry, SCORE.entry, LIMIT_TITLE.entry, LIMIT.entry, LIMIT_OVERLAY.entry,
            LEVEL_TITLE.entry, OBJECTIVES_TITLE.entry)

ScoreElement::ScoreElement(Board& board) : LevelPanel(board) {
  initBackground();
  initDoileSection();
  addCharacter(*this);
  initScoreSection();
  initLimitSection();
  OBJECTIVES_TITLE.addTo(*this, _layout.get(), objectivesTitle())->setAutoScale(true);
  addObjectives(*this);
  sortDisplayListFromLayout();
  begin();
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
  // A vector font would have a rim of light, which blurs small letters.
  title->setGlows({});
  _scoreText = SCORE.addTo(*this, _layout.get());
  _score = _gameBoard.score();
  setLastScore(_score);
  addCheat(*title);
}

void ScoreElement::initLimitSection() {
  LIMIT_TITLE.addTo(*this, _layout.get(), TextManager().getText("moves"));
  const rt::Ref<VSTextField> moves = LIMIT.addTo(*this, _layout.get());
  setLimitTexts(moves, LIMIT_OVERLAY.addTo(*this, _layout.get()));
  if (!User::current()->showDevTool() || GameConfig::CLEAN_MODE) return;
  _levelText = LEVEL_TITLE.addTo(*this, _layout.get(), "LEVEL");
  _levelText->setY(_levelText->y() + _levelText->height());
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
  LevelPanel::update();
  if (const LevelDef* level = _gameBoard.level(); level && _levelText)
    _levelText->setText(std::to_string(level->numericId) + "/" + level->title);
}

void ScoreElement::updateScoreSection() {
  if (_score == _gameBoard.score()) return;
  _score = _gameBoard.score();
  UiKit::tweens().tween(*this, COUNT_TIME).to("lastScore", _score);
}

void ScoreElement::setLastScore(double score) {
  _lastScore = score;
  _scoreText->setText(std::to_string(static_cast<int>(score)));
}

}  // namespace match
