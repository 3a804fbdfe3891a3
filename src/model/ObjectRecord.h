#pragma once

#include "config/MatchColors.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Value.h"

namespace match {

// What a board object is made from: a level's cell, a row of a spawn table, or what a rule asks for.
struct ObjectRecord {
  GameObjectType type = GameObjectType::NONE;
  int xGrid = 0;
  int yGrid = 0;
  MatchColor color = MatchColor::NONE;
  GameObjectType modifierType = GameObjectType::NONE;
  uint8_t specifiers = 0;
  // Released by a display case: takes no colour from the level's cell.
  bool fromDisplayCase = false;
  // Absent when the record has none; the kind then keeps its own default.
  rt::Value data;
  rt::Value modifierData;
  // The record as stored, for what only one kind reads; absent for plain pieces.
  rt::Value stored;

  static ObjectRecord read(const rt::Value& record);
};

}  // namespace match
