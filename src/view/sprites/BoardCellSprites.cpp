/*
 * Draws what belongs to board cells, mostly by choosing, turning and tinting a picture from the
 * model's data. Several sprites draw more, or only draw at all, when their board isn't in play.
 * Belts and turntables also move: showEffect() starts the motion by name and returns false for
 * names it doesn't know. A belt keeps its turned container for that, and a turntable its angle.
 */
#include "view/sprites/BoardCellSprites.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

#include "model/pieces/ConveyorBeltObject.h"
#include "runtime/core/Numbers.h"
#include "view/effect/BubbleMakerEffect.h"

namespace match {
namespace {

// One row tells how to lay the upright picture: mirrored first, then turned by so many quarters,
// clockwise when positive.
struct Belt {
  std::string_view direction;
  bool isBend = false;
  int quarters = 0;
  int mirrorX = 1, mirrorY = 1;
};

// Two pictures do for all ways that a belt can take. The plain bends run against the clock.
constexpr Belt BELTS[] = {
    {"up"},
    {"right", false, 1},
    {"down", false, 2},
    {"left", false, -1},
    {"up-left", true},
    {"up-right", true, 1},
    {"down-left", true, -1},
    {"down-right", true, 2},
    {"up-left (CW)", true, -1, -1},
    {"up-right (CW)", true, 0, -1},
    {"down-left (CW)", true, 0, 1, -1},
    {"down-right (CW)", true, 1, -1},
};

double angleOf(Direction way) {
  // A step of (1, 0) gives no turn and a step of (0, 1) gives minus a quarter turn.
  return -std::atan2(stepY(way), stepX(way));
}

// What may not happen in a cell.
constexpr struct {
  std::string_view mark;
  const char* text;
  uint32_t color;
} CELL_MARKS[] = {
    {"no_replace", "NR", 0x00FFFF},
    {"no_snake_egg", "NE", 0xFF0000},
    {"no_caterpillar", "NC", 0x000000},
    {"no_shuffle", "NS", 0xC0C0C0},
};

}  // namespace

void CollectorSprite::setSprite() {
  const rt::Ref<rt::Image> basket = createImage("collector");
  if (basket) basket->setY(62);
  show(basket);
}

void SpawnerSprite::setSprite() {
  constexpr double SIZE = 0.6 * CELL;
  if (model()->board().isGameBoard()) return;
  const rt::Value& data = model()->data();
  const std::string& name = data["name"].text();
  const rt::Ref<rt::Image> arrow = createImage("arrow", SIZE, SIZE);
  if (arrow) {
    arrow->setPivot(SIZE / 2, SIZE / 2);
    // The middle of the arrow lies half a cell above the upper edge of its own cell.
    arrow->setPosition(HALF, -HALF);
    arrow->setRotation(QUARTER);
    arrow->setAlpha(0.5);
    const bool isNamed = !name.empty() && name != "empty";
    // The test for NO_DROP_DOWN comes first and wins over a name. The name "empty" counts as none.
    arrow->setColor(data == NO_DROP_DOWN ? 0x00CCFF : isNamed ? 0xFFFF00 : 0x00CC33);
  }
  show(arrow);
}

void TileSpecifierSprite::setSprite() {
  constexpr const char *ACROSS[] = {"left", "right"}, *DOWN[] = {"top", "bottom"};
  if (model()->board().isGameBoard()) return;
  const auto marks = rt::make<rt::Container>();
  for (const rt::Value& given : model()->data().items()) {
    const auto* mark = std::find_if(std::begin(CELL_MARKS), std::end(CELL_MARKS),
                                    [&](const auto& each) { return each.mark == given.text(); });
    // An unknown mark is skipped before it takes up a corner.
    if (mark == std::end(CELL_MARKS)) continue;
    const auto text = rt::make<rt::TextField>(CELL, CELL, mark->text, "Verdana", 18, mark->color, true);
    // Corners go by order, not by kind. The third mark has corner 2: 2 % 2 = 0 is left and 2 / 2 %
    // 2 = 1 is bottom. A fifth would fall on the first.
    const int corner = marks->childCount();
    text->setHAlign(ACROSS[corner % 2]);
    text->setVAlign(DOWN[corner / 2 % 2]);
    marks->addChild(text);
  }
  show(marks);
}

// Beside its own cell, where the hole is.
void PortalSprite::setText() {
  if (model()->board().isGameBoard()) return;
  setTextWith(std::to_string(rt::toInt(rt::toNumber(model()->data()))));
  textContainer()->setY(model()->type() == GameObjectType::PORTAL_INLET ? CELL : -CELL);
}

void PortalSprite::setSprite() {
  const bool isInlet = model()->type() == GameObjectType::PORTAL_INLET;
  const rt::Ref<rt::Image> hole = createImage(toText(model()->type()));
  if (hole) hole->setY(isInlet ? CELL : -28);
  show(hole);
}

void ColorChangerSprite::setSprite() {
  const rt::Ref<rt::Image> tile = createImage("color_changer");
  if (tile) tile->setAlpha(0.75);
  show(tile);
}

void ConveyorBeltSprite::setSprite() {
  const std::string& direction = model()->data().text();
  const Belt* belt = std::find_if(std::begin(BELTS), std::end(BELTS),
                                  [&](const Belt& each) { return each.direction == direction; });
  if (belt == std::end(BELTS)) return show(nullptr);
  _isBend = belt->isBend;
  _road = rt::make<rt::Container>();
  // Held by the middle of the cell, so turning and mirroring leave the picture over it. What run()
  // adds to the road is laid the same way, which is why run() knows only a straight belt and one
  // bend.
  _road->setPivot(HALF, HALF);
  _road->setPosition(HALF, HALF);
  _road->setScaleX(belt->mirrorX);
  _road->setScaleY(belt->mirrorY);
  _road->setRotation(belt->quarters * QUARTER);
  if (const rt::Ref<rt::Image> picture = createImage(_isBend ? "mover_up_left" : "mover_up"))
    _road->addChild(picture);
  show(_road);
  if (!model()->board().isGameBoard()) addArrows();
}

// The way in and the way out, each on its side of the cell.
void ConveyorBeltSprite::addArrows() {
  constexpr double SIZE = CELL / 4;
  // The cast is unchecked: this sprite needs a ConveyorBeltObject as its model.
  const auto& belt = static_cast<const ConveyorBeltObject&>(*model());
  // from() names the side where pieces enter, so they travel the opposite way: in from the left
  // means moving right.
  const Direction in = getOpposite(belt.from()), out = belt.to();
  auto add = [this](Direction way, Direction side) {
    const rt::Ref<rt::Image> arrow = createImage("arrow", SIZE, SIZE);
    if (!arrow) return;
    arrow->setPivot(SIZE / 2, SIZE / 2);
    arrow->setPosition(SIZE * (1.5 + stepX(side)), SIZE / 2);
    arrow->setRotation(angleOf(way));
    // Added beside the road, not in it, since these angles are those of the board already and
    // mustn't be turned again.
    spriteContainer()->addChild(arrow);
  };
  add(in, belt.from());
  // On a straight belt both ways are the same, and one arrow does.
  if (out != in) add(out, out);
}

bool ConveyorBeltSprite::showEffect(std::string_view name) {
  if (name != "run" || !_road) return false;
  run();
  return true;
}

// The arrows of the cells behind it come through, and stop where those before them stood. They start as fast
// as the pieces that the belt carries.
void ConveyorBeltSprite::run() {
  constexpr double TIME = 0.4;
  constexpr int CELLS = 2;
  const auto running = rt::make<rt::Container>(), arrows = rt::make<rt::Container>();
  // Hides the arrows that wait outside the cell until they come through.
  running->setClip({0, 0, CELL, CELL});
  if (const rt::Ref<rt::Image> bed = createImage(_isBend ? "mover_up_left_bed" : "mover_up_bed"))
    running->addChild(bed);
  running->addChild(arrows);
  // A bend turns around the cell's lower left corner.
  arrows->setY(_isBend ? CELL : 0);
  // On a straight belt the four arrows stand at 0, 1, 2 and 3 cells down, the first two on the
  // cell's edges. After moving up by 2 cells, the last two stand at 0 and 1, just where the first
  // two were, so taking the moving picture away causes no jump.
  for (int i = 0; i < CELLS + 2; ++i) {
    const rt::Ref<rt::Image> arrow = createImage("mover_arrow", CELL, 24);
    if (!arrow) continue;
    // On a bend they stand at -1, 0, 1 and 2 quarters around the corner. Turning back by 2
    // quarters brings the last two to -1 and 0.
    const double angle = _isBend ? (i - 1) * QUARTER : 0;
    arrow->setPivot(HALF, 12);
    arrow->setPosition(HALF * std::cos(angle), _isBend ? HALF * std::sin(angle) : i * CELL);
    arrow->setRotation(angle);
    arrows->addChild(arrow);
  }
  _road->addChild(running);
  rt::Tweens& tweens = _services.engine.pausable;
  if (_isBend)
    tweens.tween(*arrows, TIME).to("rotation", -CELLS * QUARTER).ease(rt::Ease::quadOut);
  else
    tweens.tween(*arrows, TIME).to("y", -CELLS * CELL).ease(rt::Ease::quadOut);
  // Uncovers the standing picture, which stayed underneath all the time.
  tweens.after(TIME, *running, [picture = running.get()] { picture->removeFromParent(true); });
}

bool BubbleMakerSprite::showEffect(std::string_view name) {
  if (name != "wrap") return false;
  BubbleMakerEffect::start(_services, *this);
  return true;
}

bool ObjectSpinnerSprite::showEffect(std::string_view name) {
  if (name != "spin") return false;
  spin();
  return true;
}

bool ObjectSpinnerSprite::isCounterClockwise() const {
  // Any other data, or none, means clockwise.
  return model()->data() == "counter_clockwise";
}

void ObjectSpinnerSprite::setSprite() {
  const rt::Ref<rt::Image> table = createImage("lazy_susan", 2 * CELL, 2 * CELL);
  if (table) {
    table->setPivot(CELL, CELL);
    table->setPosition(CELL, CELL);
    // A picture that is set anew takes over the angle reached so far, so the table doesn't jump
    // back.
    table->setRotation(_angle);
    if (isCounterClockwise()) table->setScaleX(-1);
  }
  show(table);
}

void ObjectSpinnerSprite::spin() {
  if (!model() || spriteContainer()->childCount() == 0) return;
  // The goal adds up in _angle and isn't read from the sprite, so a spin that begins before the
  // last has ended still aims at a full quarter.
  _angle += isCounterClockwise() ? -QUARTER : QUARTER;
  _services.engine.pausable.tween(*spriteContainer()->childAt(0), 0.2).to("rotation", _angle);
}

}  // namespace match
