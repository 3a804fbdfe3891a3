/*
 * Registers a builder for each row of one table and makes the records that the tracker sends. When
 * an event is tracked, build() checks the row's required keys, takes the sender's values, adds
 * groups of shared facts, lets a completion method finish or withhold the record, and pushes it.
 * Some state lasts between events: gamePowerup() counts boosters until roundEnd() tells and clears
 * them, and a balance asked for too early is owed until onPlay(). Several completions use
 * User::current() unchecked, so their events need a profile.
 */
#include "features/tracking/TrackingRecords.h"

#include <algorithm>
#include <cmath>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/device/OrvoMobile.h"
#include "config/GameConfig.h"
#include "features/profile/User.h"
#include "features/screens/ScreenID.h"
#include "features/start/VersionChangeNotifier.h"
#include "gs/GS.h"
#include "model/Board.h"
#include "model/MatchManager.h"
#include "model/level/UserUtil.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

using Track = TrackingManager;
using Keys = std::vector<std::string_view>;

// What events say of the player, the game and the device, in groups that always go together.
enum Fact : unsigned {
  // Comes from the device and GameConfig, so it can be told before there is a profile.
  DEVICE = 1 << 0,
  // The number of attempts, written as GAME_ID; roundEnd() may replace it.
  ROUND = 1 << 1,
  LEVEL = 1 << 2,
  PRESTIGE = 1 << 3,
  // The room and its version, both from one call of roomId() so that they belong together.
  ROOM = 1 << 4,
  PLAYER = 1 << 5,
  // Writes the same key as COINS_TEXT, so a row should choose one of the two; with both set the
  // text would win.
  COINS = 1 << 6,
  // Some of the analysts' tables want them as text.
  COINS_TEXT = 1 << 7,
  ZIRU = 1 << 8,
};
// The bits combine with |, so PLACE | DEVICE asks for four groups at once.
constexpr unsigned PLACE = LEVEL | PRESTIGE | ROOM;

// ALL is recognised by comparing whole lists; its star is no key and isn't looked up. Both must
// stand above EVENTS, because objects in one file are initialised in the order of their
// definitions and the table copies them.
const Keys ALL = {"*"}, NOTHING;

// These are fragments for isPopupTracked(), not full names, so a short entry would let many popups
// through.
constexpr std::string_view POPUPS_TOTRACK[] = {
    "LikePagePopUp",        "StorePopUp",           "PurchaseItemPopUp",
    "LevelLimitPopup",      "OutOfLivesPopUp",      "UnlimitedLivesPopup",
    "ConnectToFacebook",    "PrefailSlider",        "LevelProgressionEventPopUp",
    "EpicFiestaPopup",      "CollectionEventPopup", "MysteryReward",
    "CostumeChargePopup",   "migration_mobile",     "migration_web",
    "LevelCompletedPopup",  "TrackUserPopupTest1",  "IDFA_Testing_Popup",
    "SeasonPassMainScreen", "RatingPopup",          "Star_booster - AdMediationVideo",
};

// Needs a profile. addFacts() checks for one before it calls this.
std::string coinsText() {
  return std::to_string(User::current()->lollipops());
}

// A costume "witch" with the part "hat" gives "costume_witch_hat"; without a part it gives
// "costume_witch", which gameBalance() uses for a complete costume.
std::string costumeKey(std::string_view costume, std::string_view part = {}) {
  return part.empty() ? rt::join("costume_", costume) : rt::join("costume_", costume, '_', part);
}

}  // namespace

// One row of the table. The rows are filled by position, so a change in the order of these fields
// changes what each row means.
struct TrackingRecords::Event {
  Name id;
  // Of what the sender knows.
  Keys takes;
  // Fact bits joined with |; 0 adds none.
  unsigned facts = 0;
  // Called after the facts are in. It may overwrite them, and returning false keeps the record
  // from being sent.
  Completion complete = nullptr;
  // Without these nothing is told.
  Keys needs = {};
  // Has GAME_BALANCE tracked after this event, for purchases that change what the player owns.
  bool thenBalance = false;
};

// Each row reads: id, keys taken, facts, completion, needed keys, balance afterwards.
// GAME_TUTORIALSKIP, for example, takes STEP_NUM, adds no facts, and is dropped without that key.
// SOCIAL_ASKGIFT and SOCIAL_INVITE have no row because socialSendgift() pushes them itself; an
// event sent through trackEvent() needs a row here or a builder set elsewhere, or it throws.
const std::vector<TrackingRecords::Event> TrackingRecords::EVENTS = {
    {Track::GAME_START, ALL, DEVICE | ROUND | PLACE | COINS},
    {Track::GAME_END, ALL, ROUND | PLACE | COINS, &TrackingRecords::roundEnd},
    {Track::GAME_POWERUP, NOTHING, ROUND | PLACE | COINS_TEXT, &TrackingRecords::gamePowerup},
    {Track::GAME_BALANCE, ALL, 0, &TrackingRecords::gameBalance},
    {Track::LEVELUP, NOTHING, PLACE | ROUND | COINS},
    {Track::GAME_TUTORIALSTEP, {Track::STEP_NUM}},
    {Track::GAME_TUTORIALSKIP, {Track::STEP_NUM}, 0, nullptr, {Track::STEP_NUM}},
    {Track::GAME_ITEMUNLOCK, ALL, LEVEL | PRESTIGE, &TrackingRecords::gameItemunlock},
    {Track::GAME_BONUSREADY, ALL, 0, &TrackingRecords::gameBonusready},
    {Track::GAME_STOREBUY, ALL, 0, nullptr, {}, true},
    {Track::GAME_ITEMBUY, ALL, 0, nullptr, {}, true},
    {Track::GAME_BONUS, ALL, ROUND | PLAYER | LEVEL | ROOM | COINS_TEXT},

    {Track::APP_INIT_START, ALL, DEVICE},
    {Track::APP_INIT_END, ALL, DEVICE},
    {Track::APP_INIT_PLAY, ALL, DEVICE},
    {Track::APP_TITLESCREEN_START, ALL, ZIRU | DEVICE},
    {Track::APP_MAPSCREEN_START, ALL, ZIRU | DEVICE},
    {Track::APP_MISC_EVENT, NOTHING, PLAYER},
    {Track::APP_CONFIG, ALL},
    {Track::APP_ITEM_SHOWED, ALL, PRESTIGE},
    {Track::APP_ITEM_CLICKED, ALL, PLAYER | LEVEL | ROOM},
    {Track::APP_ITEMLOAD_START, ALL},
    {Track::APP_ITEMLOAD_END, ALL, LEVEL | PRESTIGE},
    {Track::APP_POPUP_SHOWED, ALL, LEVEL | PRESTIGE, &TrackingRecords::appPopupShowed, {Track::POPUP_CD}},
    {Track::APP_POPUP_CLICKED,
     ALL,
     LEVEL | PRESTIGE,
     &TrackingRecords::appPopupClicked,
     {Track::POPUP_CD, Track::CLICK_CD}},
    {Track::APP_ERROR, {Track::ERROR_CD, Track::ERROR_DESC}, 0, nullptr, {Track::ERROR_CD}},
    {Track::SESSION_DATA, NOTHING, 0, &TrackingRecords::sessionData},
    {Track::ABTEST_GROUP, ALL},
    {Track::TASK_START, ALL},
    {Track::TASK_UPDATE, ALL},
    {Track::TASK_END, ALL},

    {Track::SOCIAL_CONNECT_START, ALL, PLACE},
    {Track::SOCIAL_CONNECT, ALL, DEVICE | LEVEL | PRESTIGE, &TrackingRecords::socialConnect},
    {Track::SOCIAL_CONNECT_APPLE, ALL, DEVICE | LEVEL | PRESTIGE, &TrackingRecords::socialConnectApple},
    {Track::SOCIAL_CLICK, ALL, LEVEL | PRESTIGE},
    {Track::SOCIAL_SENDGIFT, NOTHING, 0, &TrackingRecords::socialSendgift, {Track::GIFT_ID, "to"}},
    {Track::SOCIAL_RECEIVEGIFT, ALL, PLACE, nullptr, {Track::GIFT_ID, "from"}},
    {Track::SOCIAL_SHARE, ALL, DEVICE | LEVEL | ROOM, nullptr, {Track::SHARE_TYPE_CD}},
};

void TrackingRecords::onCreated() {
  for (const Event& event : EVENTS) {
    // The reference to the row stays valid because EVENTS is static and constant. The builder also
    // holds a plain this, so these records must live as long as the tracker may call it.
    _services.tracking.setBuilder(event.id,
                                  [this, &event](Name, const rt::Value& told) { build(event, told); });
  }
  _services.bus.on<&TrackingRecords::onPlay>(NotificationType::APP_INIT_PLAY, *this);
}

// The order decides who wins when a key is written twice: the shared facts replace what the sender
// told, and the completion replaces both.
void TrackingRecords::build(const Event& event, const rt::Value& told) {
  for (const std::string_view key : event.needs)
    if (!told[key]) return;
  // A sender who told nothing still gets a record, which starts empty and is filled by the facts
  // and the completion.
  rt::Value payload = event.takes == ALL && told.isObject() ? told : rt::Value::object();
  if (event.takes != ALL)
    for (const std::string_view key : event.takes) payload.set(key, told[key]);
  addFacts(event.facts, payload);
  // Has to follow addFacts(), as roundEnd() reads the EPISODE_ID put there. A false also skips the
  // balance below.
  if (event.complete && !(this->*event.complete)(payload, told)) return;
  _services.tracking.push(event.id, payload);
  // Goes through trackEvent() so that the balance gets its own row's builder. That row doesn't ask
  // for a balance in turn, so this ends after one step.
  if (event.thenBalance) _services.tracking.trackEvent(Track::GAME_BALANCE);
}

// ---- What many events tell

int TrackingRecords::attempts() {
  // A profile must exist; addFacts() makes sure of that before it asks.
  const User& user = *User::current();
  return user.services().record.getAttemptsForLevel(UserUtil::indexFromNumericId(user.getCurrentNumericId()),
                                                    user.services().questions.epicFiestaMapEvent(),
                                                    user.currentGame());
}

void TrackingRecords::addFacts(unsigned facts, rt::Value& payload) const {
  // This group, DEVICE and PRESTIGE stand before the check for a profile, because they don't
  // depend on one.
  if (facts & ZIRU) payload.set("ziru", OrvoMobile::deviceInfo()["ziru"]);
  if (facts & DEVICE) {
    payload.set(Track::DEVICE_FAMILY, _services.device.maker());
    payload.set(Track::DEVICE_OS, _services.device.system());
    payload.set(Track::TOTAL_MEMORY, _services.device.memoryUsed());
    payload.set(Track::APP_VERSION, GameConfig::VERSION);
  }
  if (facts & PRESTIGE) payload.set(Track::PRESTIGE_ID, 0);
  // Before there is a profile, its facts are missing.
  const User* user = User::current();
  if (!user) return;
  if (facts & LEVEL) payload.set(Track::LEVEL_CD, user->services().record.currentLevel());
  if (facts & ROOM) {
    const std::string room = _services.tracking.roomId();
    payload.set(Track::EPISODE_ID, room);
    payload.set(Track::ROOM_VER, Track::getRoomVer(room));
  }
  if (facts & ROUND) payload.set(Track::GAME_ID, attempts());
  if (facts & PLAYER) {
    payload.set(Track::AGE_ID, user->get_user_age_filtered());
    // True exactly when the filtered age is 0.
    payload.set(Track::UNDERAGE_ID, user->get_user_age_filtered() == 0);
    payload.set(Track::FIRST_BUILD_ID, user->firstBuild);
    payload.set(Track::LAST_BUILD_ID, user->lastBuild);
    payload.set(Track::BUILD_COUNT, user->buildsPlayed);
    payload.set(Track::UA_BUILD_COUNT, user->buildsAsUnderage);
  }
  if (facts & COINS) payload.set(Track::HARD_CURRENCY_BALANCE, user->lollipops());
  // Some rows ask for the number and others for the text, under the same key.
  if (facts & COINS_TEXT) payload.set(Track::HARD_CURRENCY_BALANCE, coinsText());
}

void TrackingRecords::addEnergy(rt::Value& payload) const {
  const int energy = _services.questions.globalEnergy();
  // A negative answer means that there is no energy to tell of, and then the costume is left out
  // as well.
  if (energy < 0) return;
  payload.set(Track::GLOBAL_ENERGY_BAL, energy);
  payload.set(Track::COSTUME_ID, _services.questions.costumes()["worn"]);
}

// ---- Levels

bool TrackingRecords::roundEnd(rt::Value& payload, const rt::Value&) {
  TrackingManager& tracking = _services.tracking;
  payload.set(Track::LEVEL_NUMERIC_ID, User::current()->currentLevelId());
  const Board* board = _services.board();
  // Without a board the record goes out with what it has so far, and the booster counts stay for
  // the next record.
  if (!board) return true;
  // On a side map the next level is chosen by now.
  const GameQuestions& questions = _services.questions;
  // Replaces the GAME_ID that the ROUND facts wrote. The attempts are looked up by the game of the
  // board just played, not by the level that is chosen now.
  if (const int event = questions.epicFiestaMapEvent(); event != 0 && board->level())
    payload.set(Track::GAME_ID,
                User::current()->services().record.getAttemptsForLevel(0, event, board->level()->game));
  const MatchManager& rules = board->rules();
  // onFailGame() sets only lose or quit, so a win has to be entered before lastEndType() is read
  // below.
  if (rules.gameState() == GameState::GAME_COMPLETE) tracking.setEndType(Track::WIN);
  const bool isWon = tracking.lastEndType() == Track::WIN;
  payload.set(Track::GAME_END_TYPE, tracking.lastEndType());
  if (!GameConfig::SCORE_REMOVAL_ENABLED) {
    payload.set(Track::STARS_WON, board->getStars());
    payload.set(Track::SCORE, board->score());
  }
  payload.set(Track::MOVES, rules.move());
  payload.set(Track::COMBINATIONS, board->combinations);
  payload.set(Track::MOVES_LEFT, rules.move() - board->combinations);
  addGoals(*board, payload);
  addMatches(*board, payload);
  // Reads and clears each count in one step, so the next level starts from 0. Kinds that weren't
  // used are told as 0.
  for (auto& [kind, count] : _boostersUsed) payload.set(kind, std::exchange(count, 0));

  // The win has opened the fiesta's next level already.
  if (isWon && questions.inEpicFiestaMap() && questions.isEpicFiestaRunning()) {
    // From "EF3_8" the part up to the stroke is "EF3_" and the number is 8, so the record names
    // "EF3_7", the level that was won. ROOM_VER keeps the value that addFacts() found.
    const std::string room = payload[Track::EPISODE_ID].text();
    const size_t stroke = room.find('_');
    const int next = std::atoi(room.c_str() + stroke + 1);
    payload.set(Track::EPISODE_ID, rt::join(room.substr(0, stroke + 1), next - 1));
  }
  // What was still missing is told only for a level that wasn't won.
  if (isWon) return true;
  rt::Value left = rt::Value::list();
  for (const std::string& piece : rules.getRemainingRequirementItems()) left.push(piece);
  payload.set(Track::REMAINING_ITEMS, left);
  return true;
}

// How much of each is reached, in percent. 29 of 100 are 28 there, as in the analysts' older records.
void TrackingRecords::addGoals(const Board& board, rt::Value& payload) const {
  for (size_t i = 0; i < board.goals.size(); ++i) {
    // Keys count from 1, so the first goal writes g1 and g_start1. A start of 40 with 10 now gives
    // a share of 0.25 and g1 = 25. A start of 0 gives 0 without a division, and a negative value
    // on either side leaves g_start out.
    const int start = board.goals[i]->start_value, now = board.goals[i]->current_value;
    const bool isCounted = start >= 0 && now >= 0;
    const double share = start > 0 && isCounted ? std::round(100.0 * now / start) / 100 : 0;
    payload.set(rt::join('g', i + 1), static_cast<int>(share * 100));
    if (isCounted) payload.set(rt::join("g_start", i + 1), start);
  }
}

void TrackingRecords::addMatches(const Board& board, rt::Value& payload) const {
  const auto count = [&board](MatchType type) {
    const auto place = static_cast<size_t>(type);
    // The collector may be shorter than the list of match types; a type beyond its end counts as
    // 0.
    return place < board.matchCollector().size() ? board.matchCollector()[place] : 0;
  };
  // Rows and columns of four are added up: two rows and one column give match_4 = 3. A sum of 0 is
  // left out of the record.
  const std::pair<const char*, int> matches[] = {
      {"match_4", count(MatchType::MATCH_4_ROW) + count(MatchType::MATCH_4_COLUMN)},
      {"match_5", count(MatchType::MATCH_5)}};
  for (const auto& [name, made] : matches)
    if (made > 0) payload.set(name, made);
}

bool TrackingRecords::gamePowerup(rt::Value& payload, const rt::Value& told) {
  const GameQuestions& questions = _services.questions;
  // The sender's item comes first; the current booster stands in when none was named.
  const std::string item = told[Track::ITEM_ID] ? told[Track::ITEM_ID].text() : questions.currentBooster();
  // Leaves before the count below, so unlimited boosters are neither told nor added to the level's
  // sums.
  if (questions.isBoosterUnlimited(item)) return false;
  payload.set(Track::ITEM_ID, item);
  for (const char* key : {Track::ITEM_BALANCE, Track::ITEM_QTY, "type_cd"}) payload.set(key, told[key]);
  addEnergy(payload);
  // Counts only the kinds that _boostersUsed starts with: ingame, postgame and pregame. Looking
  // the kind up with find() keeps others from adding new keys, which roundEnd() would write into
  // its record.
  if (const auto used = _boostersUsed.find(told["type_cd"].text()); used != _boostersUsed.end())
    ++used->second;
  return true;
}

bool TrackingRecords::gameItemunlock(rt::Value& payload, const rt::Value& told) {
  // onEpisodeUnlocked() sends no values, so the unlocked level is filled in here. A sender with a
  // record of its own has to name the item.
  if (!told.isObject()) payload.set(Track::ITEM_ID, User::current()->unlockedLevel());
  return true;
}

bool TrackingRecords::gameBonusready(rt::Value& payload, const rt::Value&) {
  payload.set(Track::LEVEL_CD, User::current()->getLevel());
  return true;
}

// ---- What the player owns

void TrackingRecords::onPlay() {
  // Must be set before the owed balance is tracked, or gameBalance() would only note it as owed
  // again.
  _hasBegun = true;
  // Several early requests leave a single debt, so one balance goes out however often it was asked
  // for. Clearing the flag in the same step keeps a later call from repeating it.
  if (std::exchange(_owesBalance, false)) _services.tracking.trackEvent(Track::GAME_BALANCE);
}

bool TrackingRecords::gameBalance(rt::Value& payload, const rt::Value&) {
  if (!_hasBegun) {
    // Withholds the record but remembers that it was wanted; what the sender told isn't kept.
    _owesBalance = true;
    return false;
  }
  const GameQuestions& questions = _services.questions;
  payload.set(Track::HARD_CURRENCY_BALANCE, coinsText());
  const rt::Value boosters = questions.boosters(), pregame = questions.pregameBoosters();
  rt::Value owned = rt::Value::object();
  for (const std::string_view type : BoosterType::NEW_STORABLE_BOOSTERS) {
    // The two kinds of boosters are kept in separate records, so the kind decides where the amount
    // is read. Each type in the list gets an entry.
    const bool isPregame = BoosterType::boosterKind(type) == "pregame_booster";
    owned.set(type, (isPregame ? pregame : boosters)[type].integer());
  }
  // A complete costume is told in addition to its parts: with two parts, "costume_witch_hat",
  // "costume_witch_shoes" and "costume_witch" make three entries of 1.
  for (const auto& [costume, state] : questions.costumes()["owned"].members()) {
    for (const rt::Value& part : state["parts"].items()) owned.set(costumeKey(costume, rt::toText(part)), 1);
    if (state["isComplete"]) owned.set(costumeKey(costume), 1);
  }
  // Counts the entries of the object, not the amounts: a booster owned five times adds one.
  payload.set(Track::JSON_SIZE_OF_ITEMS, static_cast<int>(owned.size()));
  payload.set(Track::JSON_ITEMS_BALANCE, owned);
  if (GameConfig::SCORE_REMOVAL_ENABLED)
    payload.set(Track::STAR_BALANCE, User::current()->user_stats.starAmount);
  addEnergy(payload);
  if (questions.mysteryTowerPrices()) payload.set(Track::MYSTERY_TOWER_KEY_BAL, questions.mysteryTowerKeys());
  return true;
}

// ---- Popups

bool TrackingRecords::isPopupTracked(std::string_view name) {
  // Both sides are lowered before the search, so "NewSTOREPOPUP2" is tracked because it holds
  // "storepopup".
  const std::string given = rt::lowerCase(name);
  return std::any_of(std::begin(POPUPS_TOTRACK), std::end(POPUPS_TOTRACK), [&given](std::string_view popup) {
    return given.find(rt::lowerCase(popup)) != std::string::npos;
  });
}

bool TrackingRecords::appPopupShowed(rt::Value&, const rt::Value& told) {
  const std::string popup = told[Track::POPUP_CD].text();
  // Checked before the crash reports are told, so popups outside the list leave no trace there
  // either.
  if (!isPopupTracked(popup)) return false;
  _services.crashes.pushPopupStringId(popup);
  return true;
}

bool TrackingRecords::appPopupClicked(rt::Value&, const rt::Value& told) {
  const std::string popup = told[Track::POPUP_CD].text();
  if (!isPopupTracked(popup)) return false;
  // Notes the popup, the click and the product for the crash reports; the record itself needs
  // nothing more than the row's facts.
  _services.crashes.pushClickId(popup, told[Track::CLICK_CD].text(), told[Track::PRODUCT_SKU].text());
  return true;
}

// ---- The device and the session

bool TrackingRecords::sessionData(rt::Value& payload, const rt::Value& told) {
  const VersionChangeNotifier* versions = _services.versions();
  // A first installation is asked about before a changed version, so it is told as "IN" even if
  // both hold. No notifier and no change both give "NONE".
  payload.set(Track::SESSION_TYPE, !versions                    ? "NONE"
                                   : versions->isInstalled()    ? "IN"
                                   : versions->versionChanged() ? "UP"
                                                                : "NONE");
  // Asked once, so the facts below come from the same reading of the phone.
  const rt::Value phone = OrvoMobile::deviceInfo();
  const std::pair<const char*, rt::Value> facts[] = {
      {Track::BACKEND_ID, told[Track::BACKEND_ID]},
      {Track::TOKEN_ID, told[Track::TOKEN_ID]},
      // Only of those who let themselves be followed.
      {Track::ADVERTISER_ID, phone["idfaIsEnabled"] ? phone["idfa"] : rt::Value()},
      {Track::SOURCE, _services.questions.launchSource()},
      {Track::LOCALE, GameConfig::language},
      {"connection_type", phone["connectionType"]},
      {"ziru", phone["ziru"]},
      {Track::ABI, phone["abi"]}};
  // Empty facts are left out. That is how the advertiser's id disappears when the phone doesn't
  // allow it.
  for (const auto& [name, fact] : facts)
    if (fact) payload.set(name, fact);
  return true;
}

// ---- Friends

rt::Value TrackingRecords::room() const {
  // The test map gets the number 0 instead of a room's text.
  return _services.screen() == ScreenID::MAP_TEST_SCREEN ? rt::Value(0) : _services.tracking.roomId();
}

bool TrackingRecords::socialConnect(rt::Value& payload, const rt::Value& told) {
  const rt::Value me = _services.questions.socialUser();
  // An invitation that the sender names keeps its own reference; otherwise the connection counts
  // as automatic.
  if (!told[Track::LAST_INVITE_REQUEST_ID]) payload.set(Track::SOCIAL_REF, "automatic");
  payload.set(Track::NETWORK_ID, "FB");
  payload.set(Track::FACEBOOK_ID, me["id"]);
  payload.set(Track::USER_NAME, rt::join(me["firstName"].text(), ' ', me["lastName"].text()));
  payload.set(Track::AGE_RANGE, me["ageRange"]);
  // Only the first letter is told, in capitals: "female" becomes "F". substr() from 0 is valid on
  // an empty text, which is then told as null.
  const std::string gender = StringUtil::toUpperCase(me["gender"].text()).substr(0, 1);
  payload.set(Track::USER_GENDER, gender.empty() ? rt::Value(nullptr) : rt::Value(gender));
  payload.set(Track::USER_EMAIL, me["email"]);
  // The event's row doesn't ask for ROOM, so the room is set here, where room() can treat the test
  // map apart.
  payload.set(Track::EPISODE_ID, room());
  return true;
}

bool TrackingRecords::socialConnectApple(rt::Value& payload, const rt::Value&) {
  payload.set(Track::SOCIAL_REF, "automatic");
  // The network and its id are asked for only once GS is initialised. Before that the record goes
  // out without the two keys, while a missing answer afterwards is told as empty text.
  if (gs::GS::isInitialized()) {
    payload.set(Track::NETWORK_ID, gs::GS::api().socialNetwork().value_or(""));
    payload.set(Track::SIWA_ID, gs::GS::api().socialNetworkId().value_or(""));
  }
  payload.set(Track::EPISODE_ID, room());
  return true;
}

// One event for each friend, and another for who doesn't play yet.
bool TrackingRecords::socialSendgift(rt::Value&, const rt::Value& told) {
  const GameQuestions& questions = _services.questions;
  const bool asks = told[Track::GIFT_ID].text() == "request_life";
  const rt::Value& to = told["to"];
  // A single receiver is treated as a list of one, so both forms take the same path. The row's
  // needs have already made sure that there is a receiver.
  for (const rt::Value& friendId : to.isList() ? to.items() : rt::Value::List{to}) {
    const auto tell = [&](Name id) {
      // Each call makes a new record, because a pushed one may not be changed afterwards. A
      // request for a life keeps what the sender told and adds the device; a gift starts empty.
      rt::Value payload = asks ? told.clone() : rt::Value::object();
      addFacts(asks ? PLACE | DEVICE : PLACE, payload);
      payload.set(Track::GIFT_ID, told[Track::GIFT_ID]);
      payload.set(Track::RECIPIENT_ID, friendId);
      payload.set(Track::REQUEST_ID, questions.socialUser()["id"]);
      _services.tracking.push(id, payload);
    };
    tell(asks ? Track::SOCIAL_ASKGIFT : Track::SOCIAL_SENDGIFT);
    // A gift to two friends, one of whom lacks the game, makes three records: two gifts and one
    // invitation.
    if (!questions.hasFriendInstalled(friendId.text())) tell(Track::SOCIAL_INVITE);
  }
  // The records are out already, so build() must not push its own.
  return false;
}

}  // namespace match
