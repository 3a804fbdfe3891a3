/*
 * Refills the board: each spawner looks for paths that a new piece could fall along, chooses a
 * piece for each, adds it just above itself and sends it down. What comes out is decided by forced
 * queues, by the collectibles or by a weighted table that changes with goal progress. BoardMerger
 * does the path searches and needs its look() before them, which spawn calls once for all
 * spawners. Spawner lists and tables are kept between calls and rebuilt when their source changes.
 */
#include "logic/BoardSpawner.h"

#include <algorithm>

#include "model/CollectibleManager.h"
#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// The '=' tells a present value from a missing one: an empty text gives "=", none gives "", and
// the text "{}" gives "={}" and so differs from a record.
std::string textOf(const rt::Value& value) {
  // Records all look alike here, whatever they hold, and 1 is "1".
  return value.isNone() ? "" : value.isObject() ? "{}" : '=' + rt::toText(value);
}

// Entries that read the same stand for one thing at different stages of a level.
std::string identityOf(const rt::Value& entry) {
  // The '|' after each field keeps missing ones in their place: type a with color c reads
  // "=a||=c|||", so a value cannot pass for that of another field.
  std::string text;
  for (const char* key : {"type", "data", "color", "modifierType", "spawn"}) text += textOf(entry[key]) + '|';
  // textOf shows any record as "{}", so what a peso holds has to be spelled out here, or all pesos
  // with a record would count as one entry.
  if (entry["type"].text() == "peso" && entry["data"]["spawn"]) {
    for (const char* key : {"type", "color", "data"}) text += textOf(entry["data"]["spawn"][key]) + '|';
  }
  return text;
}

ObjectRecord plainPiece() {
  ObjectRecord record;
  record.type = GameObjectType::MATCH_OBJECT;
  record.color = MatchColor::ANY;
  return record;
}

// How far the goals have come, in whole percent.
double goalProgress(const Board& board) {
  double value = 0, current = 0;
  for (const rt::Ref<LevelRequirementDef>& goal : board.goals) {
    value += goal->value;
    current += goal->current;
  }
  // Goals are summed before dividing, so a large goal weighs more than a small one. Goals of 20
  // and 30 with 5 and 10 reached give 100 - 35 / 50 * 100 = 30. Without this test a level with no
  // goals would divide by zero.
  return value == 0 ? 0 : rt::toInt(100 - (value - current) / value * 100);
}

}  // namespace

void BoardSpawner::Table::read(const rt::Value& stored) {
  _stored = stored;
  // Candidates point into _entries, so both must be cleared together. The tier of -1 lies below
  // any that choose can find, which makes the next roll build the candidates anew.
  _candidates.clear();
  _entries.clear();
  _tier = -1;
  for (const rt::Value& item : stored.items()) {
    Entry entry;
    // The other fields only tell entries apart.
    rt::Value piece = rt::Value::object({{"type", item["type"]}, {"color", item["color"]}});
    if (item.has("data")) piece.set("data", item["data"]);
    entry.record = ObjectRecord::read(piece);
    entry.sameAs = identityOf(item);
    entry.percent = item["percent"].number();
    entry.goal = item["goal"].number();
    _entries.push_back(std::move(entry));
  }
}

// Finds the highest stage reached and keeps one entry for each identity, the one with the highest
// goal up to that stage. With goals 0, 30 and 60 and a progress of 45 the tier is 30: the entry at
// 60 is left out, and one at 30 replaces its twin at 0. Between twins with equal goals the first
// stays.
void BoardSpawner::Table::choose(double progress) {
  double tier = 0;
  for (const Entry& entry : _entries) {
    if (entry.goal <= progress) tier = std::max(tier, entry.goal);
  }
  if (tier == _tier) return;
  _tier = tier;
  _candidates.clear();
  for (const Entry& entry : _entries) {
    if (entry.goal > tier) continue;
    auto same = std::find_if(_candidates.begin(), _candidates.end(),
                             [&](const Entry* other) { return other->sameAs == entry.sameAs; });
    if (same == _candidates.end()) {
      _candidates.push_back(&entry);
    } else if (entry.goal > (*same)->goal) {
      *same = &entry;
    }
  }
}

ObjectRecord BoardSpawner::Table::roll(Board& board) {
  if (!_entries.empty()) choose(goalProgress(board));
  // Percentages are fractions of 1, and the plain piece gets what they leave: entries of 0.2 and
  // 0.3 leave 0.5. If they add up to more than 1, its weight is held at 0. An empty table leaves
  // it as the only choice.
  double plain = 1;
  _weights.clear();
  for (const Entry* entry : _candidates) {
    _weights.push_back(entry->percent);
    plain -= entry->percent;
  }
  // The plain piece is the last candidate.
  _weights.push_back(std::max(plain, 0.0));
  while (true) {
    const size_t drawn = board.random().roulette(_weights.data(), _weights.size());
    if (drawn >= _candidates.size()) return plainPiece();
    if (board.rules().maxSpawnManager().canSpawn(_candidates[drawn]->record.type))
      return _candidates[drawn]->record;
    // A type that may not spawn now is struck out for this roll only, and the draw is repeated
    // among the rest.
    _weights[drawn] = 0;
  }
}

BoardSpawner::BoardSpawner(Board& board, BoardMerger& merger)
    : _board(board),
      _merger(merger),
      _collectibles(dynamic_cast<CollectibleManager*>(board.objectiveManager("drop_down"))) {}

// Without spawners of its own a board is filled from above each column. Kept until the board's list changes.
void BoardSpawner::findSpawners() {
  const bool known =
      _known == _board.spawners && _knownWidth == _board.width() && _knownHeight == _board.height();
  // The comparison alone cannot tell whether the list was ever built, since an empty _known equals
  // a board without spawners.
  if (known && !_spawners.empty()) return;
  _known = _board.spawners;
  _knownWidth = _board.width();
  _knownHeight = _board.height();
  _spawners.clear();
  if (_board.spawners.empty()) {
    for (int x = 0; x < _board.width(); ++x) {
      Spawner& spawner = _spawners.emplace_back();
      spawner.x = x;
      // One row above the top, as if a spawner stood there. spawnFrom then starts the pieces
      // another row higher.
      spawner.y = _board.height();
    }
    return;
  }
  for (const rt::Ref<GameObject>& object : _board.spawners) {
    Spawner& spawner = _spawners.emplace_back();
    spawner.x = object->xGrid();
    spawner.y = object->yGrid();
    spawner.object = object;
    const rt::Value& data = object->data();
    spawner.takesCollectibles = data.text() != NO_DROP_DOWN;
    const std::string& name = data["name"].text();
    // Unnamed spawners get no table of their own and bring normal pieces from the level's table,
    // or collectibles.
    spawner.isNamed = !name.empty() && name != "empty";
    if (!spawner.isNamed) continue;
    spawner.table.read(data["spawn_table"]);
    for (const char* rows : {"colors", "color_table"}) {
      if (data.has(rows)) spawner.colors.importColorTable(data[rows], true);
    }
    if (data.has("color_table_conditions"))
      spawner.colors.importConditions(data["color_table_conditions"], true);
  }
}

bool BoardSpawner::isWon() const {
  return _board.rules().gameState() == GameState::GAME_COMPLETE;
}

bool BoardSpawner::spawn(int pass) {
  findSpawners();
  if (!_table.isFrom(_board.level()->spawn_table)) _table.read(_board.level()->spawn_table);
  _merger.look();
  const auto style = pass == 1 ? BoardMerger::Style::STRAIGHT : BoardMerger::Style::CONSIDER_DIAGONAL;
  bool spawned = false;
  // Uses |= so that each spawner has its turn even after an earlier one has spawned.
  for (Spawner& spawner : _spawners) spawned |= spawnFrom(spawner, style);
  return spawned;
}

bool BoardSpawner::spawnFrom(Spawner& spawner, BoardMerger::Style style) {
  const int x = spawner.x, y = spawner.y + 1;
  // Nothing slides out of a spawner.
  if (_merger.isBlockedBelow(x, std::min(y, _board.height()))) return false;
  auto findPath = [&] {
    BoardMerger::Footprint footprint;
    if (style != BoardMerger::Style::STRAIGHT) footprint = _merger.emptyFootprint();
    return _merger.getDropPath(x, y, style, 0, footprint);
  };
  // Another piece may wait there, on its way past an inner spawner.
  const rt::Ref<GameObject> waiting = _board.getObject(x, y);
  int count = 0;
  for (DropPath path = findPath(); !path.isEmpty(); ++count) {
    // The next path is searched before this piece is on the board, so its landing cell is blocked
    // meanwhile. This tells choose whether the piece is the last one. The path found stays usable,
    // because the piece then really occupies that cell.
    _merger.block(_board.getKey(path.last().x, path.last().y));
    const DropPath next = findPath();
    rt::Ref<GameObject> piece = choose(spawner, x, y, next.isEmpty());
    _merger.block(-1);
    _board.addObject(piece);
    // The count is the piece's place in line from this spawner: 0 for the first, 1 for the second.
    _merger.moveObject(*piece, path, count);
    path = next;
  }
  // New pieces are added at the very cell where the other one waits, so it has to be put back
  // there afterwards.
  if (count > 0 && waiting) _board.setObject(x, y, Layer::PIECES, waiting);
  return count > 0;
}

// Pieces land on the lowest free cell first, so the last one lies highest: only it can be a collectible.
rt::Ref<GameObject> BoardSpawner::choose(Spawner& spawner, int x, int y, bool isLast) {
  // A named spawner follows its own queue and table and is never asked for a collectible.
  if (spawner.isNamed) return spawnObjectFromSpawner(spawner, x, y);
  const bool brings = isLast && spawner.takesCollectibles && _collectibles &&
                      _collectibles->isCollectibleLevel() && _collectibles->willSpawnCollectibleOnColumn(x);
  if (brings) return GameObjectFactory::createModel(GameObjectType::DROP_DOWN_COLLECTIBLE, x, y, _board);
  return spawnNormalObject(x, y);
}

rt::Ref<GameObject> BoardSpawner::spawnNormalObject(int x, int y) {
  // After a win only plain pieces come, and the forced queue is left untouched. Before that the
  // queue goes ahead of the table, its last entry first.
  if (isWon()) return make(plainPiece(), x, y);
  if (_board.forcedSpawnQueue.empty()) return make(_table.roll(_board), x, y);
  ObjectRecord record = ObjectRecord::read(_board.forcedSpawnQueue.back());
  _board.forcedSpawnQueue.pop_back();
  return make(std::move(record), x, y);
}

rt::Ref<GameObject> BoardSpawner::spawnObjectFromSpawner(Spawner& spawner, int x, int y) {
  ObjectRecord record;
  rt::Value forced = spawner.object->data()["forced_spawn_queue"];
  // Here the forced queue is looked at before the win, unlike in spawnNormalObject, so its entries
  // still come out in a game that is complete.
  if (forced.size() > 0) {
    record = ObjectRecord::read(forced[forced.size() - 1]);
    forced.removeAt(forced.size() - 1);
  } else if (isWon()) {
    return spawnNormalObject(x, y);
  } else {
    record = spawner.table.roll(_board);
  }
  // An open colour is drawn with the spawner's own colours taken into account, for forced and
  // rolled pieces alike. A colour set in the record stays.
  if (record.color == MatchColor::NONE || record.color == MatchColor::ANY) {
    record.color = selectColor(_board.getFinalColorSet(&spawner.colors), _board.random());
  }
  return make(std::move(record), x, y);
}

rt::Ref<GameObject> BoardSpawner::make(ObjectRecord record, int x, int y) {
  // Counted before the type is changed below, so that a modifier counts under the type that roll
  // asked canSpawn about.
  _board.rules().maxSpawnManager().addMaxSpawnNumber(record.type);
  record.xGrid = x;
  record.yGrid = y;
  if (isAmong(record.type, MODIFIER)) {
    // A modifier is not a piece of its own: it becomes a match object that carries it.
    record.modifierType = record.type;
    record.type = GameObjectType::MATCH_OBJECT;
  }
  return GameObjectFactory::createModel(record, _board);
}

}  // namespace match
