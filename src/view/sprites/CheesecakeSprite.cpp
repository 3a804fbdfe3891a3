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
  return picture;
}

}  // namespace match
