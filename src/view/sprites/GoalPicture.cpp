/*
 * Chooses the picture for a level goal: a coloured piece as it looks on the board where one can be
 * made, otherwise the goal's own target texture.
 */
#include "view/sprites/GoalPicture.h"

#include "model/level/TextureName.h"
#include "runtime/stage/Image.h"
#include "view/sprites/SodaSprite.h"

namespace match {

rt::Ref<rt::DisplayObject> GoalPicture::getTargetSprite(AssetManager& assets,
                                                        const LevelRequirementDef& goal) {
  const GameObjectType kind = goal.object_type;
  if (goal.type == LevelRequirementDef::Type::COLLECT || !isAmong(kind, COLORED)) return nullptr;
  // This comes before the colour check, so a soda goal without a certain colour still gets a
  // bottle, only untinted.
  if (kind == GameObjectType::SODA) return SodaSprite::createSprite(assets, goal.color).whole;
  if (!isExistCertainColor(goal.color)) return nullptr;
  const rt::Ref<rt::Texture> picture = assets.getTexture(TextureName{kind, goal.color}.get());
  return picture ? rt::make<rt::Image>(picture) : nullptr;
}

rt::Ref<rt::DisplayObject> GoalPicture::create(AssetManager& assets, const LevelRequirementDef& goal) {
  if (rt::Ref<rt::DisplayObject> sprite = getTargetSprite(assets, goal)) return sprite;
  return rt::make<rt::Image>(assets.getTexture(goal.getTargetTextureName()));
}

}  // namespace match
