#pragma once

#include <cstdint>
#include <string_view>

namespace match {

// The ids of everything that can stand on a board. The rules work with these; text is for files, configs and
// tracking. What each kind is and can is written in GameObjectTypes.def.
enum class GameObjectType : uint8_t {
  NONE,
#define KIND(constant, ...) constant,
#include "model/types/GameObjectTypes.def"
  COUNT
};

// The board's layers, lowest first. A cell holds at most one object on each.
enum class Layer : uint8_t {
  FLOOR,   // belts and popsicles
  UNDER,   // what lies under the pieces, such as butter
  PIECES,  // pieces and blockers
  OVER,    // walls and display cases
  MASK,    // holds no objects: the view draws the board's mask here
  ENDS,    // spawners, collectors, portals
  GLASS,
  MARKS,  // marks on cells that the rules ask
  TILES,  // tiles that a button sets off
};
constexpr int NUM_OF_LAYER = 9;

// What the operators may do with an object.
enum Can : uint8_t {
  INTERACTABLE = 1,   // be swapped
  MOVABLE = 2,        // fall
  TRANSPORTABLE = 4,  // be carried by belts and spinners even when it doesn't fall
  MATCHABLE = 8,      // join matches of its colour
  CHARGEABLE = 16,    // take a break's hit as a charge
  BREAKABLE = 32,     // take a break's hit
  HOLE = 64,          // let pieces fall through
};

// The fixed classes that rules sort kinds into.
enum Group : uint16_t {
  FAMILY = 1,       // the plain piece and every special built on it
  COLORED = 2,      // gets a colour when it is made
  MATCH_PIECE = 4,  // what a colour's morph turns
  OBSTACLE = 8,
  BONUS = 16,
  SPECIAL = 32,      // ordinary breaks don't reach it, boosters do
  ONLY_EFFECT = 64,  // as SPECIAL, but no target for tap boosters
  TAPPABLE = 128,    // row and column boosters start here without hitting it
  NEAR_MATCH = 256,  // a match beside it counts for the score; what breaks it is its class's own
  FIELD = 512,       // covers several cells
  WALL = 1024,       // closes sides of its cell
  MODIFIER = 2048,
  LAYERED = 4096,  // its data say how many hits it takes
  FINITE = 8192,   // a goal on it asks for no more than the board holds at its start
};

struct GameObjectTraits {
  std::string_view text;
  Layer layer;
  uint8_t can;
  uint16_t groups;
};

extern const GameObjectTraits GAME_OBJECT_TRAITS[static_cast<int>(GameObjectType::COUNT)];

inline const GameObjectTraits& traits(GameObjectType type) {
  return GAME_OBJECT_TRAITS[static_cast<int>(type)];
}
inline bool isAmong(GameObjectType type, Group group) {
  return traits(type).groups & group;
}
// Fills a cell that isn't part of the board.
inline bool isOffBoard(GameObjectType type) {
  return type == GameObjectType::EMPTY || type == GameObjectType::INVISIBLE_BRICK;
}
inline Layer getLayerIdFromType(GameObjectType type) {
  return traits(type).layer;
}
inline bool isFieldObject(GameObjectType type) {
  return isAmong(type, FIELD);
}
// In cells; 1 for all but the field objects.
inline int getFieldObjectWidth(GameObjectType type) {
  return isFieldObject(type) ? 2 : 1;
}
inline int getFieldObjectHeight(GameObjectType type) {
  return isFieldObject(type) && type != GameObjectType::GATE ? 2 : 1;
}

// Both ways between ids and their text. No text is NONE, a text without a row UNKNOWN.
inline std::string_view toText(GameObjectType type) {
  return traits(type).text;
}
GameObjectType gameObjectType(std::string_view text);

// Marks that a level can put on a single piece.
enum Specifier : uint8_t { NO_SHUFFLE_SPECIFIER = 1, NO_REPLACE_SPECIFIER = 2 };

}  // namespace match
