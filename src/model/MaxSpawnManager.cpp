/*
 * Keeps a running count of the objects of each capped type against a limit read from the level.
 * Setting up stores the limits first and then counts the level's own pieces; after that, callers
 * add and subtract as objects come and go, and the spawn check compares the two numbers. Lookups
 * fold the type, so both forms of a pair reach one entry.
 */
#include "model/MaxSpawnManager.h"

#include "model/GameObject.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using Type = GameObjectType;

// Caterpillars turn into butterflies and eggs into snakes: each pair has one count.
Type folded(Type type) {
  if (type == Type::CATERPILLAR) return Type::CANDY_BUTTERFLY;
  return type == Type::SNAKE_EGG ? Type::SNAKE : type;
}

size_t slot(Type type) {
  return static_cast<size_t>(folded(type));
}

}  // namespace

void MaxSpawnManager::init(const LevelDef* level) {
  _caps.fill({});
  _any = false;
  if (!level) return;
  auto limit = [this](Type type, int max) {
    _caps[static_cast<size_t>(type)] = {0, max};
    _any = true;
  };
  for (const auto& [type, max] : level->max_spawn_number.members())
    limit(gameObjectType(type), max.integer());
  // These come second, so a mechanic's limit replaces one already set for the same type.
  for (const rt::Value& mechanic : level->data.items()) {
    const int max = mechanic["spawn_max"].integer();
    // Zero here sets no cap, while a zero in max_spawn_number is a real cap.
    if (max == 0) continue;
    if (mechanic["type"].text() == "snake") limit(Type::SNAKE, max);
    if (mechanic["type"].text() == "caterpillar") limit(Type::CANDY_BUTTERFLY, max);
  }
  if (!_any) return;
  // Has to follow the limits, because adding to a type without a cap does nothing.
  for (const auto& [cell, piece] : level->objects().members()) {
    addMaxSpawnNumber(gameObjectType(piece["type"].text()));
    addMaxSpawnNumber(gameObjectType(piece["modifierType"].text()));
  }
}

bool MaxSpawnManager::canSpawn(Type type) const {
  const Cap& cap = _caps[slot(type)];
  // With a cap of 3, a count of 2 allows one more and a count of 3 refuses.
  return cap.max == NO_CAP || cap.count < cap.max;
}

void MaxSpawnManager::addMaxSpawnNumber(Type type) {
  Cap& cap = _caps[slot(type)];
  if (cap.max != NO_CAP) ++cap.count;
}

void MaxSpawnManager::minusMaxSpawnNumber(Type type) {
  Cap& cap = _caps[slot(type)];
  if (cap.max != NO_CAP && --cap.count < 0) {
    rt::logDebug("more of ", toText(folded(type)), " gone than there were, by the spawn caps");
  }
}

void MaxSpawnManager::tryMinusMaxSpawnNumber(const GameObject& object) {
  // Snakes go piece by piece and report whole ones themselves.
  if (!_any || object.type() == Type::SNAKE || object.explodeCount < object.explodeNum) return;
  minusMaxSpawnNumber(object.type());
}

int MaxSpawnManager::getSpawnNumber(Type type) const {
  return _caps[slot(type)].count;
}

int MaxSpawnManager::getMaxSpawnNumber(Type type) const {
  const Cap& cap = _caps[slot(type)];
  // Zero stands both for no cap and for a cap of zero; canSpawn tells them apart.
  return cap.max == NO_CAP ? 0 : cap.max;
}

}  // namespace match
