#include "features/level/panel/InGameGUIElement.h"

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/level/popups/LevelTheme.h"
#include "features/stars/StarManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The stars of a badge, and when the bull has reached the last of them.
constexpr struct {
  const char* name;
  double hit;
} BADGES[] = {{"others", 0.2}, {"stw", 0.3}, {"ftw", 0.2}};

}  // namespace

const rt::Class& InGameGUIElement::type() {
  using Me = InGameGUIElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.InGameGUIElement", LevelPanel::type())
          .fields<&Me::_bg, &Me::_character, &Me::_goals, &Me::_goalsTitle, &Me::_won, &Me::_plusMoves,
                  &Me::_moves, &Me::_movesOverlay, &Me::_level, &Me::_bull>();
  return type;
}
RT_CLASS(InGameGUIElement)
USES_LAYOUT(InGameGUIElement, "InGameGUIElement", "normal", "hard", "banditos", "ftw", "stw", "others")

InGameGUIElement::InGameGUIElement(Board& board) : LevelPanel(board) {
  buildLayout("InGameGUIElement");
  stopMotions();
  LevelTheme::align(*_layoutSprite, *_bg);
  initBackground();
  reset();
  addCharacter(*_character);
  addObjectives(*_goals);
  _goalsTitle->setText(objectivesTitle());
  setLimitTexts(_moves, _movesOverlay);
  if (const LevelDef* level = board.level())
    _level->setText(StringUtil::replace(TextManager().getText("level_title_v0"), {level->numericId}));
  addCheat(*_level);
  initStars();
  for (const NotificationType::Name bought :
       {NotificationType::KEEP_PLAYING, NotificationType::KEEP_PLAYING_2, NotificationType::KEEP_PLAYING_3,
        NotificationType::KEEP_PLAYING_4, NotificationType::KEEP_PLAYING_MARIACHI})
    Singleton::instance().bus().on<&InGameGUIElement::playPlusMovesAnimation>(bought, *this);
  begin();
}

void InGameGUIElement::initBackground() {
  const LevelDef* level = _gameBoard.level();
  const bool isHunt = Singleton::instance().questions().isPlayingBanditoLevel();
  DisplayUtils::showOnly(*_bg, isHunt ? "banditos" : LevelTheme::isHard(level) ? "hard" : "normal");
}

void InGameGUIElement::initStars() {
  const StarManager* stars = Singleton::instance().starManager();
  if (stars && _gameBoard.level()) _stars = stars->starsAtStake(*_gameBoard.level());
  DisplayUtils::showOnly(*_won, BADGES[_stars - 1].name);
  _plusMoves->setVisible(false);
  _bull->setVisible(false);
}

bool InGameGUIElement::hasStarToLose() const {
  if (_isFiesta) return true;
  const StarManager* stars = Singleton::instance().starManager();
  return _stars > 1 && stars && !stars->isWon(*_gameBoard.level());
}

void InGameGUIElement::playBullAnimation() {
  _bull->setVisible(true);
  _won->setVisible(true);
  _plusMoves->setVisible(false);
  playMotions();
  Sounds::playSound(Sounds::BULL_CHARGE);
  Sounds::playSound(Sounds::BULL_EXPLODE, BADGES[_stars - 1].hit);
}

void InGameGUIElement::playPlusMovesAnimation() {
  _bull->setVisible(false);
  _won->setVisible(false);
  _plusMoves->setVisible(true);
  DisplayUtils::showOnly(*_plusMoves, BADGES[_stars - 1].name);
  playMotions();
  Sounds::playSound(Sounds::SOUND_CREATE_X, 1);
}

}  // namespace match
