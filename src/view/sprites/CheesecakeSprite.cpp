#include "view/sprites/CheesecakeSprite.h"

namespace match {
namespace {

// Five pictures do for eight ways.
constexpr struct {
  Direction way;
  std::string_view picture;
  bool isMirrored = false;
} ARROWS[] = {
    {Direction::N, "n"}, {Direction::NE, "nw", true}, {Direction::E, "e"},       {Direction::SE, "sw", true},
    {Direction::S, "s"}, {Direction::SW, "sw"},       {Direction::W, "e", true}, {Direction::NW, "nw"},
};

}  // namespace

// The name is that of the picture which points south-west.
rt::Ref<rt::DisplayObject> CheesecakeSprite::createDisplayObjectByName(std::string_view name) {
  const Direction way = direction(model()->data().text());
  const auto* arrow = &ARROWS[_services.random.below(std::size(ARROWS))];
  for (const auto& each : ARROWS) {
    if (each.way == way) arrow = &each;
  }
  const std::string_view family = name.substr(0, name.rfind('_') + 1);
  const rt::Ref<rt::Image> picture = createImage(std::string(family) + std::string(arrow->picture));
  if (picture && arrow->isMirrored) {
    picture->setPivot(HALF, HALF);
    picture->setPosition(HALF, HALF);
    picture->setScaleX(-1);
  }
  // Level makers see that chance chooses its way.
  if (!picture || model()->board().isGameBoard() || model()->data() != "Random") return picture;
  const auto marked = rt::make<rt::Container>();
  marked->addChild(picture);
  marked->addChild(rt::make<rt::TextField>(50, 80, "R", "Verdana", 50));
  return marked;
}

}  // namespace match
