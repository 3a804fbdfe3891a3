// The presets of quality, and the size of the stage.

#include <algorithm>

#include "app/Logging.h"
#include "config/GameConfig.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// One row of a preset table: a setting and its value in each column. The reference leads straight
// to the member of GameConfig, which is why even a const row can set it.
struct Switch {
  bool& setting;
  // For below low, low, medium, high and web.
  bool on[5];
};

// The order of the columns has to match columnOf; that of the rows is free. A preset writes every
// row, so nothing is left over from the one before, and FORCE_GC goes off with each of them.
const Switch GAME_SWITCHES[] = {
    {GameConfig::GENERAL_ANIMATION_ENABLED, {false, false, true, true, true}},
    {GameConfig::GENERAL_EFFECT_ENABLED, {false, false, true, true, true}},
    {GameConfig::SHOW_CHARACTER, {false, true, true, true, true}},
    {GameConfig::CHARACTER_BLINK_ENABLED, {false, false, true, true, true}},
    {GameConfig::CHARACTER_ANIMATION_ENABLED, {false, false, true, true, true}},
    {GameConfig::MUSIC_ALLOWED, {false, true, true, true, true}},
    {GameConfig::SPECIAL_PIECES_EFFECTS_ENABLED, {false, true, true, true, true}},
    {GameConfig::INDIVIDUAL_PIECES_EFFECTS_ENABLED, {false, true, true, true, true}},
    {GameConfig::GLASS_AUTO_SHEEN_ENABLED, {false, false, true, true, true}},
    {GameConfig::GLASS_SWAP_EFFECTS_ENABLED, {false, true, true, true, true}},
    {GameConfig::BUTTON_SHAKE, {false, false, true, true, true}},
    {GameConfig::FORCE_GC, {false, false, false, false, false}},
};
const Switch MAP_SWITCHES[] = {
    {GameConfig::MAP_ANIMATION_ENABLED, {false, false, true, true, true}},
    {GameConfig::MAP_PARALLAX_ENABLED, {false, false, true, true, false}},
};
constexpr double PARTICLE_SCALES[] = {0, 0.5, 0.75, 1, 1};
// Four entries only, without one for web. initForKey must not look here with column 4.
constexpr int FRIENDS[] = {50, 100, 250, 500};

// The column of a key in the tables above; -1 for a key without a preset.
int columnOf(int key) {
  // The keys 0 to 3 are their own columns, but web's key is 10 and needs to be mapped to the
  // fifth.
  if (key == GameConfig::GRAPHIC_SETTING_WEB) return 4;
  return key >= GameConfig::GRAPHIC_SETTING_BELOW_LOW && key <= GameConfig::GRAPHIC_SETTING_HIGH ? key : -1;
}

bool holds(std::string_view text, std::string_view part) {
  return text.find(part) != std::string_view::npos;
}

void initBoth(int game, int map) {
  GameConfig::initForKey(game);
  GameConfig::initGraphicSettingForMap(map);
}

// Systems from 10.3 on ask for ratings themselves. The version is the first number of two digits or with a
// point.
bool asksForRatings(std::string_view system) {
  // False beyond the end, so the loop below can look ahead without checking the length.
  auto isDigit = [&](size_t at) { return at < system.size() && system[at] >= '0' && system[at] <= '9'; };
  for (size_t at = 0; at < system.size(); ++at) {
    if (!isDigit(at)) continue;
    // Looks past one point, if there is one. In "iPhone4,1 OS 9.3" the 4 is passed over, as a
    // comma follows it; the 9 has a point and a digit behind it, so 9.3 is compared and is too
    // low. The first number that fits decides.
    const size_t next = at + (system.substr(at + 1, 1) == "." ? 2 : 1);
    if (isDigit(next)) return rt::leadingNumber(system.substr(at)).value_or(0) >= 10.3;
  }
  return false;
}

}  // namespace

// A key without a preset changes no setting, yet the effects are still told the current share of
// particles. With the web key the share is set but they aren't told.
void GameConfig::initForKey(int key) {
  const int column = columnOf(key);
  if (column >= 0) {
    CURRENT_GRAPHICAL_SETTING = key;
    for (const Switch& each : GAME_SWITCHES) each.setting = each.on[column];
    PARTICLE_NUMBER_SCALE = PARTICLE_SCALES[column];
    if (key == GRAPHIC_SETTING_WEB)
      DISABLE_PERMISSION_PROMPT = false;
    else
      MAX_FRIENDS_PULLED = FRIENDS[column];
  }
  if (key != GRAPHIC_SETTING_WEB && particleNumberScaled) particleNumberScaled(PARTICLE_NUMBER_SCALE);
}

// The map keeps its own key, so it can run at another quality than the game. An unknown key
// changes nothing.
void GameConfig::initGraphicSettingForMap(int key) {
  const int column = columnOf(key);
  if (column < 0) return;
  CURRENT_GRAPHICAL_SETTING_MAP = key;
  for (const Switch& each : MAP_SWITCHES) each.setting = each.on[column];
}

void GameConfig::initPerformanceVariables(std::string_view maker, std::string_view system) {
  // High is the starting point, and the cases below write over it.
  initBoth(GRAPHIC_SETTING_HIGH, GRAPHIC_SETTING_HIGH);
  if (system.empty()) {
    Logging::trace("no operating system known: graphics stay high");
    return;
  }
  if (holds(maker, "Android")) initBoth(GRAPHIC_SETTING_LOW, GRAPHIC_SETTING_LOW);
  if (!holds(maker, "iOS")) return;
  if (asksForRatings(system)) INGAME_RATING_SYSTEM = true;
  // Looks for a part of the text, so "iPad2" also fits "iPad2,5".
  if (holds(system, "iPhone4") || holds(system, "iPad2") || holds(system, "iPod4")) {
    initBoth(GRAPHIC_SETTING_LOW, GRAPHIC_SETTING_LOW);
  } else if (holds(system, "iPad3")) {
    initBoth(GRAPHIC_SETTING_MED, GRAPHIC_SETTING_LOW);
  }
}

rt::Point GameConfig::getLogicalStageSize(double width, double height) {
  const double shorter = std::min(width, height), longer = std::max(width, height);
  // A screen of 750 by 1334 has a ratio of 0.56, so its width becomes 640 and its height 1138. One
  // of 768 by 1024 has 0.75, so its height becomes 960 and its width 720. At exactly two thirds
  // both ways give 640 by 960, so the size doesn't jump there.
  const double scale = shorter / longer <= 2.0 / 3 ? 640 / shorter : 960 / longer;
  return {rt::rounded(width * scale), rt::rounded(height * scale)};
}

rt::Point GameConfig::getBackgroundRatio(double width, double height) {
  // 1024 by 768 gives 1 and 0.75, upright it is 0.75 and 1, and a square gives 1 and 1.
  return width > height ? rt::Point{1, height / width} : rt::Point{width / height, 1};
}

}  // namespace match
