/*
 * Works out when a worn costume helps, what it gives and how that is shown, all from the table
 * KINDS, whose rows hold plain function pointers. Perk::make reads a perksConfig entry into a
 * PerkDef and ties it to its row. Perk::on then takes a moment through the row: the trigger has to
 * match, isDue has to agree, exchange settles cost and gift with the wardrobe, and only after that
 * come the row's further effect and the tracking. What was given stays on the perk as a flag and a
 * former balance, until setHasPerkToShow(false) takes the flag away.
 */
#include "features/costumes/Perk.h"

#include <algorithm>
#include <cmath>

#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/costumes/CollectingPerk.h"
#include "features/costumes/CostumeManager.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "model/level/LevelDef.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

constexpr std::string_view COINS = "coins", UNLIMITED_LIVES = "unlimited_lives";
// Has to be the very key that freeLives grants, because balanceOf looks it up to find the time
// that was left before.
constexpr std::string_view FREE_LIVES = "unlimited_lives:gift";
// MINUTE turns minutes into seconds for the gifts, and in plusStreakReward minutes into hours, as
// 60 fits both.
constexpr int FULL_LIVES = 5, MINUTE = 60;

using Moment = PerkMoment;

const CostumeManager::Services& services(const Perk& perk) {
  return perk.wardrobe().services();
}

const GameQuestions& questions(const Perk& perk) {
  return services(perk).questions;
}

// ---- Whether they are due

bool always(const Perk&, const Moment&) {
  return true;
}

bool isWanted(const Perk& perk, const Moment& moment) {
  // Without newLevels every level will do; with it, only one whose moment says that it is new.
  return !perk.def().newLevels || moment.isNewLevel;
}

bool needsLives(const Perk& perk, const Moment& moment) {
  LifeManager& lives = services(perk).lives;
  // What isn't due is never paid for, so with 5 lives, or while lives are free, the costume's help
  // costs nothing.
  return isWanted(perk, moment) && !lives.isFree() && lives.numLife() < FULL_LIVES;
}

// Leaves newLevels aside: a lost level counts whether or not it was won before.
bool isOutOfLives(const Perk& perk, const Moment&) {
  LifeManager& lives = services(perk).lives;
  return !lives.isFree() && lives.numLife() == 0;
}

// The next run of the game may have to settle a win; of side maps it knows too little then.
bool isWinClear(const Perk& perk, const Moment& moment) {
  // Reads the level when none is on the screen, so a WIN moment has to carry one.
  return services(perk).isLevelShown() || moment.level->event == 0;
}

bool isHard(const Perk& perk, const Moment& moment) {
  // Levels that EndOfContentManager counts as played are due even if the perk is for new levels
  // only. The level's number is needed for the last check, so the moment must have a level here
  // too.
  return (isWanted(perk, moment) || EndOfContentManager::isPlayed(moment.level->id())) &&
         isWinClear(perk, moment) && !questions(perk).inEpicFiestaMap() &&
         services(perk).user.isHardLevel(moment.level->numericId);
}

bool isHardAndNeedsLives(const Perk& perk, const Moment& moment) {
  LifeManager& lives = services(perk).lives;
  return isHard(perk, moment) && !lives.isFree() && lives.numLife() < FULL_LIVES;
}

bool hasBoxToWaitFor(const Perk& perk, const Moment& moment) {
  // mysteryBoxWait is a callback that may be unset, so it is tested before it is called. With no
  // wait left there is nothing to shorten, and so nothing to pay for.
  return perk.wardrobe().mysteryBoxWait && perk.wardrobe().mysteryBoxWait() > 0 && isHard(perk, moment);
}

bool hasCorn(const Perk& perk, const Moment& moment) {
  // Other than in isHard, the epic fiesta map counts here, even for a level that isn't new.
  // Perk::on also knows this function by its address and then gives once for each corn goal.
  return isWinClear(perk, moment) && (isWanted(perk, moment) || questions(perk).inEpicFiestaMap() ||
                                      EndOfContentManager::isPlayed(moment.level->id()));
}

bool isInStreak(const Perk& perk, const Moment&) {
  return GameConfig::STREAKS_ENABLED && questions(perk).isStreakEventActive() && !LevelDef::inGrulok() &&
         !questions(perk).inEpicFiestaMap();
}

bool isStreakComplete(const Perk& perk, const Moment& moment) {
  const rt::Value tiers = questions(perk).streakRewards();
  // The size is checked first, so that the last index exists. The streak must equal the last
  // threshold: if that is 10, a streak of 10 is due, while 9 and 11 are not.
  return isInStreak(perk, moment) && tiers.size() > 0 &&
         services(perk).user.currentStreak() == tiers[tiers.size() - 1]["streak_threshold"].integer();
}

bool isCollecting(const Perk& perk, const Moment&) {
  // An empty picture name means that nothing is being collected, and icon() would have nothing to
  // show.
  return !services(perk).collectedPicture().empty() && !LevelDef::inGrulok() &&
         !questions(perk).inEpicFiestaMap();
}

bool isItsBooster(const Perk& perk, const Moment& moment) {
  return moment.booster == perk.def().booster;
}

// ---- What they give, as the GrantLedger has it

rt::Value nothing(const Perk&) {
  // An empty gift still goes through exchange, so these perks are paid for like the others and
  // stay away when the player can't pay.
  return rt::Value::object();
}

rt::Value coins(const Perk& perk) {
  return rt::Value::object({{"coins", perk.def().amount}});
}

rt::Value lives(const Perk& perk) {
  return rt::Value::object({{"life", perk.def().amount}});
}

rt::Value allLives(const Perk&) {
  // The full 5 fit, as isOutOfLives lets this come only at 0 lives.
  return rt::Value::object({{"life", FULL_LIVES}});
}

rt::Value booster(const Perk& perk) {
  const PerkDef& def = perk.def();
  // The key is the kind and the name with a colon between, so the config's bonusType decides which
  // stock of boosters grows.
  return rt::Value::object({{rt::join(def.bonusType, ':', def.booster), def.amount}});
}

rt::Value freeLives(const Perk& perk) {
  // The config has minutes and the ledger gets seconds: 30 becomes 1800.
  return rt::Value::object({{std::string(FREE_LIVES), perk.def().unlimitedLivesTime * MINUTE}});
}

// The booster field chooses among three kinds of reward. For unlimited lives the amount is in
// minutes; for a real booster the kind comes from BoosterType and not from bonusType.
rt::Value streakReward(const Perk& perk) {
  const PerkDef& def = perk.def();
  if (def.booster == COINS) return coins(perk);
  if (def.booster == UNLIMITED_LIVES)
    return rt::Value::object({{std::string(UNLIMITED_LIVES), def.amount * MINUTE}});
  return rt::Value::object({{rt::join(BoosterType::boosterKind(def.booster), ':', def.booster), def.amount}});
}

// ---- What else they do, once they are paid for

void noMore(const Perk&) {}

void shortenWait(const Perk& perk) {
  perk.wardrobe().shortenMysteryBoxWait(perk.def().cooldown);
}

void countWinTwice(const Perk& perk) {
  // One more step in the streak for each paid exchange; the perk's amount plays no part.
  services(perk).user.incrementStreak();
}

void addPieces(const Perk& perk) {
  // Pieces are whole, so a fraction in the config is dropped: 2.5 adds 2.
  services(perk).addCollected(static_cast<int>(perk.def().amount));
}

// ---- How it looks

std::string plusAmount(const PerkDef& def) {
  return '+' + rt::numberText(def.amount);
}

std::string plusAllLives(const PerkDef&) {
  return rt::join('+', FULL_LIVES);
}

std::string plusTime(const PerkDef& def) {
  return '+' + rt::numberText(def.unlimitedLivesTime);
}

std::string minusHours(const PerkDef& def) {
  return rt::join('-', def.cooldown, ' ', TextManager().getText("hhs"));
}

std::string twice(const PerkDef&) {
  return "x2";
}

std::string plusStreakReward(const PerkDef& def) {
  // Unlimited lives are shown in hours: an amount of 120 minutes reads "+2h". All else shows the
  // plain amount.
  return def.booster == UNLIMITED_LIVES ? '+' + rt::numberText(def.amount / MINUTE) + 'h' : plusAmount(def);
}

std::string jumps(const PerkDef& def) {
  // A row without jumps has 0 there and still shows "1".
  return std::to_string(std::max(1, def.jumps));
}

std::string streakIcon(const PerkDef& def) {
  if (def.booster == COINS) return "generic_coin";
  if (def.booster == UNLIMITED_LIVES) return "generic_heart_unlimited";
  return std::string(BoosterType::getStoreItemTextureName(def.booster));
}

}  // namespace

// One row of the table. Perk.h only declares it, so columns can change without touching those who
// use Perk. The function pointers serve as marks as well: on, track and icon compare them to find
// the special cases, so putting a wrapper in place of one changes more than the call.
struct Perk::Kind {
  std::string_view type;
  PerkTrigger trigger;
  bool (*isDue)(const Perk&, const PerkMoment&);
  rt::Value (*gift)(const Perk&);
  // Runs after each exchange that went through, and never after one that was refused.
  void (*then)(const Perk&);
  // Behind "perk_torero", as the analysts know it.
  std::string_view item;
  std::string (*count)(const PerkDef&);
  // Empty when the picture depends on the config or on what is being collected; Perk::icon finds
  // it then.
  std::string_view icon;
  // Its place in PerkPopupLayout, where that isn't called like the type.
  std::string_view look = {};
};

namespace {

using When = PerkTrigger;

// Stands in the item column for the booster of the perk's own config; track puts '_' and that
// booster's name in its place.
constexpr std::string_view ITS_BOOSTER = "*";

// A type must be spelled here as in perksConfig. The first row is also what kindOf falls back to,
// so it can't be moved without changing that. Perks keep a reference to their row, which holds
// because the table lives as long as the program.
constexpr Perk::Kind KINDS[] = {
    {"ExtraCoin", When::WIN, isWanted, coins, noMore, "_coins", plusAmount, "generic_coin"},
    {"ExtraCoinHardLevel", When::WIN, isHard, coins, noMore, "_coins", plusAmount, "generic_coin",
     "ExtraCoin"},
    {"ExtraLife", When::WIN, needsLives, lives, noMore, "_live", plusAmount, "generic_heart"},
    {"ExtraLifeHardLevel", When::WIN, isHardAndNeedsLives, lives, noMore, "_live", plusAmount,
     "generic_heart", "ExtraLife"},
    {"FullyRecoverLife", When::LOSS, isOutOfLives, allLives, noMore, "_live", plusAllLives, "generic_heart",
     "ExtraLife"},
    {"ExtraBooster", When::WIN, isWanted, booster, noMore, ITS_BOOSTER, plusAmount, ""},
    {"ExtraBoosterHardLevel", When::WIN, isHard, booster, noMore, ITS_BOOSTER, plusAmount, ""},
    {"ExtraBoosterCornLevel", When::WIN, hasCorn, booster, noMore, ITS_BOOSTER, plusAmount, ""},
    {"MysteryBox", When::WIN, hasBoxToWaitFor, nothing, shortenWait, "_MysteryBoxCooldown", minusHours,
     "mystery_box_badge"},
    {"PregameBoosterMultiplier", When::BOARD, always, nothing, noMore, "_extra_pinata", plusAmount,
     "generic_bomb_breaker_goal"},
    {"PregameRainbowBoosterMultiplier", When::BOARD, always, nothing, noMore, "_extra_rainbow", plusAmount,
     "add_rainbow_booster"},
    {"PregamePlusExtraMovesBoosterMultiplier", When::EXTRA_MOVES, isItsBooster, nothing, noMore,
     "_plus_extra_moves", plusAmount, "plus_extra_moves"},
    {"SombreroStreakReward", When::WIN, isStreakComplete, streakReward, noMore, ITS_BOOSTER, plusStreakReward,
     ""},
    {"FasterSombreroStreak", When::WIN, isInStreak, nothing, countWinTwice, "_faster_streak", twice,
     "pomo_sombrero_3"},
    {"ExtraPiecesCollectionEvent", When::WIN, isCollecting, nothing, addPieces, "_extra_pieces", plusAmount,
     ""},
    {"UnlimitedLivesBooster", When::BOOSTER_USED, isItsBooster, freeLives, noMore, "_unlimited_lives",
     plusTime, "generic_heart_unlimited"},
    {"ChefCollection", When::COLORS, always, nothing, noMore, "", jumps, ""},
    {"SummerCollection", When::COLORS, always, nothing, noMore, "", jumps, ""},
    {"MissterypomoCollection", When::COLORS, always, nothing, noMore, "", jumps, ""},
};

const Perk::Kind& kindOf(std::string_view type) {
  const auto found = std::find_if(std::begin(KINDS), std::end(KINDS),
                                  [&](const Perk::Kind& kind) { return kind.type == type; });
  // A type that isn't in the table behaves as the first row, ExtraCoin: coins for a win.
  return found == std::end(KINDS) ? KINDS[0] : *found;
}

// A level may ask for corn more than once.
int timesIn(const PerkMoment& moment) {
  // A level with two "popsicle" goals gives 2, and one without any gives 0, so that Perk::on
  // doesn't even try to pay.
  const rt::Value::List& goals = moment.level->goals.items();
  return static_cast<int>(std::count_if(goals.begin(), goals.end(), [](const rt::Value& goal) {
    return goal["object_type"].text() == "popsicle";
  }));
}

}  // namespace

std::span<const Field<PerkDef>> PerkDef::fields() {
  using D = PerkDef;
  // Static, because the span that is returned only points at it. A new member of PerkDef needs a
  // line here to be filled from the config; without one it keeps its default.
  static constexpr Field<D> all[] = {field<&D::id>("id"),
                                     field<&D::type>("type"),
                                     field<&D::perk_key>("perk_key"),
                                     field<&D::amount>("amount"),
                                     field<&D::newLevels>("newLevels"),
                                     field<&D::booster>("booster"),
                                     field<&D::bonusType>("bonusType"),
                                     field<&D::boosterAssets>("boosterAssets"),
                                     field<&D::booster_key>("booster_key"),
                                     field<&D::unlimitedLivesTime>("unlimitedLivesTime"),
                                     field<&D::cooldown>("cooldown"),
                                     field<&D::boosterAsset>("boosterAsset"),
                                     field<&D::jumps>("jumps")};
  return all;
}

// Looks for the entry whose id is the costume's perk and takes the first that matches. A costume
// without a perk quietly gets none, while an id that isn't found is logged as well.
rt::Ref<Perk> Perk::make(CostumeManager& wardrobe, Costume& costume, const rt::Value& perks) {
  if (costume.perk.empty()) return nullptr;
  for (const rt::Value& entry : perks.items()) {
    if (entry["id"].text() != costume.perk) continue;
    PerkDef def;
    fillRecord(def, entry);
    const Kind& kind = kindOf(def.type);
    // COLORS perks need the subclass, so the row has to be known before the object is made.
    if (kind.trigger == PerkTrigger::COLORS) return rt::make<CollectingPerk>(wardrobe, costume, def, kind);
    return rt::make<Perk>(wardrobe, costume, def, kind);
  }
  rt::logError(costume.id, " has a perk that perksConfig doesn't know: \"", costume.perk, '"');
  return nullptr;
}

// The wardrobe, the costume and the row are kept by reference and must outlive the perk. The def
// is copied, since in make it is only a local.
Perk::Perk(CostumeManager& wardrobe, Costume& costume, const PerkDef& def, const Kind& kind)
    : _wardrobe(wardrobe), _costume(costume), _def(def), _kind(kind) {}

bool Perk::on(const PerkMoment& moment) {
  // The trigger is compared first, because a condition may read parts of the moment, such as the
  // level, that other triggers leave empty.
  if (moment.trigger != _kind.trigger || !_kind.isDue(*this, moment)) return false;
  const int times = _kind.isDue == hasCorn ? timesIn(moment) : 1;
  bool hasGiven = false;
  // Each round is paid for on its own, and the first refusal ends the loop. With three corn goals
  // and enough energy for two, two boosters come and the result is still true.
  for (int i = 0; i < times && exchange(_kind.gift(*this)); ++i) {
    hasGiven = true;
    _kind.then(*this);
    track();
  }
  return hasGiven;
}

std::string Perk::balanceOf(const rt::Value& gift) const {
  LifeManager& lives = services(*this).lives;
  // At most one of these is looked for, in this order. Boosters, empty gifts and the streak's
  // unlimited lives match none of them and give an empty text.
  if (gift.has("coins")) return std::to_string(services(*this).user.lollipops());
  if (gift.has("life")) return std::to_string(lives.numLife());
  if (!gift.has(FREE_LIVES)) return {};
  // While a happy hour runs, its remaining time is the one that counts, before that of the
  // player's own unlimited lives.
  return lives.happyHourActive() ? lives.timeLeftForHappyHour() : lives.timeLeftForInfinite();
}

bool Perk::exchange(const rt::Value& gift) {
  // Has to be read before payForPerk, which changes the balance.
  const std::string before = balanceOf(gift);
  if (!_wardrobe.payForPerk(_costume, gift)) return false;
  // Several gifts may gather before they are seen, and the counter has to start from before the
  // first. With 100 coins and two gifts of 50, this stays at 100.
  if (!_hasPerkToShow) _balanceBefore = before;
  _hasPerkToShow = true;
  return true;
}

void Perk::track() const {
  const bool isCoins = icon() == "generic_coin";
  const std::string item = _kind.item == ITS_BOOSTER ? '_' + _def.booster : std::string(_kind.item);
  // A full recovery has its amount in no config field, so it is named here. Otherwise a cooldown
  // in hours goes before the amount.
  const int amount = _kind.gift == allLives ? FULL_LIVES
                     : _def.cooldown > 0    ? _def.cooldown
                                            : static_cast<int>(_def.amount);
  // Coins count as one item, as their number goes into "amount" below. An amount of 0 is sent as 1
  // too, so that no record has a quantity of 0.
  rt::Value record = rt::Value::object({{"item_id", rt::join("perk_", _costume.id, item)},
                                        {"item_qty", isCoins || amount == 0 ? 1 : amount},
                                        {"source", "costume_perk"}});
  if (isCoins) {
    record.set("currency_cd", COINS);
    record.set("amount", std::to_string(amount));
  }
  // track comes after exchange, so this asks for the stock of that booster once the gift was
  // settled.
  if (_kind.item == ITS_BOOSTER && !_def.bonusType.empty())
    record.set("item_bal", (_def.bonusType == "booster" ? questions(*this).boosters()
                                                        : questions(*this).pregameBoosters())[_def.booster]);
  questions(*this).trackEvent("GAME_BONUS", record);
}

std::string Perk::type() const {
  // Hard level variants share the look of the plain ones: "ExtraLifeHardLevel" gives "ExtraLife".
  return _kind.look.empty() ? _def.type : std::string(_kind.look);
}

std::string Perk::description() const {
  const TextManager texts;
  // The text gets the amount alone, unless the config names a booster's text. Then it gets that
  // name first and the minutes second, and the amount is left out.
  rt::Value::List values = {rt::numberText(_def.amount)};
  if (!_def.booster_key.empty())
    values = {texts.getText(_def.booster_key), rt::numberText(_def.unlimitedLivesTime)};
  return StringUtil::replace(texts.getText(_def.perk_key), values);
}

std::string Perk::count() const {
  return _kind.count(_def);
}

std::string Perk::icon() const {
  // The row's own picture goes first. Rows without one are told apart by their condition: the
  // collected picture is asked for anew each time, a streak reward goes by its booster, and the
  // rest take boosterAssets or, if that is empty, boosterAsset.
  if (!_kind.icon.empty()) return std::string(_kind.icon);
  if (_kind.isDue == isCollecting) return services(*this).collectedPicture();
  if (_kind.isDue == isStreakComplete) return streakIcon(_def);
  return _def.boosterAssets.empty() ? _def.boosterAsset : _def.boosterAssets;
}

PerkTrigger Perk::trigger() const {
  return _kind.trigger;
}

}  // namespace match
