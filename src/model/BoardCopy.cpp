// A board that goes on from where another one stands, to see what will come of it.

#include "logic/BoardMerger.h"
#include "model/Board.h"
#include "model/GameObjectFactory.h"
#include "model/IObjectiveManager.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// The JSON round trip carries the goal's definition, and the three running values are then set by
// hand so that the copy stands at the same progress. A null goal stays null.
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

// Finds the counterpart by place, not by likeness: the layer where the other board holds this very
// piece at its key, then the same layer and key here. A piece that no longer stands at its key
// there gives null.
GameObject* Board::copyOf(const Board& other, const GameObject& piece) const {
  const auto key = static_cast<size_t>(piece.key());
  for (size_t i = 0; i < _layers.size(); ++i)
    if (key < other._layers[i].size() && other._layers[i][key] == &piece) return _layers[i][key].get();
  return nullptr;
}

// The order matters: the layers are filled first, because the selections, the lists and the
// listeners are all translated through copyOf, which reads them.
void Board::continueFrom(const Board& other) {
  reset();
  _level = other._level;
  _width = other._width;
  _height = other._height;
  _levelColors = other._levelColors;
  _levelGlass = other._levelGlass;
  _turnStep = other._turnStep;
  _swaps = other._swaps;
  // Empty cells are pushed as null too, otherwise the keys of the two boards would drift apart.
  for (size_t i = 0; i < _layers.size(); ++i)
    for (const rt::Ref<GameObject>& object : other._layers[i])
      _layers[i].push_back(object ? GameObjectFactory::createCopy(*object, *this) : nullptr);
  // A second pass, so that each piece finds all the others already in place when it links itself.
  for (const Objects& layer : _layers)
    for (const rt::Ref<GameObject>& object : layer)
      if (object) object->linkCopy();

  // Pieces that have left the other board have no copy and are dropped, so the new list can be
  // shorter.
  const auto copyList = [&](const Objects& from, Objects& to) {
    to.clear();
    for (const rt::Ref<GameObject>& object : from)
      if (GameObject* copy = object ? copyOf(other, *object) : nullptr) to.emplace_back(copy);
  };
  const auto selected = [&](const rt::Ref<GameObject>& object) {
    return rt::Ref<GameObject>(object ? copyOf(other, *object) : nullptr);
  };
  selectedObject1 = selected(other.selectedObject1);
  selectedObject2 = selected(other.selectedObject2);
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
  // The managers must exist before they are paired, and they are paired by index, so both boards
  // need the same ones in the same order.
  initManagers();
  for (size_t i = 0; i < _objectiveManagers.size(); ++i)
    _objectiveManagers[i].second->continueFrom(*other._objectiveManagers[i].second);
  events.continueFrom(other.events, [&](rt::Object& listener) { return doubleOf(other, listener); });
}

// Null means that nobody here stands for the listener, and BoardEvents::continueFrom then leaves
// it out.
rt::Object* Board::doubleOf(const Board& other, rt::Object& listener) {
  if (&listener == &other) return this;
  if (&listener == other._rules.get()) return _rules.get();
  if (const auto* piece = dynamic_cast<GameObject*>(&listener)) return copyOf(other, *piece);
  if (const auto* worn = dynamic_cast<GameObjectModifier*>(&listener)) {
    // A modifier has no key to look up, so the way goes through the piece that wears it.
    const GameObject* copy = worn->object() ? copyOf(other, *worn->object()) : nullptr;
    return copy ? copy->modifier() : nullptr;
  }
  for (size_t i = 0; i < _objectiveManagers.size(); ++i)
    if (other._objectiveManagers[i].second.get() == &listener) return _objectiveManagers[i].second.get();
  return nullptr;
}

}  // namespace match
