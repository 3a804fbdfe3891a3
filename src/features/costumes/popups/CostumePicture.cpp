#include "features/costumes/popups/CostumePicture.h"

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "features/costumes/Costume.h"
#include "features/costumes/Perk.h"
#include "ui/UiKit.h"

namespace match {
namespace {

// All costumes share this box.
constexpr double WIDTH = 192, HEIGHT = 246;

void takePlace(rt::DisplayObject& placeholder, const rt::Ref<rt::DisplayObject>& object) {
  const rt::Rect room = placeholder.bounds();
  object->setPosition(room.x + room.width / 2, room.y + room.height / 2);
  rt::Container& parent = *placeholder.parent();
  parent.addChildAt(object, parent.childIndex(placeholder));
  placeholder.removeFromParent(true);
}

}  // namespace

rt::Ref<rt::Container> CostumePicture::put(rt::DisplayObject& placeholder, std::string_view id) {
  const rt::Ref<rt::Container> picture = UiKit::instance().create(Layouts::POMO_COSTUMES_LAYOUT);
  DisplayUtils::showOnly(costumesOf(*picture), id);
  picture->setTouchable(false);
  picture->setPivot(WIDTH / 2, HEIGHT / 2);
  picture->setScale(placeholder.height() / HEIGHT);
  takePlace(placeholder, picture);
  return picture;
}

rt::Container& CostumePicture::costumesOf(const rt::Container& picture) {
  return dynamic_cast<rt::Container&>(*picture.find("_costumesContainer"));
}

void CostumePicture::showParts(rt::Container& picture, const Costume& costume, const std::set<int>& parts) {
  const auto white = rt::make<rt::ColorFilter>();
  white->setBrightness(1);
  for (int part = 1; part <= costume.partCount(); ++part) {
    auto* image = picture.child<rt::Image>(costume.partAsset(part));
    if (!image) continue;
    const bool isOwned = parts.count(part) > 0;
    image->setColor(parts.empty() ? 0x000000 : 0xFFFFFF);
    image->setFilter(isOwned || parts.empty() ? nullptr : white);
    if (isOwned) picture.setChildIndex(*image, picture.childCount() - 1);
  }
}

rt::Ref<rt::Image> CostumePicture::putImage(rt::DisplayObject& placeholder, std::string_view texture) {
  const auto image = rt::make<rt::Image>(UiKit::instance().assets.getTexture(texture));
  DisplayUtils::movePivotToCenter(*image);
  DisplayUtils::resizeToFitBox(placeholder.width(), *image);
  takePlace(placeholder, image);
  return image;
}

void CostumePicture::showGift(rt::Container& item, const Perk& perk, double size) {
  const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(perk.icon());
  if (!texture) return;
  const auto image = rt::make<rt::Image>(texture);
  DisplayUtils::movePivotToCenter(*image);
  DisplayUtils::resizeToFitBox(size, *image);
  image->setPosition(0, 0);
  item.addChild(image);
}

}  // namespace match
