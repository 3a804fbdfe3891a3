// A board that goes on from where another one stands, to see what will come of it.

#include "logic/BoardMerger.h"
#include "model/Board.h"
#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"

namespace match {
namespace {

rt::Ref<LevelRequirementDef> copyGoal(const rt::Ref<LevelRequirementDef>& goal) {
  if (!goal) return nullptr;
  auto copy = rt::make<LevelRequirementDef>();
  copy->fromJSONObject(goal->toJSONObject());
  copy->current = goal->current;
  copy->start_value = goal->start_value;
  copy->current_value = goal->current_value;
  return copy;
}

}  // namespace

GameObject* Board::copyOf(const Board& other, const GameObject& piece) const {
  const auto key = static_cast<size_t>(piece.key());
  for (size_t i = 0; i < _layers.size(); ++i)
    if (key < other._layers[i].size() && other._layers[i][key] == &piece) return _layers[i][key].get();
  return nullptr;
}

void Board::continueFrom(const Board& other) {
  reset();
  _level = other._level;
  _width = other._width;
  _height = other._height;
  _levelColors = other._levelColors;
  _levelGlass = other._levelGlass;
  _turnStep = other._turnStep;
  _swaps = other._swaps;
  for (size_t i = 0; i < _layers.size(); ++i)
    for (const rt::Ref<GameObject>& object : other._layers[i])
      _layers[i].push_back(object ? GameObjectFactory::createCopy(*object, *this) : nullptr);
  for (const Objects& layer : _layers)
    for (const rt::Ref<GameObject>& object : layer)
      if (object) object->linkCopy();

  const auto copyList = [&](const Objects& from, Objects& to) {
    to.clear();
    for (const rt::Ref<GameObject>& object : from)
      if (GameObject* copy = object ? copyOf(other, *object) : nullptr) to.emplace_back(copy);
  };
  copyList(other._marked, _marked);
  copyList(other.explodeQueue, explodeQueue);
  copyList(other.spawners, spawners);
  copyList(other.collectors, collectors);
  portals = other.portals;
  forcedSpawnQueue = other.forcedSpawnQueue;
  goals.clear();
  for (const rt::Ref<LevelRequirementDef>& goal : other.goals) goals.push_back(copyGoal(goal));
  limit = copyGoal(other.limit);

  _thisMove = other._thisMove;
  _matchTier = other._matchTier;
  _waves = other._waves;
  _glazeBurstCascades = other._glazeBurstCascades;
  _currentThreshold = other._currentThreshold;
  randomColor = other.randomColor;
  _containColorFilledObjects = other._containColorFilledObjects;
  _merger->continueFrom(*other._merger);
  _rules->continueFrom(*other._rules);
}

}  // namespace match
