#include "features/level/panel/RecipeObjective.h"

#include <algorithm>

#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "features/level/panel/PanelText.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"
#include "view/ViewServices.h"
#include "view/sprites/GoalPicture.h"

namespace match {
namespace {

constexpr double LANDED_SCALE = 1.2, LANDING_TIME = 0.1;

}  // namespace

const rt::Class& RecipeObjective::type() {
  static const rt::Class& type =
      rt::Class::define<RecipeObjective>("match.RecipeObjective", BaseUiElement::type());
  return type;
}
RT_CLASS(RecipeObjective)
USES_LAYOUT(RecipeObjective, "ObjectivesDisplayLayout", "RecipeObjective", "recipe_element_image_instance",
            "generic_check_green", "recipe_element_count")

RecipeObjective::RecipeObjective(rt::Ref<LevelRequirementDef> goal)
    : _goal(std::move(goal)), _target(_goal->getTargetTextureName()) {
  setTouchable(false);
  useLayout("ObjectivesDisplayLayout", "RecipeObjective");
  _item = GoalPicture::create(_assetManager, *_goal);
  LayoutUtils::initAssetWith("recipe_element_image_instance", _layout.get(), *this, _item);
  // At its own size, or smaller where it wouldn't fit.
  _itemScale = std::min({1.0, _item->scaleX(), _item->scaleY()});
  _item->setScale(_itemScale);
  _check = LayoutUtils::initAsset("generic_check_green", _layout.get(), *this);
  _countText =
      PanelText{"recipe_element_count", Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth, 28, true}
          .addTo(*this, _layout.get());
  _countText->setHAlign("right");
  _countText->setVAlign("bottom");
  _countText->setAutoScale(true);
  setValue(remaining());
}

int RecipeObjective::remaining() const {
  return std::max(_goal->value - _goal->current, 0);
}

void RecipeObjective::setValue(int value) {
  _value = std::max(value, 0);
  if (_value > 0) _countText->setText(std::to_string(_value));
  _countText->setVisible(_value > 0);
  if (_check) _check->setVisible(_value == 0);
}

void RecipeObjective::animate() {
  // The panel was laid out anew while the piece was on its way.
  if (isDisposed()) return;
  Sounds::playSound(Sounds::SOUND_PIECE_LANDING, 0, true, true);
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(*_item, LANDING_TIME).to("scale", LANDED_SCALE * _itemScale).ease(rt::Ease::backOut);
  tweens.tween(*_item, LANDING_TIME).delay(2 * LANDING_TIME).to("scale", _itemScale).ease(rt::Ease::backOut);
  tweens.after(LANDING_TIME, *this, [this] { countDown(); });
}

// Never below what the goal still needs: this tile may be younger than a piece on its way.
void RecipeObjective::countDown() {
  if (_value - 1 < remaining()) return;
  setValue(_value - 1);
  if (_value > 0 || !_check) return;
  const double scale = _check->scale();
  _check->setScale(0);
  UiKit::tweens().tween(*_check, 0.3).to("scale", scale).ease(rt::Ease::backOut);
  Sounds::playSound(Sounds::SOUND_MAP_STAR1);
  // They leave the tick in sight.
  AnimationToolkit& toolkit = *Singleton::instance().viewServices()->toolkit;
  if (const auto stars = toolkit.addStars(*this, _item->bounds(this).centre(), 0.8)) setChildIndex(*stars, 0);
}

void RecipeObjective::forceComplete() {
  setValue(0);
}

}  // namespace match
