#include "features/costumes/GenericCollectionSlider.h"

#include "app/display/DisplayUtils.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double SWEET = 44;

}  // namespace

const rt::Class& GenericCollectionSlider::type() {
  using Me = GenericCollectionSlider;
  static const rt::Class& type = rt::Class::define<Me>("match.GenericCollectionSlider", BaseUiElement::type())
                                     .fields<&Me::_colors, &Me::_portraits>();
  return type;
}
RT_CLASS(GenericCollectionSlider)
USES_LAYOUT(GenericCollectionSlider, "ChefPomoSliderLayout")

GenericCollectionSlider::GenericCollectionSlider(std::string costume, std::vector<std::string> colorTable)
    : _costume(std::move(costume)), _table(std::move(colorTable)) {}

void GenericCollectionSlider::onCreated() {
  BaseUiElement::onCreated();
  setTouchable(false);
  buildLayout("ChefPomoSliderLayout");
  DisplayUtils::showOnly(*_portraits, _costume);
  std::vector<rt::Point> places;
  for (int i = 0; i < _colors->childCount(); ++i)
    places.push_back({_colors->childAt(i)->x(), _colors->childAt(i)->y()});
  _colors->removeChildren(0, -1, true);
  for (size_t i = 0; i < _table.size() && i < places.size(); ++i) {
    const auto sweet = rt::make<rt::Image>(_assetManager.getTexture(_table[i]));
    DisplayUtils::movePivotToCenter(*sweet);
    DisplayUtils::resizeToFitBox(SWEET, *sweet);
    sweet->setName(_table[i]);
    sweet->setPosition(places[i].x, places[i].y);
    _colors->addChild(sweet);
  }
  resetBadge();
}

void GenericCollectionSlider::resetBadge() {
  const auto grey = rt::make<rt::ColorFilter>();
  grey->setSaturation(-1);
  for (int i = 0; i < _colors->childCount(); ++i) _colors->childAt(i)->setFilter(grey);
}

void GenericCollectionSlider::updateBadge(const std::string& color) {
  if (color == "reset") resetBadge();
  if (rt::DisplayObject* sweet = _colors->child(color)) sweet->setFilter(nullptr);
  showBadge();
}

}  // namespace match
