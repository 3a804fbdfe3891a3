/*
 * Times the arrival of collectibles by moves. The board's events feed two lists of counters, with
 * an entry for each collectible collected or eaten, that grow by one with each counted move.
 * willSpawnCollectibleOnColumn weighs them against the level's settings and may use one up, and
 * getNextCollectibleId draws a goal that still lacks pieces. The flag it sets holds further
 * regular spawns back until the move is over.
 */
#include "model/CollectibleManager.h"

#include <algorithm>

#include "model/Board.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// Takes the first count that has come so far off the list.
bool takeDue(std::vector<int>& counters, int moves) {
  // With moves at 5, counters of 2, 6 and 7 lose the 6 and keep the others.
  auto due =
      std::find_if(counters.begin(), counters.end(), [moves](int counted) { return counted >= moves; });
  if (due == counters.end()) return false;
  counters.erase(due);
  return true;
}

bool isDue(const std::vector<int>& counters, int moves) {
  return std::any_of(counters.begin(), counters.end(), [moves](int counted) { return counted >= moves; });
}

}  // namespace

CollectibleManager::CollectibleManager(Board& board) : _board(board) {
  board.events.on<&CollectibleManager::onMoveIncrement>(BoardEventType::MOVE_INCREMENT, *this);
  board.events.on<&CollectibleManager::onMovePostComplete>(BoardEventType::MOVE_POST_COMPLETE, *this);
  board.events.on<&CollectibleManager::onCollected>(BoardEventType::COLLECTIBLE_COLLECTED, *this);
  board.events.on<&CollectibleManager::onEaten>(BoardEventType::COLLECTIBLE_EATEN, *this);
}

// Counts on reset having run before, as fillBoard sees to: without a drop_down entry it returns
// and leaves the fields as they are.
void CollectibleManager::init() {
  const LevelDef& level = *_board.level();
  const rt::Value::List& entries = level.data.items();
  auto entry = std::find_if(entries.begin(), entries.end(),
                            [](const rt::Value& data) { return data["type"].text() == "drop_down"; });
  if (entry == entries.end()) return;
  _isCollectibleLevel = true;
  _interval = (*entry)["collectible_spawn_interval"].integer();
  _afterCollect = (*entry)["spawn_after_collect"].integer() != 0;
  // New ones come down the columns in which the level shows some.
  _spotColumns.assign(static_cast<size_t>(level.width), false);
  for (const auto& [key, cell] : level.objects().members()) {
    // atoi stops at the first character that isn't part of a number, so only the key's leading
    // number counts.
    const auto column = static_cast<size_t>(std::atoi(key.c_str()));
    if (cell["type"].text() == "drop_down_collectible" && column < _spotColumns.size())
      _spotColumns[column] = true;
  }
}

void CollectibleManager::reset() {
  _isCollectibleLevel = _afterCollect = _spawnedThisMove = false;
  _interval = 0;
  _collected.clear();
  _eaten.clear();
  _spotColumns.clear();
}

// Only the progress is copied; the interval and the columns come from this manager's own init.
void CollectibleManager::continueFrom(const IObjectiveManager& other) {
  const auto& there = static_cast<const CollectibleManager&>(other);
  _spawnedThisMove = there._spawnedThisMove;
  _collected = there._collected;
  _eaten = there._eaten;
}

std::vector<const LevelRequirementDef*> CollectibleManager::lackingGoals() const {
  std::vector<const LevelRequirementDef*> lacking;
  for (const rt::Ref<LevelRequirementDef>& goal : _board.goals) {
    if (goal->type != LevelRequirementDef::Type::COLLECT) continue;
    auto onBoard = std::count_if(
        _board.objects().begin(), _board.objects().end(), [&](const rt::Ref<GameObject>& piece) {
          return piece && piece->type() == GameObjectType::DROP_DOWN_COLLECTIBLE && piece->isWantedBy(*goal);
        });
    // A value of 10 with 6 collected and 3 on the board is lacking, since 9 is below 10; a fourth
    // on the board ends that.
    if (goal->current + onBoard < goal->value) lacking.push_back(goal.get());
  }
  return lacking;
}

std::string CollectibleManager::getNextCollectibleId() {
  const std::vector<const LevelRequirementDef*> lacking = lackingGoals();
  if (lacking.empty()) return "";
  _spawnedThisMove = true;
  return lacking[_board.random().select(lacking.size())]->id;
}

// More than a question: a true answer can use up a counter, so ask only when a spawn will follow.
bool CollectibleManager::willSpawnCollectibleOnColumn(int column) {
  const auto place = static_cast<size_t>(column);
  if (place >= _spotColumns.size() || !_spotColumns[place]) return false;
  // With _afterCollect, some collection must be at least _interval moves old; otherwise an
  // interval of 3 allows moves 3, 6 and 9.
  const bool isTurn =
      _afterCollect ? isDue(_collected, _interval) : _interval != 0 && _board.rules().move() % _interval == 0;
  const bool mayCome = isTurn && !_spawnedThisMove;
  // An eaten collectible can be replaced even if another has already spawned in this move.
  if (!mayCome && !isDue(_eaten, MOVES_SINCE_EATEN)) return false;
  if (lackingGoals().empty()) return false;
  if (mayCome) {
    takeDue(_collected, _interval);
    return true;
  }
  return takeDue(_eaten, MOVES_SINCE_EATEN);
}

void CollectibleManager::onMoveIncrement() {
  for (std::vector<int>* counters : {&_collected, &_eaten}) {
    for (int& moves : *counters) ++moves;
  }
}

void CollectibleManager::onMovePostComplete() {
  _spawnedThisMove = false;
}

void CollectibleManager::onCollected() {
  _collected.push_back(0);
}

void CollectibleManager::onEaten() {
  _eaten.push_back(0);
}

}  // namespace match
