/*
 * Builds pieces that collect colours as stacks of pictures: first the plate under the name passed
 * in, then one picture per slot of the model. The pie leaves empty slots bare, while the corn
 * draws them in a dim form. A missing picture is skipped, so the rest still shows.
 */
#include "view/sprites/ColorFilledSprites.h"

#include "model/pieces/ColorFilledObject.h"

namespace match {

rt::Ref<rt::DisplayObject> ColorPieSprite::createDisplayObjectByName(std::string_view name) {
  // The cast is unchecked, so this sprite must be given a ColorFilledObject.
  const auto& pie = static_cast<const ColorFilledObject&>(*model());
  const auto whole = rt::make<rt::Container>();
  if (const rt::Ref<rt::Image> plate = createImage(name)) whole->addChild(plate);
  for (const ColorFilledObject::Slot& slot : pie.slots()) {
    // The slot count is part of the name, as the size of a slice depends on it: one of six ends in
    // "_6".
    const std::string slice =
        "rainbow_maker_" + std::string(toText(slot.color)) + '_' + std::to_string(pie.slots().size());
    if (!slot.isFull) continue;
    if (const rt::Ref<rt::Image> picture = createImage(slice)) whole->addChild(picture);
  }
  return whole;
}

rt::Ref<rt::DisplayObject> CandyCornSprite::createDisplayObjectByName(std::string_view name) {
  constexpr rt::Point PLACES[] = {{0, 0}, {-15.5, 20.5}, {15.5, 20.5}};
  const auto& corn = static_cast<const ColorFilledObject&>(*model());
  const auto whole = rt::make<rt::Container>();
  if (const rt::Ref<rt::Image> plate = createImage(name)) whole->addChild(plate);
  // A slot beyond the third has no place and isn't drawn.
  for (size_t i = 0; i < corn.slots().size() && i < std::size(PLACES); ++i) {
    const ColorFilledObject::Slot& slot = corn.slots()[i];
    if (!isExistCertainColor(slot.color)) continue;
    const std::string sweet =
        "candy_corn_" + std::string(toText(slot.color)) + (slot.isFull ? "_full" : "_empty");
    const rt::Ref<rt::Image> picture = createImage(sweet);
    if (!picture) continue;
    picture->setPosition(PLACES[i].x, PLACES[i].y);
    whole->addChild(picture);
  }
  return whole;
}

}  // namespace match
