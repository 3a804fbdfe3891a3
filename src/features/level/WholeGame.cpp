#include "features/level/WholeGame.h"

#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "controller/GameController.h"
#include "features/ads/AdMediationManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/events/LiveFeatures.h"
#include "features/lives/LifeManager.h"
#include "features/medal/MOELManager.h"
#include "features/stars/StarManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/store/popups/FlashSaleSlider.h"
#include "features/tracking/TrackingManager.h"
#include "features/tuning/VLRDynamicTuningServicesAPI.h"
#include "features/tutorial/TutorialManager.h"
#include "model/MatchManager.h"
#include "model/QuietBoard.h"
#include "model/level/LevelDictionary.h"

namespace match {
namespace {

constexpr std::string_view BOOSTER = "booster", PREGAME_BOOSTER = "pregame_booster";

// The one that a kept win tells of; no more than its place where the game has it no longer.
rt::Ref<LevelDef> levelOf(const rt::Value& win) {
  const int episode = win["episode"].integer(), game = win["game"].integer();
  const std::string id = LevelDef::id(episode, game);
  for (ModelManager::Name dictionary : {ModelManager::LEVEL_DICTIONARY, ModelManager::EVENT_DICTIONARY,
                                        ModelManager::GRULOK_LEVEL_DICTIONARY}) {
    if (rt::Ref<LevelDef> level = LevelDictionary::find(id, dictionary)) return level;
  }
  const auto level = rt::make<LevelDef>();
  level->episode = episode;
  level->game = game;
  level->event = win["event"].integer();
  level->numericId = win["numericId"].integer();
  return level;
}

// Looks on while a turn or a bonus is played ahead. What breaks there is the player's only once it's paid.
struct Onlooker : MetaGame {
  bool isCollected(const GameObject& piece) const override { return player->isCollected(piece); }
  bool countsForCompetition(const GameObject& piece) override {
    if (competition) found += competition->valueOf(piece);
    return false;
  }

  const MetaGame* player = nullptr;
  const PVPCollectionEventManager* competition = PVPCollectionEventManager::current();
  int found = competition ? competition->currentTempCollectionItemCount() : 0;
};

struct Ahead : QuietBoard<Onlooker> {
  Ahead(const MetaGame& player, const Board& played)
      : QuietBoard(played.config(), {.aiMode = true, .aiManyMode = true}, 0) {
    game.player = &player;
  }
  void addTo(rt::Value& win) const {
    win.set("score", board->score());
    win.set("stars", board->level()->scoreThreshold(board->score()));
    win.set("collected", board->rules().collectionEventObjectiveCollectAmount);
    win.set("found", game.found);
  }
};

}  // namespace

WholeGame::WholeGame(Singleton& singleton)
    : _singleton(singleton),
      _questions(singleton.questions()),
      _user(*singleton.user()),
      _tuning(*singleton.dynamicTuningServiceAPI()),
      _recorder(_user) {
  join(*singleton.lifeManager());
  join(_recorder);
  if (auto* ads = dynamic_cast<AdMediationManager*>(singleton.adVideoManager())) join(*ads);
  for (LevelGuest* feature : singleton.features().guests()) join(*feature);
}

rt::Ref<LevelDef> WholeGame::fullLevel(LevelDef& level) {
  return _tuning.roundOf(level);
}

rt::Value WholeGame::applyTuning(LevelDef& level) {
  return _tuning.applyTuning(level);
}

rt::Ref<ColorRegulator> WholeGame::createRegulator(LevelDef& level) {
  return _tuning.createRegulator(level);
}

void WholeGame::levelLoaded(const LevelDef& level) {
  _user.previousBestScoreLevel = level.id();
  _user.previousBestScore = _user.getLevelScore(level.episode, level.game, level.event);
  _starsAtStake = _singleton.starManager()->starsAtStake(level);
  if (isConsentPending()) _questions.askForConsent();
}

// Only now has the attempt its number, under which the analysts count what was used in it.
void WholeGame::levelStarts(const LevelDef& level) {
  _isWinTold = false;
  _beganAt = static_cast<double>(TimeFormat::timestamp(_singleton.engine().clock));
  _wonAt = 0;
  MetaGame::levelStarts(level);
  for (const rt::Value& booster : std::exchange(_pregameBoosters, {})) trackPregameBooster(booster);
}

// In the EU no level begins before the player has agreed.
bool WholeGame::isConsentPending() const {
  return _singleton.build().CONSENT_ENABLED && LocalizationUtil::isEULocale() && !_user.seenPrivacyPolicy();
}

bool WholeGame::maySwipe(const GameObject& first, const GameObject& second) const {
  const TutorialManager* tutorials = _singleton.tutorialManager();
  return !tutorials || tutorials->maySwipe(first, second);
}

// Whoever sees the last goal reached may put the phone away while the board still moves. So a win is kept
// from the swipe on that brings it.
void WholeGame::turnBegins(const Board& board) {
  rt::Value win = nullptr;
  rt::Failure::guard("a turn that is played ahead", [&] {
    Ahead ahead(*this, board);
    ahead.playTurnOf(board);
    const MatchManager& rules = ahead.board->rules();
    if (rules.gameState() != GameState::GAME_COMPLETE) return;
    win = winOf(*board.level(), 0, 0, rules.preBonusMoves);
    win.set("isForeseen", true);
    ahead.addTo(win);
  });
  keepForeseenWin(win);
}

void WholeGame::turnEnds() {
  keepForeseenWin(nullptr);
}

// Nobody waits for the disk in the middle of a turn.
void WholeGame::keepForeseenWin(rt::Value win) {
  if (!win && !_user.openWin()["isForeseen"]) return;
  _user.setOpenWin(std::move(win));
  _singleton.saveSoon();
}

// The bonus takes its time, and a player who has won may put the phone away. What it will bring is kept with
// the win, so that the next start can pay it all.
void WholeGame::bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) {
  _wonAt = static_cast<double>(TimeFormat::timestamp(_singleton.engine().clock));
  const rt::Value win = winOf(level, score, stars, movesLeft);
  rt::Failure::guard("a bonus that is played ahead", [&] { addBonus(win); });
  _user.setOpenWin(win);
  MetaGame::bonusStarts(level, score, stars, movesLeft);
  _singleton.saveNow();
}

void WholeGame::addBonus(rt::Value win) const {
  const Board& board = _singleton.gameController()->board();
  if (board.rules().gameState() != GameState::GAME_COMPLETE) return;
  Ahead ahead(*this, board);
  ahead.playBonusOf(board);
  ahead.addTo(win);
}

void WholeGame::reportWin(const LevelDef& level, int score, int stars, int movesLeft) {
  if (!_isWinTold) {
    rt::Value win = winOf(level, score, stars, movesLeft);
    win.set("isRecorded", true);
    _user.setOpenWin(win);
  }
  MetaGame::reportWin(level, score, stars, movesLeft);
}

// From here on the next start can do what is left.
rt::Value WholeGame::winOf(const LevelDef& level, int score, int stars, int movesLeft) const {
  const double now = static_cast<double>(TimeFormat::timestamp(_singleton.engine().clock));
  const int collected = _singleton.gameController()->board().rules().collectionEventObjectiveCollectAmount;
  return rt::Value::object({{"episode", level.episode},
                            {"game", level.game},
                            {"event", level.event},
                            {"numericId", level.numericId},
                            {"score", score},
                            {"stars", stars},
                            {"movesLeft", movesLeft},
                            {"isRecorded", false},
                            {"collected", collected},
                            {"unlockedBefore", _user.unlockedLevelId()},
                            {"beganAt", _beganAt > 0 ? _beganAt : now},
                            {"wonAt", _wonAt > 0 ? _wonAt : now},
                            {"told", 0}});
}

void WholeGame::levelWon(const LevelDef& level, int collected, int unlockedBefore) {
  rt::Value win = _user.openWin().isObject() ? _user.openWin() : rt::Value::object();
  win.set("collected", collected);
  win.set("unlockedBefore", unlockedBefore);
  _user.setOpenWin(win);
  tellOfWin(level);
}

// One after the other, since what a guest is given for the win is saved at once, and the others' counts with
// it.
void WholeGame::tellOfWin(const LevelDef& level) {
  rt::Value win = _user.openWin();
  const int collected = win["collected"].integer(), unlockedBefore = win["unlockedBefore"].integer();
  for (size_t guest = win["told"].integer(); guest < guestCount(); ++guest) {
    win.set("told", static_cast<int>(guest) + 1);
    _user.setOpenWin(win);
    tellGuest<&LevelGuest::levelWon>(guest, level, collected, unlockedBefore);
  }
  _isWinTold = true;
  _user.setOpenWin(nullptr);
  _singleton.saveNow();
}

// What nobody has heard yet when the game has ended in the turn that wins.
void WholeGame::tellOfGoals(const LevelDef& level, const rt::Value& win) {
  // The duel takes no life, and its wins bring one.
  if (level.event != 0 && level.event == _questions.grulokEvent()) _singleton.lifeManager()->addALife();
  MetaGame::lifeReturned();
  MetaGame::bonusStarts(level, win["score"].integer(), win["stars"].integer(), win["movesLeft"].integer());
}

void WholeGame::settleOpenWin() {
  rt::Value win = _user.openWin();
  if (!win.isObject()) return;
  const rt::Ref<LevelDef> level = levelOf(win);
  if (!win["isRecorded"].boolean()) {
    if (win["isForeseen"]) tellOfGoals(*level, win);
    PVPCollectionEventManager* competition = PVPCollectionEventManager::current();
    if (competition && win.has("found")) competition->takeOverLevel(win["found"].integer());
    win.set("isRecorded", true);
    _user.setOpenWin(win);
    MetaGame::reportWin(*level, win["score"].integer(), win["stars"].integer(), win["movesLeft"].integer());
  }
  if (level->event == 0 && level->numericId == _user.unlockedLevelIdPure()) _user.openUnseen();
  // Side maps go on by it too, unless they did so before.
  if (level->event != 0 && level->event == _questions.epicFiestaEvent() &&
      level->game == _questions.epicFiestaLevel())
    _questions.addEpicFiestaLevel();
  if (level->event != 0 && level->event == _questions.grulokEvent() &&
      level->game == _questions.grulokLevel())
    _questions.addGrulokLevel();
  tellOfWin(*level);
}

// The win stands on the disk before anybody celebrates it. Whatever goes wrong here, the level ends.
void WholeGame::unlockNextLevel() {
  // Developers may play a level that they haven't reached.
  const bool isChosen = _user.previousBestScoreLevel == _user.currentLevel();
  rt::Failure::guard("the way to the next level", [&] {
    if (isChosen) _user.unlockAfterWin();
  });
  _questions.syncSocialSession();
  _singleton.saveNow();
}

rt::Value WholeGame::roundFigures(const LevelDef&, bool atStart, bool won) {
  rt::Value figures = vitals(atStart);
  const rt::Value costumes = _questions.costumes();
  figures.set("costume_id", costumes["worn"]);
  const int energy = _questions.globalEnergy();
  if (energy < 0)
    figures.set("costume_charge", costumes["charge"]);
  else
    figures.set("global_energy_bal", energy);
  if (CostumeManager* wardrobe = CostumeManager::current(); wardrobe && atStart) wardrobe->startIsTold();
  if (!GameConfig::SCORE_REMOVAL_ENABLED) return figures;
  figures.set("target_stars", _starsAtStake);
  if (!won) return figures;
  figures.set("stars_won", _starsAtStake);
  _singleton.starManager()->trackAddedStars(_starsAtStake);
  return figures;
}

// How the device has coped since the last ones: on the way to the level, or during it.
rt::Value WholeGame::vitals(bool atStart) {
  DeviceVitalsManager& vitals = _singleton.deviceVitalsManager();
  const DeviceVitalsManager::Frames frames = vitals.endFPSTracking();
  const DeviceVitalsManager::Memory memory = vitals.endMemoryTracking();
  rt::Value figures = rt::Value::object({{"fps", frames.average},
                                         {"minfps", frames.minimum},
                                         {"mem", memory.average},
                                         {"maxMem", memory.maximum},
                                         {"disk", vitals.getDiskSpace()}});
  if (atStart) {
    vitals.setGameStartTime();
    vitals.beginFPSTracking();
    vitals.beginMemoryTracking();
    return figures;
  }
  vitals.setGameEndTime();
  figures.set("round_tm", vitals.getRoundTime());
  if (GameConfig::VENDOR == VendorFlag::AMAZON || GameConfig::VENDOR == VendorFlag::GOOGLE)
    vitals.adjustGraphicSettings(frames.average, GameConfig::GRAPHIC_SETTING_GAME);
  return figures;
}

void WholeGame::levelEnds(const LevelDef& level, bool won) {
  if (!won) keepForeseenWin(nullptr);
  MetaGame::levelEnds(level, won);
  _singleton.tracking().flush();
}

// They come with a continue, and nobody has bought them.
void WholeGame::addBooster(std::string_view type, int amount) {
  _singleton.userBoostersManager()->addBooster(BOOSTER, type, amount, true);
}

void WholeGame::trackBooster(std::string_view id) {
  boosterUsed(id);
  if (!_questions.isBoosterUnlimited(id)) trackPowerUp("ingame", BOOSTER, id);
}

// ---- What is collected

int WholeGame::collectionBadge(const GameObject& piece) const {
  const PVPCollectionEventManager* competition = PVPCollectionEventManager::current();
  const int value = competition ? competition->valueOf(piece) : 0;
  return value > 0 ? value : isCollected(piece) ? 1 : 0;
}

bool WholeGame::countsForCompetition(const GameObject& piece) {
  PVPCollectionEventManager* competition = PVPCollectionEventManager::current();
  return competition && competition->countPiece(piece);
}

// ---- What the companion's costume does

void WholeGame::applyBoosterMultiplierPerk(Board& board) {
  if (CostumeManager* costumes = CostumeManager::current()) costumes->multiplyBoosters(board);
}

int WholeGame::extraMovesPerk() const {
  CostumeManager* costumes = CostumeManager::current();
  return costumes ? costumes->extraMoves() : 0;
}

CollectionPerk* WholeGame::collectionPerk() {
  const CostumeManager* costumes = CostumeManager::current();
  return costumes ? costumes->collectionPerk() : nullptr;
}

OutOfMovesAds* WholeGame::outOfMovesAds() {
  return _singleton.adFeatureManager();
}

bool WholeGame::applyMedal(Board& board, std::function<void()> done) {
  auto* medal = _singleton.features().find<MOELManager>();
  return medal && medal->apply(board, done);
}

void WholeGame::showSale(std::function<void()> closed) {
  rt::make<FlashSaleSlider>()->displayPopUp(std::move(closed));
}

// One that was given costs nothing. While a booster is free, the profile takes none either.
void WholeGame::usePregameBooster(const rt::Value& booster) {
  const std::string& id = booster["type"].text();
  if (!booster["reward"]) _user.adjustBooster(PREGAME_BOOSTER, id, -1);
  _pregameBoosters.push_back(booster);
}

void WholeGame::trackPregameBooster(const rt::Value& booster) {
  const std::string& id = booster["type"].text();
  boosterUsed(id);
  const IAd* ads = _singleton.adVideoManager();
  // Whoever gave it tells of it.
  if (ads && booster["reward"] && booster["rewardOrigin"].text() == ads->videoServiceName())
    return _singleton.adFeatureManager()->reallyUsePregameBoosterReward(id, true);
  if (!booster["ignoreTrack"]) trackPowerUp("pregame", PREGAME_BOOSTER, id);
}

void WholeGame::trackPowerUp(std::string_view kind, std::string_view type, std::string_view id) {
  const UserBoostersManager* boosters = _singleton.userBoostersManager();
  trackEvent("GAME_POWERUP",
             rt::Value::object({{"type_cd", kind},
                                {"hc_bal", std::to_string(_user.lollipops())},
                                {"item_id", id},
                                {"item_qty", 1},
                                {"item_bal", boosters ? boosters->getBooster(type, id) : 0}}));
}

}  // namespace match
