#include "features/competitions/PVPCollectionEventManager.h"

#include "model/GameObject.h"

namespace match {

PVPCollectionEventManager::PVPCollectionEventManager(const FeatureServices& services, PVPDataManager& data)
    : PVPEventManager(services, data,
                      {.key = KEY,
                       .type = PVPDataManager::COLLECTION,
                       .enabled = "pvpCollectionEventEnabled",
                       .prizes = "comp_collection",
                       .task = "comp_event",
                       .groupUpdated = GROUP_UPDATED}) {}

void PVPCollectionEventManager::init() {
  PVPEventManager::init();
  joinLevels();
}

rt::Ref<PVPEventInstance> PVPCollectionEventManager::makeInstance(const std::string& id,
                                                                  const rt::Value& definition) {
  return rt::make<PVPCollectionEventInstance>(id, definition, _player);
}

// ---- In a level

void PVPCollectionEventManager::levelStarts(const LevelDef& level) {
  const User& user = _services.user;
  _levelCount = 0;
  _isMultiplied = level.event == 0 &&
                  (level.numericId == user.unlockedLevelIdPure() || user.isHardLevel(level.numericId));
}

int PVPCollectionEventManager::valueOf(const GameObject& piece) const {
  const PVPCollectionEventInstance* event = currentEventInstance();
  if (!event || !event->isCollectionItem(toText(piece.type()), toText(piece.color())) ||
      _services.questions.inEpicFiestaMap())
    return 0;
  return _isMultiplied ? event->multiplier() : 1;
}

bool PVPCollectionEventManager::countPiece(const GameObject& piece) {
  const int value = valueOf(piece);
  _levelCount += value;
  return value > 0;
}

// The level is as good as won, however the bonus ends.
void PVPCollectionEventManager::bonusStarts(const LevelDef&, int, int, int) {
  store();
}

// With what the bonus has brought.
void PVPCollectionEventManager::reportWin(const LevelDef&, int, int, int) {
  store();
}

void PVPCollectionEventManager::levelWon(const LevelDef& level, int collected, int unlockedBefore) {
  PVPEventManager::levelWon(level, collected, unlockedBefore);
  if (level.event == 0 || level.event != _services.questions.epicFiestaEvent()) commit();
}

void PVPCollectionEventManager::addItemToCollection(int amount) {
  _levelCount += amount;
  commit();
}

// Also without a piece: the analysts hear of each win.
void PVPCollectionEventManager::commit() {
  const int count = std::exchange(_levelCount, 0);
  if (currentEventActive()) score(count);
}

// ---- What is kept

rt::Value PVPCollectionEventManager::persist(std::string_view key) {
  rt::Value kept = PVPEventManager::persist(key);
  kept.set("levelCount", _levelCount);
  return kept;
}

void PVPCollectionEventManager::recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) {
  PVPEventManager::recover(key, storedVersion, blob);
  _levelCount = blob["levelCount"].integer();
}

}  // namespace match
