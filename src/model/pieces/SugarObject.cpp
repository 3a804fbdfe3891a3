/*
 * Gives a blocker its two sounds when it is built, looked up by its type in a small table.
 */
#include "model/pieces/SugarObject.h"

namespace match {
namespace {

constexpr struct {
  GameObjectType type;
  std::string_view explodeSound, reduceSound = {};
} SOUNDS[] = {
    {GameObjectType::SUGAR, "sound_explode_sugar", "sound_reduce_sugar"},
    {GameObjectType::CHOCOLATE, "sound_explode_sugar", "sound_reduce_sugar"},
    {GameObjectType::CHOCOLATE_CHIP, "sound_break_flan", "sound_reduce_flan"},
    {GameObjectType::MARSHMALLOW, "sound_explode_marshmallow"},
    {GameObjectType::SUGAR_COOKIE, "sound_explode_candle"},
    {GameObjectType::MILK, "sound_explode_milk"},
};

}  // namespace

SugarObject::SugarObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
  for (const auto& sounds : SOUNDS) {
    // A type without a row keeps what the base class set; MILK, whose row names no reduceSound,
    // gets an empty one.
    if (sounds.type != type) continue;
    explodeSound = sounds.explodeSound;
    reduceSound = sounds.reduceSound;
  }
}

BOARD_PIECE(SugarObject)

}  // namespace match
