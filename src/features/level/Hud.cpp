/*
 * Builds the panel from fixed shapes and text fields once, then fills it for a level and keeps it
 * in step with the board. The constructor lays out the parts that stay, show() makes a column for
 * each goal and sets the remembered numbers to -1, and refresh() compares the board with those
 * numbers and redraws what has changed. So show() has to run for a new board before refresh(),
 * which may then be called each frame at little cost. The words that are called out live in a
 * container of their own, which the owner of the panel must put on the stage.
 */
#include "features/level/Hud.h"

#include <algorithm>

#include "config/TextManager.h"
#include "model/MatchManager.h"
#include "runtime/stage/Shape.h"

namespace match {
namespace {

constexpr uint32_t CREAM = 0xFFF4DF, WOOD = 0xB5642A, BERRY = 0x84253F, CORAL = 0xF2553D, BROWN = 0x7A3B17;
constexpr double MOVES_WIDTH = 150, ICON = 62;
// From here on the number is seen to run out.
constexpr int FEW_MOVES = 5;

// The usual picture of a score is a yellow star, as if so many of those were to be broken.
std::string iconOf(const LevelRequirementDef& goal) {
  return goal.type == LevelRequirementDef::Type::SCORE ? "goal_score" : goal.getTargetTextureName();
}

// The text starts empty and shrinks to fit the given box, so callers set long translations or
// numbers without measuring them.
rt::Ref<rt::TextField> write(double width, double height, double size, uint32_t color) {
  auto field = rt::make<rt::TextField>(width, height, "", "BM-JUA", size, color);
  field->setAutoScale(true);
  return field;
}

}  // namespace

// Members are made in the order of their declaration in the class, so _engine and _words are ready
// before this body runs.
Hud::Hud(ViewServices& services)
    : _services(services),
      _moves(write(MOVES_WIDTH, 74, 76, CORAL)),
      _label(write(MOVES_WIDTH, 30, 24, BERRY)),
      _score(write(116, 36, 28, 0xFFFFFF)),
      _goalRow(rt::make<rt::Container>()) {
  setTouchable(false);
  // The words are no child of the panel, so the setting above does not reach them.
  _words->setTouchable(false);
  auto shadow = rt::make<rt::Shape>(WIDTH, HEIGHT, 34);
  shadow->setFill(0x3A1430, 0.3);
  shadow->setY(7);
  addChild(shadow);
  auto panel = rt::make<rt::Shape>(WIDTH - 6, HEIGHT - 6, 31);
  panel->setFill(CREAM);
  panel->setLine(6, WOOD);
  panel->setPosition(3, 3);
  addChild(panel);
  auto divider = rt::make<rt::Shape>(4, HEIGHT - 48, 2);
  divider->setFill(0xEAD3AE);
  divider->setPosition(MOVES_WIDTH + 18, 24);
  addChild(divider);
  _moves->setPosition(14, 16);
  // Stars fly out of it by this name.
  _moves->setName("score_element_limit");
  _label->setPosition(14, 86);
  _label->setText(TextManager().getText("moves"));
  for (const rt::Ref<rt::TextField>& field : {_moves, _label}) addChild(field);
  _goalRow->setPosition(MOVES_WIDTH + 22, 0);
  addChild(_goalRow);
  addScore();
  addPlayer();
}

// A ribbon of wood that hangs from the panel.
void Hud::addScore() {
  // The ribbon starts 14 above the panel's lower edge and is put in at index 0, behind all else,
  // so 42 of its 56 are seen. Its texts are moved down by HIDDEN for the same reason.
  constexpr double RIBBON = 250, TALL = 56, HIDDEN = 14;
  auto ribbon = rt::make<rt::Container>();
  ribbon->setPosition((WIDTH - RIBBON) / 2, HEIGHT - HIDDEN);
  auto shape = rt::make<rt::Shape>(RIBBON, TALL, 22);
  shape->setFill(WOOD);
  ribbon->addChild(shape);
  auto label = write(RIBBON / 2 - 26, 30, 22, 0xFFE3B0);
  label->setPosition(18, HIDDEN + 6);
  label->setText(TextManager().getText("score"));
  ribbon->addChild(label);
  _score->setPosition(RIBBON / 2 - 6, HIDDEN + 3);
  _score->setName("score");
  ribbon->addChild(_score);
  addChildAt(ribbon, 0);
}

// Beside the ribbon: stars on the left, coins on the right.
void Hud::addPlayer() {
  // The tags begin at x 22 and 446. The three stars stand 36 apart around the middle of the left
  // one, at 52, 88 and 124.
  constexpr double TAG = 132, TALL = 38, TOP = HEIGHT + 5, SIDE = 22, STAR = 30, COIN = 26;
  for (const double x : {SIDE, WIDTH - SIDE - TAG}) {
    auto tag = rt::make<rt::Shape>(TAG, TALL, TALL / 2);
    tag->setFill(0x3A1430, 0.45);
    tag->setPosition(x, TOP);
    addChild(tag);
  }
  for (int i = 0; i < 3; ++i) {
    auto star = rt::make<rt::Image>(_services.texture("level_button_star_empty_1"));
    star->setPivot(star->ownWidth() / 2, star->ownHeight() / 2);
    // The star is brought to a width of 30 whatever its picture measures. The 1.0 keeps a picture
    // without width from dividing by zero.
    star->setScale(STAR / std::max(star->ownWidth(), 1.0));
    star->setPosition(SIDE + TAG / 2 + (i - 1) * 36, TOP + TALL / 2);
    star->setName("best_star_" + std::to_string(i + 1));
    addChild(star);
    _stars.push_back(star);
  }
  auto coin = rt::make<rt::Shape>(COIN, COIN, COIN / 2);
  coin->setFill(0xFFC93C);
  coin->setLine(4, 0xD98A1A);
  coin->setPosition(WIDTH - SIDE - TAG + 9, TOP + (TALL - COIN) / 2);
  addChild(coin);
  _coins = write(TAG - COIN - 26, 30, 26, 0xFFFFFF);
  _coins->setPosition(coin->x() + COIN + 5, TOP + 4);
  _coins->setName("coins");
  addChild(_coins);
}

void Hud::showPlayer(int stars, int coins) {
  for (size_t i = 0; i < _stars.size(); ++i) {
    // With two stars won, indexes 0 and 1 get the full picture and index 2 the empty one. All
    // three are set each time, so a lower number also clears stars shown before.
    const bool isWon = static_cast<int>(i) < stars;
    _stars[i]->setTexture(_services.texture(isWon ? "level_button_star_1" : "level_button_star_empty_1"));
  }
  _coins->setText(std::to_string(coins));
}

void Hud::show(Board& board) {
  _goalRow->removeChildren(0, -1, true);
  _goals.clear();
  // No real value is below zero after the clamping in refresh(), so -1 makes the call at the end
  // write all numbers anew.
  _left = _shownScore = -1;
  // The goals share 420 evenly. Three of them get 140 each, with their middles at 70, 210 and 350.
  // A board without goals divides by one.
  const double room =
      (WIDTH - MOVES_WIDTH - 30) / static_cast<double>(std::max<size_t>(board.goals.size(), 1));
  for (size_t i = 0; i < board.goals.size(); ++i) {
    Goal goal;
    const double middle = room * (static_cast<double>(i) + 0.5);
    goal.icon = rt::make<rt::Image>(_services.texture(iconOf(*board.goals[i])));
    goal.icon->setPivot(34, 34);
    goal.icon->setPosition(middle, 50);
    goal.icon->setScale(ICON / 68);
    goal.count = write(std::min(room, 110.0), 40, 36, BERRY);
    goal.count->setPosition(middle - goal.count->width() / 2, 84);
    goal.mark = rt::make<rt::Image>(_services.texture("goal_done"));
    goal.mark->setPivot(goal.mark->ownWidth() / 2, goal.mark->ownHeight() / 2);
    goal.mark->setPosition(middle, 104);
    _goalRow->addChild(goal.icon);
    _goalRow->addChild(goal.count);
    _goalRow->addChild(goal.mark);
    _goals.push_back(std::move(goal));
  }
  refresh(board);
}

void Hud::refresh(const Board& board) {
  const int left = std::max(board.rules().moveLeft(), 0);
  if (left != _left) {
    _left = left;
    _moves->setText(std::to_string(left));
    _moves->setColor(left <= FEW_MOVES ? 0xD0202E : CORAL);
  }
  countScore(board.score());
  for (size_t i = 0; i < _goals.size() && i < board.goals.size(); ++i) {
    Goal& goal = _goals[i];
    // A goal may be overfilled, so the rest stops at 0 and the mark is not started again by
    // further pieces.
    const int open = std::max(board.goals[i]->value - board.goals[i]->current, 0);
    if (open == goal.left) continue;
    // The first value after show() comes without a bounce, because left is still -1 then.
    if (goal.left >= 0) {
      goal.icon->setScale(1.15 * ICON / 68);
      _engine.plain.tween(*goal.icon, 0.25).to("scale", ICON / 68).ease(rt::Ease::backOut);
    }
    goal.left = open;
    goal.count->setText(open ? std::to_string(open) : "");
    // The mark is made at full size, so it has to be hidden here before it can grow for a goal
    // that is done.
    goal.mark->setScale(0);
    if (open == 0) _engine.plain.tween(*goal.mark, 0.3).to("scale", 1).ease(rt::Ease::backOut);
  }
}

// Runs after the real score, faster the further it lies ahead.
void Hud::countScore(int score) {
  if (score == _shownScore) return;
  const int way = score - _shownScore;
  // One step per call: 1000 behind adds 125, 40 behind adds 10, and 7 behind adds 7, so it never
  // overshoots. A score that has dropped is shown at once.
  _shownScore = way < 0 ? score : _shownScore + std::max(way / 8, std::min(way, 10));
  _score->setText(std::to_string(_shownScore));
}

void Hud::call(const std::string& words, rt::Point place) {
  auto field = write(600, 110, 78, 0xFFFFFF);
  field->setText(words);
  field->setGlows({{0x3A1430, 0.5, 10, 1.5, {0, 6}}, rt::Glow::outline(BROWN, 5)});
  field->setPivot(300, 55);
  field->setPosition(place.x, place.y);
  field->setScale(0.4);
  _words->addChild(field);
  // The delays join the three tweens into one run of 1.4 seconds: in until 0.3, slow growth until
  // 1.2, then out. A changed duration needs the later delays changed with it.
  _engine.plain.tween(*field, 0.3).to("scale", 1).ease(rt::Ease::backOut);
  _engine.plain.tween(*field, 0.9).delay(0.3).to("scale", 1.08).ease(rt::Ease::linear);
  _engine.plain.tween(*field, 0.2)
      .delay(1.2)
      .to("alpha", 0)
      .to("scale", 1.3)
      .ease(rt::Ease::quadIn)
      .then([field] { field->removeFromParent(true); });
}

}  // namespace match
