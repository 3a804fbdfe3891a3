/*
 * Turns the loaded configs into the plain figures that a board's rules read. BoardConfig::current
 * copies the game's settings, then has the two readers fill the score tables, the butterfly
 * weights and the counting rules. Names from the configs become enum values that index fixed
 * arrays, so later lookups need no text. Each reader replaces what an earlier call of it left
 * behind.
 */
#include "model/BoardConfig.h"

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// A table of points by name: what has no entry, or one of 0 where `zeroIsNone`, gets the default.
template <class Key, class Read>
void readScores(const rt::Value& stored, BoardConfig::Scores<Key>& scores, Read read, bool zeroIsNone) {
  // The default goes in first, and the entries below overwrite it. With a default of 10, an entry
  // of 0 leaves 10 where zeroIsNone is set, and otherwise gives 0.
  scores.fill(stored["default"].integer());
  for (const auto& [name, points] : stored.members()) {
    if (!points.isNumber()) {
      rt::logWarning("gameBoardConfig: the points for \"", name, "\" are no number");
      continue;
    }
    if (name == "default" || (zeroIsNone && points.integer() == 0)) continue;
    const Key key = read(name);
    // A name that reads as NONE is passed over without a warning.
    if (key != Key::NONE) scores[static_cast<size_t>(key)] = points.integer();
  }
}

BoardConfig::ButterflyScores::Case readCase(const rt::Value& stored) {
  BoardConfig::ButterflyScores::Case own;
  // The two flags that begin with "checks" tell a missing entry from one whose figure is 0.
  own.checksColor = stored.has("color_check");
  own.colorTrue = stored["color_check"]["true"].number();
  own.colorFalse = stored["color_check"]["false"].number();
  own.snakeHead = stored["state_check"]["head"].number();
  own.pesoPositive = stored["status_check"]["positive"].number();
  own.addOn = stored["add_on"].number();
  own.checksMaster = stored.has("isMaster");
  own.isMaster = stored["isMaster"].number();
  return own;
}

}  // namespace

// The result is a snapshot: settings changed later don't reach a config that has already been
// made.
BoardConfig BoardConfig::current() {
  BoardConfig config;
  config.ENABLE_BUTTERFLY = GameConfig::ENABLE_BUTTERFLY;
  config.GOD_MODE_ENABLED = GameConfig::GOD_MODE_ENABLED;
  config.SCORE_REMOVAL_ENABLED = GameConfig::SCORE_REMOVAL_ENABLED;
  config.STREAKS_ENABLED = GameConfig::STREAKS_ENABLED;
  config.FLASH_SALES_ENABLED = GameConfig::FLASH_SALES_ENABLED;
  config.GLASS_AUTO_SHEEN_ENABLED = GameConfig::GLASS_AUTO_SHEEN_ENABLED;
  config.GLASS_SWAP_EFFECTS_ENABLED = GameConfig::GLASS_SWAP_EFFECTS_ENABLED;
  config.HINT_TIME_MILLISECONDS = GameConfig::HINT_TIME_MILLISECONDS;
  config.FB_CONNECT_OOM_MOVES_GIVEN = GameConfig::FB_CONNECT_OOM_MOVES_GIVEN;
  config.SODA_GOAL = GameConfig::SODA_GOAL;
  const ModelManager& models = ModelManager::instance();
  config.readGameBoardConfig(models.data(ModelManager::GAME_BOARD_CONFIG));
  config.readLevelEditTemplate(models.data(ModelManager::LEVEL_EDIT_TEMPLATE));
  config.desperationTiers = models.data(ModelManager::DESPERATION_TIER_CONFIG);
  return config;
}

void BoardConfig::readGameBoardConfig(const rt::Value& config) {
  // A match score of 0 means "use the default", while an object score of 0 really gives no points.
  readScores<MatchType>(
      config["match_score"], matchScore, [](std::string_view name) { return matchType(name); }, true);
  const rt::Value& objects = config["object_score"];
  readScores<GameObjectType>(
      objects, objectScore, [](std::string_view name) { return gameObjectType(name); }, false);
  // What a piece wears scores only with an entry of its own; else the piece counts as if it wore nothing.
  for (size_t i = 0; i < objectScore.size(); ++i) {
    const auto type = static_cast<GameObjectType>(i);
    if (isAmong(type, MODIFIER) && !objects.has(toText(type))) objectScore[i] = 0;
  }
  // A common "peso" entry wins over both sides: with "peso" at 100 and "peso_positive" at 200,
  // both scores become 100. Without it each side reads its own entry, and the table's default
  // stands in where that gives no number.
  const auto pesoScore = [&objects](const char* side) {
    return objects[objects.has("peso") ? "peso" : side].integer(objects["default"].integer());
  };
  pesoPositiveScore = pesoScore("peso_positive");
  pesoNegativeScore = pesoScore("peso_negative");
}

void BoardConfig::readLevelEditTemplate(const rt::Value& config) {
  levelEditTemplate = config;
  const rt::Value& scores = config["candy_butterfly_score_count"];
  // Emptied first, so types that a previous template excluded or gave a case don't linger.
  butterfly = {};
  for (const auto& [type, excluded] : scores["exclude_type"].members()) {
    // Being listed isn't enough: an entry that reads as false leaves the type in.
    butterfly.excluded[static_cast<size_t>(gameObjectType(type))] = static_cast<bool>(excluded);
  }
  const rt::Value& general = scores["general_case"];
  butterfly.goal = general["goal"].number();
  butterfly.dropDown = general["drop_down"].number();
  butterfly.bonus = general["bonus"].number();
  butterfly.obstacle = general["obstacle"].number();
  butterfly.noPopsicle = scores["special_case"]["no_popsicle"].number();
  for (const auto& [type, own] : scores["object_case"].members())
    butterfly.cases[static_cast<size_t>(gameObjectType(type))] = readCase(own);

  objectCounts.clear();
  for (const rt::Value& rule : config["object_count_list"]["data"].items()) {
    // The reference holds for this round only, since the next emplace_back may move the whole
    // list.
    ObjectCount& count = objectCounts.emplace_back();
    count.type = gameObjectType(rule["type"].text());
    count.modifier = static_cast<bool>(rule["modifier"]);
    count.layers = static_cast<bool>(rule["layers"]);
    count.masterString = static_cast<bool>(rule["masterString"]);
    count.masterData = static_cast<bool>(rule["masterData"]);
    count.objectCountMul = rule["objectCountMul"].integer();
  }
}

}  // namespace match
