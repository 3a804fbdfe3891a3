/*
 * Carries values from the configs into GameConfig. A table ties each config's key to a setting,
 * with a rule for when a value may replace the current one and, for some, a limit. execute() walks
 * the table, and each value goes through take(), which limits, converts and writes it and then
 * tells the listener if the setting changed. add() brings in further rows and changeSetting()
 * sends a single value down the same path. The graphics are raised after the table is done.
 */
#include "config/InitGameConfig.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "config/GameConfig.h"
#include "config/JSONLoader.h"
#include "config/ModelManager.h"
#include "config/SettingChange.h"
#include "config/TimeFormat.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Game = GameConfig;
using Models = ModelManager;
using Rule = ConfigSetting::Rule;
constexpr ModelManager::Name GAME = Models::GAME_CONFIG, LANDS = Models::EPISODE_UNLOCK_CONFIG;

// Episodes that open by themselves: one every two weeks since this moment.
constexpr double FIRST_UNLOCK = 1362009600;
constexpr double UNLOCK_INTERVAL = 14.0 * TimeFormat::SECOND_IN_A_DAY;

// Whatever a server says, the map has the lands that have shipped, and at least the first one.
rt::Value withinMap(const rt::Value& episodes) {
  // Without the shipped configs there is nothing to compare with, and the value passes as it is.
  if (!ConfigsGetter::exists()) return episodes;
  const rt::Value& shipped = ConfigsGetter::getConfig(LANDS);
  // With 12 lands shipped, 40 becomes 12 and 0 becomes 1. The inner max keeps the upper bound from
  // falling below the lower one, for which std::clamp is undefined.
  return std::clamp(rt::toNumber(episodes), 1.0,
                    std::max(1.0, shipped["data"]["maxEpisodesPackaged"].number()));
}

// Made at the first call, so rows can be added before execute() runs. Adding may move the rows, so
// a reference to one doesn't last beyond that.
std::vector<ConfigSetting>& settings() {
  // maxFriendsPulled can only lower what is set: from 250, a 100 counts and a 400 doesn't.
  // dtsCacheSystemEnabled is a bool, whose zero is false, so a config can switch it on but not
  // off. maxEpisodes only climbs, unless the date decides.
  static std::vector<ConfigSetting> table = {
      {GAME, "lollipops", &Game::LOLLIPOPS},
      {GAME, "requiredIOSRatings", &Game::REQUIRED_IOS_RATINGS},
      {GAME, "maxLives", &Game::MAX_LIFE},
      {GAME, "lifeReplenishTime", &Game::LIFE_REPLENISH_TIME},
      {GAME, "tapToClose", &Game::TAP_TO_CLOSE},
      {GAME, "privacyUrl", &Game::PRIVACY_URL},
      {GAME, "termsUrl", &Game::TERMS_URL},
      {GAME, "policySummaryUrl", &Game::POLICY_SUMMARY_URL},
      {GAME, "storePageIos", &Game::STORE_PAGE_IOS},
      {GAME, "storePageAndroid", &Game::STORE_PAGE_ANDROID},
      {GAME, "likeFBPopup", &Game::LIKE_FB},
      {GAME, "fbAppPage", &Game::FB_APP_PAGE},
      {GAME, "canRotate", &Game::CAN_ROTATE},
      {GAME, "desperationTiersEnabled", &Game::DESPERATION_TIERS_ENABLED},
      {GAME, "desperationTiersUnlockLevel", &Game::DESPERATION_TIERS_UNLOCK_LEVEL},
      {GAME, "enableButterfly", &Game::ENABLE_BUTTERFLY},
      {GAME, "collaborativeEventEnabled", &Game::COLLABORATIVE_ENABLED},
      {GAME, "payerStore", &Game::PAYER_STORE},
      {GAME, "socialPanelEnabled", &Game::SOCIAL_PANEL_ENABLED},
      {GAME, "quickTravelMapEnabled", &Game::QUICK_TRAVEL_MAP_ENABLED},
      {GAME, "quickTravelMapIconsEnabled", &Game::QUICK_TRAVEL_MAP_ICONS_ENABLED},
      {GAME, "maxFriendsPulled", &Game::MAX_FRIENDS_PULLED, Rule::LOWER},
      {GAME, "fbConnectProgressStyleEnabled", &Game::FB_CONNECT_PROGRESS_STYLE_ENABLED},
      {GAME, "fbConnectOomRewardsEnabled", &Game::FB_CONNECT_OOM_REWARDS_ENABLED},
      {GAME, "fbConnectOomMovesGiven", &Game::FB_CONNECT_OOM_MOVES_GIVEN},
      {GAME, "simpleIncentivizedFacebook", &Game::SIMPLE_INCENTIVIZED_FACEBOOK},
      {GAME, "videoAdMysteryBoxEnabled", &Game::VIDEO_AD_MYSTERY_BOX_ENABLED},
      {GAME, "hardStyleEnabled", &Game::HARD_STYLE_ENABLED},
      {GAME, "hardWagerEnabled", &Game::HARD_WAGER_ENABLED},
      {GAME, "newStorePopupEnabled", &Game::NEW_STORE_POPUP_ENABLED},
      {GAME, "storeSkuCn", &Game::STORE_SKU_CN},
      {GAME, "halloweenMode", &Game::HALLOWEEN_MODE},
      {GAME, "winterMode", &Game::WINTER_MODE},
      {GAME, "valentineMode", &Game::VALENTINE_MODE},
      {GAME, "cincodemayoMode", &Game::CINCODEMAYO_MODE},
      {GAME, "newYearMode", &Game::NEWYEAR_MODE},
      {GAME, "stPatrickMode", &Game::STPATRICK_MODE},
      {GAME, "fallMode", &Game::FALL_MODE},
      {GAME, "thanksgivingMode", &Game::THANKSGIVING_MODE},
      {GAME, "easterMode", &Game::EASTER_MODE},
      {GAME, "summerMode", &Game::SUMMER_MODE},
      {GAME, "mysteryMode", &Game::MYSTERY_MODE},
      {GAME, "piggyBankEnabled", &Game::PIGGY_BANK_ENABLED},
      {GAME, "pushNoteOptInEnabled", &Game::PUSH_NOTE_OPTIN_ENABLED},
      {GAME, "sodaGoal", &Game::SODA_GOAL},
      {GAME, "systemFontsEnabled", &Game::SYSTEM_FONTS_ENABLED},
      {GAME, "streaksEnabled", &Game::STREAKS_ENABLED},
      {GAME, "flashSalesEnabled", &Game::FLASH_SALES_ENABLED},
      {GAME, "newAreYouSurePopUp", &Game::NEW_ARE_YOU_SURE_POPUP},
      {GAME, "dailyRewardsEnabled", &Game::DAILY_REWARDS_ENABLED},
      {GAME, "medalOfEverlastingLife", &Game::MEDAL_OF_EVERLASTING_LIFE},
      {GAME, "liveCheatingEnabled", &Game::LIVE_CHEATING_ENABLED},
      {GAME, "scratchALossStreakEnabled", &Game::SCRATCH_A_LOSS_STREAK_ENABLED},
      {GAME, "costumesEnabled", &Game::COSTUMES_ENABLED},
      {GAME, "newEOCEnabled", &Game::NEW_EOC},
      {GAME, "scoreRemovalEnabled", &Game::SCORE_REMOVAL_ENABLED},
      {GAME, "costumePopupKeys", &Game::COSTUME_POPUP_KEYS},
      {GAME, "fbShareIOSEnabled", &Game::FBSHARE_IOS_ENABLED},
      {GAME, "cyclingBadgesEnabled", &Game::CYCLING_BADGES_ENABLED},
      {GAME, "collectionEventEnabled", &Game::COLLECTION_EVENT_ENABLED},
      {GAME, "pinataPartyEventEnabled", &Game::PINATA_PARTY_EVENT_ENABLED},
      {GAME, "exceptionConsoleEnabled", &Game::EXCEPTION_CONSOLE_ENABLED},
      {GAME, "mariachiEventEnabled", &Game::MARIACHI_EVENT_ENABLED},
      {GAME, "dtsCacheSystemEnabled", &Game::DTS_CACHE_SYSTEM_ENABLED, Rule::UNLESS_ZERO},
      {LANDS, "maxEpisodesPackaged", &Game::MAX_EPISODES_PACKAGED, Rule::COPY, {}, withinMap},
      {LANDS, "maxEpisodes", &Game::MAX_EPISODES, Rule::RAISE, {}, withinMap},
      {Models::DESPERATE_BUY_CONFIG, "enabled", &Game::DESPERATE_BUY_ENABLED},
      {Models::GRULOK_V2_CONFIG, "enabled", &Game::GRULOK_V2_EVENT_ENABLED},
      {Models::FTW_EVENT_CONFIG, "enabled", &Game::FIRST_TRY_WIN_ENABLED},
  };
  return table;
}

// Nothing when the value can't be what the setting is.
template <class T>
std::optional<T> valueAs(const rt::Value& value) {
  // A setting of type Value takes only lists and objects, while switches and texts take only what
  // is neither.
  const bool isPlain = !value.isList() && !value.isObject();
  if constexpr (std::is_same_v<T, rt::Value>)
    return isPlain ? std::nullopt : std::optional(value);
  else if constexpr (std::is_same_v<T, bool>)
    return isPlain ? std::optional(static_cast<bool>(value)) : std::nullopt;
  else if constexpr (std::is_same_v<T, std::string>)
    return isPlain ? std::optional(rt::toText(value)) : std::nullopt;
  else {
    const double number = rt::toNumber(value);
    // Has to come before the conversion, as NaN and infinity have no int.
    if (!std::isfinite(number)) return std::nullopt;
    if constexpr (std::is_same_v<T, int>)
      return rt::toInt(number);
    else
      return number;
  }
}

template <class T>
bool allows(Rule rule, const T& current, const T& value) {
  // Texts and Values have no order here, so for them each rule lets the value through. LOWER and
  // RAISE are strict: an equal number isn't written.
  if constexpr (std::is_arithmetic_v<T>) {
    if (rule == Rule::UNLESS_ZERO) return value != T();
    if (rule == Rule::LOWER) return value < current;
    if (rule == Rule::RAISE) return value > current;
  }
  return true;
}

// True only if the target now holds something else; take() relies on this to tell listeners of
// real changes alone. A value of the wrong kind is logged and the old one stays.
template <class T>
bool write(const ConfigSetting& setting, const rt::Value& value, T& target) {
  const std::optional<T> read = valueAs<T>(value);
  if (!read) rt::logError(setting.config, ": \"", setting.key, "\" can't be ", value, ", it stays as it is");
  if (!read || *read == target || !allows(setting.rule, target, *read)) return false;
  target = *read;
  return true;
}

// Dotted numbers, part by part: 10 is above 9.2.
bool isAtLeast(std::string_view version, std::string_view wanted) {
  // Cuts the first part and its dot off the text and returns it as a number. A text that is used
  // up gives 0, so "9" equals "9.0".
  auto next = [](std::string_view& text) {
    const size_t end = std::min(text.find('.'), text.size());
    const double part = rt::leadingNumber(text.substr(0, end)).value_or(0);
    // Without a dot, end + 1 lies one beyond the text, and remove_prefix may not go further than
    // its size.
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
  };
  while (!version.empty() || !wanted.empty()) {
    const double have = next(version), want = next(wanted);
    // The first part that differs decides. "9.10" against "9.2" has 9 in both, then 10 above 2, so
    // it is the later one, though as a decimal it would be smaller.
    if (have != want) return have > want;
  }
  return true;
}

}  // namespace

void ConfigSetting::add(ConfigSetting setting) {
  // Again by a manager that was made again.
  const auto known = std::find_if(settings().begin(), settings().end(), [&](const ConfigSetting& each) {
    // Target, config and key make a row the same; rule, limit and listener don't count. The new
    // row replaces the old one whole, so the listener of the former manager goes with it.
    return each.target == setting.target && each.config == setting.config && each.key == setting.key;
  });
  if (known == settings().end())
    settings().push_back(setting);
  else
    *known = setting;
  // Applied at once, so a row that comes after execute() has its value too. This works on the
  // parameter and not on the row in the table, which may move if the listener adds others.
  setting.apply();
}

// Goes by the key alone, so "enabled" reaches the rows of several configs. It replaces an earlier
// listener and doesn't call the new one now.
void ConfigSetting::whenChanged(std::string_view key, std::function<void()> changed) {
  for (ConfigSetting& setting : settings()) {
    if (setting.key == key) setting.changed = changed;
  }
}

// Rules and limits hold here as well: "maxFriendsPulled" can't be raised this way. All rows with
// the key get the value, whatever their config.
void changeSetting(std::string_view key, const rt::Value& value) {
  for (const ConfigSetting& setting : settings()) {
    if (setting.key == key) setting.take(value);
  }
}

void ConfigSetting::apply() const {
  take(ModelManager::instance().data(config)[key]);
}

void ConfigSetting::take(const rt::Value& value) const {
  // None means that the config doesn't mention the key, so the setting keeps what it has.
  if (value.isNone()) return;
  // The limit comes before the rule. With 5 episodes open, 12 shipped and 40 in the config, it is
  // 12 that RAISE compares with 5.
  const rt::Value possible = limit ? limit(value) : value;
  // The pointer held in the target settles the type, and with it how the value is converted.
  const bool isNew = std::visit([&](auto* setting) { return write(*this, possible, *setting); }, target);
  if (isNew && changed) changed();
}

void InitGameConfig::execute() {
  if (ModelManager::instance().data(GAME)["devTool"]) {
    GameConfig::CHEAT_MODE = true;
    GameConfig::MASK_PAYER = false;
  }
  const std::optional<int> episodes = episodesByDate();
  // By place: a setting that changes may add others.
  for (size_t i = 0; i < settings().size(); ++i) {
    // A copy, because a listener that adds rows may move the table while this one is in use. It
    // also keeps the changed rule below out of the table.
    ConfigSetting setting = settings()[i];
    if (episodes && setting.config == LANDS) {
      // The date may also bring the number down, which RAISE would refuse. The limit still
      // applies, and both rows of this config get the same number.
      setting.rule = Rule::COPY;
      setting.take(*episodes);
    } else {
      setting.apply();
    }
  }
  raiseGraphics();
  complete();
}

std::optional<int> InitGameConfig::episodesByDate() const {
  const rt::Value& game = ModelManager::instance().data(GAME);
  // No number by date, so execute() takes the episodes from the config like any other value.
  if (!game["autoWorldUnlock"]) return std::nullopt;
  // A moment other than 0 stands in for the clock, so that a later date can be tried out.
  const double pretended = game["autoWorldUnlockCheatSecondsTimestamp"].number();
  const double now = pretended != 0 ? pretended : TimeFormat::timestamp(_clock);
  // 30 days after the first moment is 2.14 intervals, which gives 2. The first two weeks give 0
  // and earlier moments a negative number; withinMap lifts both to 1 when there are shipped
  // configs.
  return static_cast<int>(std::floor((now - FIRST_UNLOCK) / UNLOCK_INTERVAL));
}

// Phones start low; those with a late enough system can do more.
void InitGameConfig::raiseGraphics() const {
  const rt::Value& wanted = ModelManager::instance().data(GAME)["androidVersionEnableMedEnd"];
  // Without a wanted version in the config, or on another platform, the presets stay as they were
  // picked before.
  if (wanted.isNone() || _device.maker().find("Android") == std::string::npos) return;
  // Kept in a local, as the view handed to isAtLeast points into it.
  const std::string system = _device.system();
  const size_t number = system.find_first_of("0123456789");
  // From "Android 6.0.1" only "6.0.1" is compared. If 5 is wanted, 6 is above it and both presets
  // go to medium; a system without any digit stays where it is.
  if (number == std::string::npos || !isAtLeast(std::string_view(system).substr(number), rt::toText(wanted)))
    return;
  GameConfig::initForKey(GameConfig::GRAPHIC_SETTING_MED);
  GameConfig::initGraphicSettingForMap(GameConfig::GRAPHIC_SETTING_MED);
}

}  // namespace match
