/*
 * Turns a level's definition into the objects of a board, and a board's objects back into such a
 * definition. Loading first reads the pieces layer into plain records, one per cell. On a game
 * board those records are then used to see how many boosters find room and to draw where
 * collectibles start, and only afterwards are objects made from them. The other layers go straight
 * from definition to objects. Saving walks the layers the other way and writes one record per
 * object, in a plain form or in the stricter one of the editor.
 */
#include "model/BoardFactory.h"

#include <algorithm>

#include "logic/PregameBonusUtil.h"
#include "model/Board.h"
#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "model/pieces/ColorFilledObject.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// Applied when the level is loaded, not placed on the board.
bool isApplied(const std::string& booster) {
  return booster == "plus_extra_time" || booster == "plus_extra_moves";
}

// How the editor writes a piece's data: only what the kind reads, in one form.
enum class DataStyle { NONE, MASTER_TEXT, FIELDS, NUMBER_OR_FIELDS, SPAWNER, ONE_OR_TWO, INTEGER, ANYTHING };

// A kind that isn't listed falls to ANYTHING and keeps its data as it is, so a new kind needs an
// entry only if its data has a fixed form.
DataStyle dataStyleOf(GameObjectType type) {
  using enum GameObjectType;
  switch (type) {
    case BOMB_BREAKER:
    case BUBBLE_MAKER:
    case CALAVERAS:
    case CANDY_CORN:
    case CHOCOLATE_CARAMEL:
    case COLLECTOR:
    case COLOR_CHANGER:
    case COLOR_MINI_BOMB:
    case DIAGONAL_COLOR_SPLASHER:
    case COLOR_PIE:
    case COLOR_PIE_5:
    case COLUMN_BREAKER:
    case DROP_DOWN_COLLECTIBLE:
    case EMPTY:
    case INVISIBLE_BRICK:
    case MARSHMALLOW:
    case MATCH_OBJECT:
    case MILK:
    case MILK_GENERATOR:
    case RAINBOW:
    case ROW_BREAKER:
    case SNAKE:
    case STEEL:
    case STONE:
    case SUGAR_COOKIE:
    case TAFFY:
    case X_BREAKER:
      return DataStyle::NONE;
    case BROWNIE_PLATE:
      return DataStyle::MASTER_TEXT;
    case LAVA_CAKE:
      return DataStyle::FIELDS;
    case PINWHEEL:
      return DataStyle::NUMBER_OR_FIELDS;
    case SPAWNER:
      return DataStyle::SPAWNER;
    case ROCK_CANDY:
    case FALLING_ROCK_CANDY:
      return DataStyle::ONE_OR_TWO;
    case BUTTER:
    case CANDLE:
    case CHOCOLATE_CHIP:
    case COOKIE_BOX:
    case GLASS:
    case PLUS_MOVES:
    case POPSICLE_COVER:
    case PORTAL_INLET:
    case PORTAL_OUTLET:
    case SUGAR:
      return DataStyle::INTEGER;
    default:
      return DataStyle::ANYTHING;
  }
}

// An object without members counts as no data.
bool hasFields(const rt::Value& data) {
  return data.isObject() && data.size() > 0;
}

// Data that doesn't fit the style of its kind is dropped and an empty value returned, except for
// ONE_OR_TWO, which falls back to 1.
rt::Value dataForEditor(GameObjectType type, const rt::Value& data) {
  switch (dataStyleOf(type)) {
    case DataStyle::NONE:
      return {};
    case DataStyle::MASTER_TEXT:
      return data.text() == "master" ? data : rt::Value();
    case DataStyle::FIELDS:
      return hasFields(data) ? data.clone() : rt::Value();
    case DataStyle::NUMBER_OR_FIELDS:
      return data.isNumber() || hasFields(data) ? data.clone() : rt::Value();
    case DataStyle::SPAWNER:
      // The marker text is kept whole; of any other spawner data only the name survives.
      if (data.text() == NO_DROP_DOWN) return data;
      return data["name"] ? rt::Value::object({{"name", data["name"]}}) : rt::Value();
    case DataStyle::ONE_OR_TWO:
      if (hasFields(data)) return data.clone();
      // Both the number 2 and the text "2" give 2. All else without fields gives 1, missing data
      // included.
      return rt::toText(data) == "2" ? 2 : 1;
    case DataStyle::INTEGER:
      // Text is converted, so that "3" and 3 are saved alike.
      return data.isNumber() || data.isText() ? rt::Value(rt::toInt(rt::toNumber(data))) : rt::Value();
    case DataStyle::ANYTHING:
      return data ? data.clone() : rt::Value();
  }
  return {};
}

// "" for none. One of three sweets has three colours.
std::string colorText(const GameObject& object) {
  if (object.color() == MatchColor::NONE) return "";
  if (object.type() != GameObjectType::CANDY_CORN) return std::string(toText(object.color()));
  std::vector<MatchColor> colors;
  // The cast rests on the type check above: each slot brings its own colour, and the list is
  // joined into one text.
  for (const ColorFilledObject::Slot& slot : static_cast<const ColorFilledObject&>(object).slots())
    colors.push_back(slot.color);
  return toText(colors);
}

rt::Value recordOf(const GameObject& object, bool dataStyle) {
  const GameObjectType type = object.type();
  const rt::Value& data = object.data();
  const std::string color = colorText(object);
  rt::Value record = rt::Value::object({{"type", toText(type)}});
  if (dataStyle) {
    // Butter never shows a colour. A lava cake leaves it out when it has none but does write
    // "any"; for other kinds it is the reverse, "any" is left out and a missing colour is written
    // as null.
    const bool hidden = type == GameObjectType::BUTTER ||
                        (type == GameObjectType::LAVA_CAKE ? color.empty() : color == "any");
    if (!hidden) record.set("color", color.empty() ? rt::Value(nullptr) : rt::Value(color));
    record.set("data", dataForEditor(type, data));
  } else {
    if (!color.empty() && color != "any") record.set("color", color);
    // Only a match object can go without a data entry, when it has neither fields nor text. Other
    // kinds get one even if it is empty.
    if (hasFields(data) || data.isText() || type != GameObjectType::MATCH_OBJECT)
      record.set("data", data.clone());
  }
  if (const GameObjectModifier* modifier = object.modifier()) {
    record.set("modifierType", toText(modifier->type()));
    if (modifier->data()) record.set("modifierData", modifier->data().clone());
  }
  if (object.specifiers) record.set("specifiers", object.specifiers);
  return record;
}

}  // namespace

// Boosters and collectibles work on the records, so both must be done before fillLayer makes
// objects of them. Boosters come first: cells still marked as collectible don't count as free for
// them, even if the draw then turns them into match objects.
void BoardFactory::create(AbstractBoard& board, const LevelDef& level) {
  board.goals = LevelRequirementDef::readAll(level.goals);
  board.limit = rt::make<LevelRequirementDef>();
  board.limit->setLimit(level.limit);

  Records pieces = readLayer(board, level.objects());
  if (board.isGameBoard()) {
    auto& game = static_cast<Board&>(board);
    mapPregameBoosters(game, level, pieces);
    drawCollectibleSpots(game, level, pieces);
  }
  fillLayer(board, Layer::PIECES, pieces);
  for (const auto& [number, layer] : level.layers.members()) {
    const int id = rt::toInt(rt::toNumber(number));
    // The pieces layer is already filled from the adjusted records, and reading it again here
    // would undo the draw. Numbers outside the known layers are ignored.
    if (id < 0 || id >= NUM_OF_LAYER || static_cast<Layer>(id) == Layer::PIECES) continue;
    fillLayer(board, static_cast<Layer>(id), readLayer(board, layer));
  }
}

// Gives one record per cell, indexed by key. A cell missing from the definition keeps a default
// record, and the position comes from the cell's key, not from its content.
BoardFactory::Records BoardFactory::readLayer(const AbstractBoard& board, const rt::Value& layer) {
  Records records(static_cast<size_t>(board.cells()));
  for (int y = 0; y < board.height(); ++y) {
    for (int x = 0; x < board.width(); ++x) {
      const rt::Value& cell = layer[LevelDef::cellKey(x, y)];
      if (cell.isNone()) continue;
      ObjectRecord& record = records[static_cast<size_t>(board.getKey(x, y))];
      record = ObjectRecord::read(cell);
      record.xGrid = x;
      record.yGrid = y;
    }
  }
  return records;
}

void BoardFactory::fillLayer(AbstractBoard& board, Layer layer, const Records& records) {
  board.resetLayer(layer);
  // Column by column: pieces hear the board in the order in which they came.
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) {
      const ObjectRecord& record = records[static_cast<size_t>(board.getKey(x, y))];
      rt::Ref<GameObject> object = GameObjectFactory::createModel(record, board);
      // A record that yields no object leaves its cell as resetLayer left it.
      if (!object) continue;
      if (!board.isGameBoard() && record.color != MatchColor::NONE) object->setColor(record.color);
      board.setObject(x, y, layer, std::move(object));
    }
  }
}

// Decides which boosters come along, not where they go: it counts the cells that could take one
// and lists as many boosters in the rules' currentBoosters.
void BoardFactory::mapPregameBoosters(Board& board, const LevelDef& level, const Records& pieces) {
  MetaGame& game = board.game();
  const std::vector<rt::Value> rewards = game.streakRewards();
  for (const rt::Value& reward : rewards) game.trackStreakReward(reward["type"].text());
  game.applyBoosterMultiplierPerk(board);

  auto isEligible = [&](const ObjectRecord& record) {
    return record.type == GameObjectType::MATCH_OBJECT &&
           (record.color == MatchColor::NONE || record.color == MatchColor::ANY) &&
           record.modifierType == GameObjectType::NONE && !(record.specifiers & NO_REPLACE_SPECIFIER) &&
           canMapPregameBooster(level, record.xGrid, record.yGrid);
  };
  auto free = std::count_if(pieces.begin(), pieces.end(), isEligible);
  // With no free cell, only the boosters that need no place still get through.
  if (board.flags().aiScoreCheckingMode) free = 0;

  std::vector<MatchManager::Booster>& mapped = board.rules().currentBoosters;
  mapped.clear();
  // Whether the booster gets its place; one that doesn't stays with the player.
  auto map = [&](const rt::Value& booster) {
    const std::string& type = booster["type"].text();
    // Needs no cell, so it succeeds without lowering the count and isn't listed.
    if (isApplied(type)) return true;
    // With two free cells the first two boosters see 2 and 1 and are listed; the third sees 0 and
    // is refused, as are those after it.
    if (free-- <= 0) return false;
    mapped.push_back(
        {PregameBonusUtil::getBoosterType(gameObjectType(type), board.random()), booster["source"].text()});
    return true;
  };
  // The player's own boosters come before the rewards, so when room is short it is the rewards
  // that go without. Only the player's are reported as used.
  for (const rt::Value& booster : board.pregameBoosters) {
    if (map(booster)) game.usePregameBooster(booster);
  }
  for (const rt::Value& reward : rewards) map(reward);
}

// One neighbour that exists and isn't steel is enough. Cells absent from the definition, such as
// those beyond the edge, don't count, and diagonals aren't looked at.
bool BoardFactory::canMapPregameBooster(const LevelDef& level, int x, int y) {
  constexpr int NEIGHBOURS[][2] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
  return std::any_of(std::begin(NEIGHBOURS), std::end(NEIGHBOURS), [&](const int* step) {
    const rt::Value& neighbour = level.objects()[LevelDef::cellKey(x + step[0], y + step[1])];
    return neighbour && neighbour["type"].text() != "steel";
  });
}

void BoardFactory::drawCollectibleSpots(Board& board, const LevelDef& level, Records& pieces) {
  // Points into the records, which holds as long as the vector isn't resized.
  std::vector<ObjectRecord*> spots;
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) {
      ObjectRecord& record = pieces[static_cast<size_t>(board.getKey(x, y))];
      if (record.type == GameObjectType::DROP_DOWN_COLLECTIBLE) spots.push_back(&record);
    }
  }
  // Without a drop_down entry the loop changes nothing and every marked spot keeps its
  // collectible.
  for (const rt::Value& entry : level.data.items()) {
    if (entry["type"].text() != "drop_down") continue;
    // All spots are cleared before each draw, so with several such entries the last one decides.
    for (ObjectRecord* spot : spots) spot->type = GameObjectType::MATCH_OBJECT;
    std::vector<ObjectRecord*> drawn = spots;
    board.random().shuffle(drawn);
    // Kept between zero and the number of spots. With five spots and a wish for two, two become
    // collectibles and three stay match objects; a wish for nine fills all five.
    const auto count =
        std::min(drawn.size(), static_cast<size_t>(std::max(0, entry["collectible_on_board"].integer())));
    for (size_t i = 0; i < count; ++i) drawn[i]->type = GameObjectType::DROP_DOWN_COLLECTIBLE;
  }
}

// Replaces every layer of the definition and leaves its other parts, such as goals and limit,
// alone. A layer without objects is set to an empty value, so nothing of its former content
// remains.
void BoardFactory::save(const AbstractBoard& board, LevelDef& level, bool dataStyle) {
  for (int i = 0; i < NUM_OF_LAYER; ++i) {
    rt::Value cells = rt::Value::object();
    for (int x = 0; x < board.width(); ++x) {
      for (int y = 0; y < board.height(); ++y) {
        if (const GameObject* object = board.getObject(x, y, static_cast<Layer>(i))) {
          cells.set(LevelDef::cellKey(x, y), recordOf(*object, dataStyle));
        }
      }
    }
    level.layers.set(std::to_string(i), cells.size() > 0 ? cells : rt::Value());
  }
}

// The board is written into the clone, which the caller receives.
rt::Ref<LevelDef> BoardFactory::saveCopy(const AbstractBoard& board, const LevelDef& level, bool dataStyle) {
  rt::Ref<LevelDef> copy = level.clone();
  save(board, *copy, dataStyle);
  return copy;
}

}  // namespace match
