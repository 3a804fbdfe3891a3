#include "features/costumes/CostumeManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/costumes/CollectingPerk.h"
#include "features/profile/GameOwner.h"
#include "features/profile/User.h"
#include "gs/GS.h"
#include "gs/id/IdentityManager.h"
#include "model/Board.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

constexpr std::string_view CURRENT = "current", COSTUMES = "costumes", OWNER = "owner",
                           LAST_PARTS = "lastPartsGranted", FTUE = "ftue", WORN = "current_costume",
                           UNSEEN_GIFT = "unseenGift";

// By their names in what is kept.
constexpr std::pair<std::string_view, std::string_view> TAUGHT[] = {
    {"shown_ftue", CostumeManager::FTUE_COSTUME_TUTORIAL},
    {"shown_part_earn_tutorial", CostumeManager::TUTORIAL_EARN_COSTUME},
    {"shown_costume_complete_tutorial", CostumeManager::TUTORIAL_COMPLETE_COSTUME}};

const rt::Value& config() {
  return ModelManager::instance().data(ModelManager::COSTUME_CONFIG);
}

// A part of a record that always is an object.
rt::Value objectIn(rt::Value& record, std::string_view key) {
  if (!record[key].isObject()) record.set(key, rt::Value::object());
  return record[key];
}

bool contains(const rt::Value& list, const rt::Value& item) {
  return std::find(list.items().begin(), list.items().end(), item) != list.items().end();
}

// On the boss's map nobody wins a level twice, and the last one leads nowhere.
bool hasOpenedNext(const LevelDef& level, int unlockedBefore, const GameQuestions& questions) {
  if (level.event != 0 && level.event == questions.grulokEvent())
    return level.game < questions.grulokLevelCount();
  return level.numericId >= unlockedBefore;
}

// As the others see this player on a board.
void showOthers(const std::string& costume) {
  if (!gs::GS::isInitialized()) return;
  const auto identity = gs::GS::api().service<gs::IdentityManager>();
  const rt::Value known = identity->displayData();
  if (known[WORN].text() == costume) return;
  rt::Value data = known.clone();
  data.set(WORN, costume.empty() ? rt::Value(nullptr) : rt::Value(costume));
  identity->changeDisplayData(
      data, [](const rt::Value&) {}, [](const gs::APIError&) {});
}

}  // namespace

CostumeManager::CostumeManager(const Services& services)
    : _services(services),
      _energy(rt::make<GlobalEnergyManager>(
          GlobalEnergyManager::Services{services.bus, services.timers, services.questions, services.user})),
      _random(static_cast<int32_t>(services.timers.clock().epochMilliseconds() % RandomUtil::MODULUS)) {}

CostumeManager::~CostumeManager() = default;

void CostumeManager::init() {
  if (!GameConfig::COSTUMES_ENABLED) return;
  if (const int level = ModelManager::instance().data(ModelManager::GAME_CONFIG)["minCostumeLevel"].integer())
    _minLevel = level;
  makeCostumes(config());
  _enabled = config()[_services.user.isPayer() ? "payer" : "nonpayer"].boolean();
  updateDataFromServer();
  std::erase_if(_costumes, [](const auto& each) { return !each->enable && !each->isCompleteOrHasPart(); });
  _energy->init(_minLevel);
  // Who can't wear them yet is given them nevertheless.
  joinLedger();
  _services.bus.on(NotificationType::GS_STATE_CHANGED, *this, [this](rt::Event&) {
    updateDataFromServer();
    store();
    _services.bus.dispatchEventWith(NotificationType::COSTUME_UPDATE);
  });
  if (!_enabled) return;
  // The last run has ended before the player saw it.
  if (Perk* perk = wornPerk(); perk && _data[UNSEEN_GIFT].boolean()) perk->setHasPerkToShow(true);
  if (_energy->isFirstTime()) _taught.remove(TUTORIAL_COMPLETE_COSTUME);
  answerQuestions();
  _services.bus.on<&CostumeManager::onFailGame>(NotificationType::FAIL_GAME, *this);
  syncData();
}

void CostumeManager::makeCostumes(const rt::Value& config) {
  rt::Value kept = objectIn(_data, COSTUMES);
  const rt::Value& perks = ModelManager::instance().data(ModelManager::PERKS_CONFIG)["perks"];
  for (const rt::Value& entry : config[COSTUMES].items()) {
    const auto costume = rt::make<Costume>(entry, objectIn(kept, entry["id"].text()));
    _perks.emplace_back(costume.get(), Perk::make(*this, *costume, perks));
    _costumes.push_back(costume);
  }
}

void CostumeManager::answerQuestions() {
  GameQuestions& questions = _services.questions;
  questions.areCostumesOpen.answer(*this, [this] { return minLevelCompleted(); });
  questions.equippedCostume.answer(*this, [this] {
    const Costume* worn = getEquipedCostume();
    return worn ? worn->assetName() : std::string();
  });
  questions.costumes.answer(*this, [this] { return figures(); });
}

// On the fiesta's map the other number is that map's.
bool CostumeManager::minLevelCompleted() const {
  return _enabled && _services.user.unlockedLevelIdPure() >= _minLevel;
}

// ---- The collection

Costume* CostumeManager::getCostume(std::string_view id) const {
  const auto found =
      std::find_if(_costumes.begin(), _costumes.end(), [&](const auto& each) { return each->id == id; });
  return found == _costumes.end() ? nullptr : found->get();
}

int CostumeManager::totalEarnedParts() const {
  int parts = 0;
  for (const auto& costume : _costumes) parts += static_cast<int>(costume->currentParts().size());
  return parts;
}

rt::Value CostumeManager::figures() const {
  rt::Value owned = rt::Value::object();
  for (const auto& costume : _costumes) {
    rt::Value parts = rt::Value::list();
    for (int part : costume->currentParts()) parts.push(part);
    owned.set(costume->id, rt::Value::object({{"parts", parts},
                                              {"isComplete", costume->isComplete()},
                                              {"charges", costume->currentCharges()},
                                              {"mostCharges", costume->totalCharges}}));
  }
  rt::Value figures = rt::Value::object({{"owned", owned}});
  if (const Costume* worn = getEquipedCostume()) {
    figures.set("worn", worn->id);
    figures.set("charge", _chargesAtStart < 0 ? worn->currentCharges() : _chargesAtStart);
  }
  return figures;
}

// ---- What is worn

void CostumeManager::equipCostume(std::string_view id) {
  const Costume* costume = getCostume(id);
  const bool isWorn = costume && costume->isComplete();
  _data.set(CURRENT, isWorn ? costume->id : "");
  // Nobody is told any more that they have it.
  if (isWorn && _lastEarned["id"].text() == costume->id) setLastEarnedSeen();
  syncData();
  _services.bus.dispatchEventWith(NotificationType::COSTUME_UPDATE);
}

Costume* CostumeManager::getEquipedCostume() const {
  return _enabled ? getCostume(_data[CURRENT].text()) : nullptr;
}

Perk* CostumeManager::perkOf(const Costume& costume) const {
  const auto found =
      std::find_if(_perks.begin(), _perks.end(), [&](const auto& each) { return each.first == &costume; });
  return found == _perks.end() ? nullptr : found->second.get();
}

Perk* CostumeManager::wornPerk() const {
  const Costume* worn = getEquipedCostume();
  return worn ? perkOf(*worn) : nullptr;
}

bool CostumeManager::hasPerkToShow() const {
  const Perk* perk = wornPerk();
  return perk && perk->hasPerkToShow();
}

// ---- What it takes to help

bool CostumeManager::hasEnoughEnergy(const Costume& costume) const {
  return _energy->globalEnergyEnabled() ? _energy->amountEnergy() >= costume.globalEnergy
                                        : costume.currentCharges() > 0;
}

bool CostumeManager::payForPerk(Costume& costume, const rt::Value& gift) {
  if (!hasEnoughEnergy(costume)) return false;
  const bool hasEnergy = _energy->globalEnergyEnabled();
  rt::Value contents = gift.clone();
  if (!hasEnergy)
    contents.set("costume_charge:" + costume.id, -1);
  else if (!_energy->infiniteEnergy())
    contents.set("global_energy", -costume.globalEnergy);
  if (!_services.ledger.exchange(contents, "earn")) return false;
  if (hasEnergy) _isEmptinessTold = false;
  return true;
}

// ---- What players are taught

bool CostumeManager::canShowFTUEPopUp() const {
  return !_taught.has(FTUE_COSTUME_TUTORIAL) && minLevelCompleted() && _services.isCostumePromised();
}

bool CostumeManager::canShowPartTutorial() const {
  return !_taught.has(TUTORIAL_EARN_COSTUME) && totalEarnedParts() == 1;
}

bool CostumeManager::canShowcostumeCompleteTutorial() const {
  const Costume* first = getCostume(config()["FTUE"]["costumeId"].text());
  return !_taught.has(TUTORIAL_COMPLETE_COSTUME) && first && first->isComplete();
}

bool CostumeManager::canShowEnergyTutorial() const {
  const Costume* worn = getEquipedCostume();
  return _energy->globalEnergyEnabled() && !_energy->isTutorialShown() && worn && !hasEnoughEnergy(*worn);
}

// One that the player doesn't see to its end, or that can't begin, doesn't come again either.
void CostumeManager::startTutorial(std::string_view id) {
  if (id == TUTORIAL_MORE_ENERGY_COSTUME) {
    if (_energy->isTutorialShown()) return;
    _energy->setTutorialShown();
  }
  if (_taught.has(id)) return;
  _taught.set(id, true);
  store();
  _services.bus.dispatchEventWith(NotificationType::TUTORIAL_EVENT, false, id);
}

// ---- In a level

void CostumeManager::levelWon(const LevelDef& level, int, int unlockedBefore) {
  if (CollectingPerk* perk = collectingPerk()) perk->endLevel();
  Perk* perk = wornPerk();
  const bool hasGiven =
      perk && perk->on({.trigger = PerkTrigger::WIN,
                        .level = &level,
                        .isNewLevel = hasOpenedNext(level, unlockedBefore, _services.questions)});
  if (!hasGiven) return;
  _data.set(UNSEEN_GIFT, true);
  store();
}

void CostumeManager::giftSeen(Perk& perk) {
  perk.setHasPerkToShow(false);
  if (!_data.has(UNSEEN_GIFT)) return;
  _data.remove(UNSEEN_GIFT);
  store();
}

void CostumeManager::onFailGame() {
  if (CollectingPerk* perk = collectingPerk()) perk->endLevel();
  if (Perk* perk = wornPerk()) perk->on({.trigger = PerkTrigger::LOSS});
}

// In the level, not before it.
void CostumeManager::boosterUsed(std::string_view id) {
  if (BoosterType::boosterKind(id) == "pregame_booster") return;
  Perk* perk = wornPerk();
  if (perk && perk->on({.trigger = PerkTrigger::BOOSTER_USED, .booster = id}) && showPerk)
    showPerk(*perk, {});
}

void CostumeManager::attemptStarts(const LevelDef& level) {
  if (CollectingPerk* perk = collectingPerk()) perk->setColorTable(level);
}

void CostumeManager::startIsTold() {
  _chargesAtStart = -1;
  _isStartTold = true;
}

void CostumeManager::multiplyBoosters(Board& board) {
  _isStartTold = false;
  _chargesAtStart = -1;
  Perk* perk = wornPerk();
  if (!perk || perk->trigger() != PerkTrigger::BOARD) return;
  const std::string& booster = perk->def().booster;
  const int more = static_cast<int>(perk->def().amount) - 1;
  const bool isChosen = std::any_of(board.pregameBoosters.begin(), board.pregameBoosters.end(),
                                    [&](const rt::Value& each) { return each["type"].text() == booster; });
  const int charges = perk->costume().currentCharges();
  if (more <= 0 || !isChosen || !perk->on({.trigger = PerkTrigger::BOARD})) return;
  _chargesAtStart = charges;
  for (int i = 0; i < more; ++i)
    board.pregameBoosters.push_back(
        rt::Value::object({{"type", booster}, {"reward", true}, {"ignoreTrack", true}}));
}

int CostumeManager::extraMoves() {
  Perk* perk = wornPerk();
  const int charges = perk ? perk->costume().currentCharges() : 0;
  if (!perk || !perk->on({.trigger = PerkTrigger::EXTRA_MOVES, .booster = "plus_extra_moves"})) return 0;
  if (!_isStartTold) _chargesAtStart = charges;
  return static_cast<int>(perk->def().amount);
}

CollectingPerk* CostumeManager::collectingPerk() const {
  return dynamic_cast<CollectingPerk*>(wornPerk());
}

// While its gift is on the way it is asked how much that is.
CollectionPerk* CostumeManager::collectionPerk() const {
  CollectingPerk* perk = collectingPerk();
  return perk && (perk->isGivingPrize() || perk->charges() > 0) ? perk : nullptr;
}

// ---- What is kept, here and for the player's other devices

void CostumeManager::updateDataFromServer() {
  const rt::Value& shared = _services.user.user_stats.costume_data;
  const std::string owner = gameOwner(), before = _data[OWNER].text();
  _data.set(OWNER, owner);
  const bool isAnother = !before.empty() && owner != before;
  if (isAnother) {
    // What the player before has won is with their account.
    for (const auto& [id, kept] : _data[COSTUMES].members())
      rt::Value(kept).set(Costume::PARTS, rt::Value::list());
  }
  for (const auto& [id, state] : shared[COSTUMES].members()) {
    rt::Value mine = _data[COSTUMES][id][Costume::PARTS];
    if (!getCostume(id) || !mine.isList()) continue;
    for (const rt::Value& part : state[Costume::PARTS].items())
      if (!contains(mine, part.integer())) mine.push(part.integer());
  }
  if (!isAnother) return;
  const Costume* worn = getCostume((owner.empty() ? _data : shared)[CURRENT].text());
  _data.set(CURRENT, worn && worn->isComplete() ? worn->id : "");
}

rt::Value CostumeManager::lastPartsGranted() const {
  const rt::Value& last = _services.user.user_stats.costume_data[LAST_PARTS];
  return last.isList() ? last : rt::Value::list();
}

void CostumeManager::syncData() {
  store();
  rt::Value& shared = _services.user.user_stats.costume_data;
  if (!shared.isObject()) shared = rt::Value::object();
  bool isNews = shared[CURRENT].text() != _data[CURRENT].text();
  rt::Value costumes = objectIn(shared, COSTUMES);
  for (const auto& [id, state] : _data[COSTUMES].members()) {
    rt::Value known = objectIn(costumes, id);
    if (!known[Costume::PARTS].isList()) known.set(Costume::PARTS, rt::Value::list());
    if (!known.has("charges")) known.set("charges", state["charges"]);
    rt::Value parts = known[Costume::PARTS];
    for (const rt::Value& part : state[Costume::PARTS].items()) {
      if (contains(parts, part)) continue;
      parts.push(part);
      isNews = true;
    }
  }
  shared.set(CURRENT, _data[CURRENT]);
  showOthers(_data[CURRENT].text());
  if (isNews) _services.user.syncStats();
}

rt::Value CostumeManager::persist(std::string_view) {
  rt::Value blob = rt::Value::object(
      {{"costume_data", _data}, {"granted", _granted.values}, {"showNoMoreChargeId", _emptyCostume}});
  for (const auto& [key, tutorial] : TAUGHT) blob.set(key, _taught.has(tutorial));
  return blob;
}

void CostumeManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob["costume_data"].isObject()) _data = blob["costume_data"].clone();
  for (const auto& [key, tutorial] : TAUGHT)
    if (blob[key]) _taught.set(tutorial, true);
  if (blob["granted"].isObject()) _granted.values = blob["granted"].clone();
  _emptyCostume = blob["showNoMoreChargeId"].text();
}

// ---- For developers

// The copy for other devices goes too, or it would bring everything back.
void CostumeManager::resetCostumes() {
  for (const auto& costume : _costumes) costume->reset();
  _services.user.user_stats.costume_data = rt::Value::object();
  _lastEarned = {};
  unEquipCostume();
}

void CostumeManager::resetTutorial() {
  _taught.clear();
  _data.set(FTUE, rt::Value::object());
  store();
}

}  // namespace match
