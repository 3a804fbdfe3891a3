/*
 * Shows a reward as a tile that is scaled to a wanted width. The constructor only keeps the
 * values, and onCreated() builds the layout and fills it as a plain booster. The setters then
 * switch to a costume, a part or a random booster, so they must come after creation, when the
 * layout's elements exist.
 */
#include "features/boosters/BoosterLayout.h"

#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& BoosterLayout::type() {
  using Me = BoosterLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("match.BoosterLayout", BaseUiElement::type())
          .fields<&Me::_genericBooster, &Me::_costume, &Me::_part, &Me::_randomBooster, &Me::_description>();
  return type;
}
RT_CLASS(BoosterLayout)
USES_LAYOUT(BoosterLayout, "BoosterLayout", "booster", "text")

BoosterLayout::BoosterLayout(double boosterWidth, std::string booster, std::string text)
    : _width(boosterWidth), _texture(std::move(booster)), _amount(std::move(text)) {}

void BoosterLayout::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("BoosterLayout");
  if (!_texture.empty())
    _genericBooster->child<rt::Image>("booster")->setTexture(_assetManager.getTexture(_texture));
  _genericBooster->child<rt::TextField>("text")->setText(_amount);
  for (const auto& other : {_costume, _part, _randomBooster}) other->setVisible(false);
  _description->setText(TextManager().getText("free_booster"));
  // A layout 170 wide that is wanted at 85 gets the scale 0.5, and its height shrinks along with
  // it.
  _layoutSprite->setScale(_width / _layoutSprite->width());
}

void BoosterLayout::showInstead(rt::Container& other, double growth) {
  _genericBooster->setVisible(false);
  // Compares addresses, so other must be one of these three; anything else would leave them all
  // hidden.
  for (const auto& each : {_costume, _part, _randomBooster}) each->setVisible(each.get() == &other);
  // Multiplies the scale that is already there. A second setCostume() would grow the picture to
  // 1.25 * 1.25 = 1.5625 times its size, so switch a tile only once.
  other.setScale(other.scale() * growth);
}

void BoosterLayout::setCostume(bool withDesc) {
  showInstead(*_costume, 1.25);
  setCustomDescription(TextManager().getText("costume_fullpage_title"));
  _description->setVisible(withDesc);
}

void BoosterLayout::setPart(bool withDesc) {
  showInstead(*_part, 1.35);
  setCustomDescription(TextManager().getText("random_costume_piece"));
  _description->setVisible(withDesc);
}

void BoosterLayout::setRandomBooster() {
  showInstead(*_randomBooster, 2);
  // This picture has a text field of its own, so the amount is written again. The description
  // keeps the text from onCreated().
  _randomBooster->child<rt::TextField>("text")->setText(_amount);
}

void BoosterLayout::setCustomDescription(std::string text) {
  _description->setText(std::move(text));
}

}  // namespace match
