#pragma once

#include "features/competitions/PVPCollectionEventInstance.h"
#include "features/competitions/PVPEventManager.h"

namespace match {

class GameObject;
class PVPCollectionEventCountBadge;

// The competition in which pieces of one colour are collected. They count while a level is played, and are
// the player's when it is won. What players see of it is in PVPEventViews.cpp.
class PVPCollectionEventManager final : public PVPEventManager {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PVPCollectionEventManager",
                                    GROUP_UPDATED = "pvpCollectionGroupUpdated";

  PVPCollectionEventManager(const FeatureServices& services, PVPDataManager& data);
  // None without a game.
  static PVPCollectionEventManager* current();

  PVPCollectionEventInstance* currentEventInstance() const {
    return static_cast<PVPCollectionEventInstance*>(PVPEventManager::currentEventInstance());
  }
  // For how many a piece counts that breaks now; 0 for none.
  int valueOf(const GameObject& piece) const;
  // Whether it was one to be counted.
  bool countPiece(const GameObject& piece);
  // Found in the level in play.
  int currentTempCollectionItemCount() const { return _levelCount; }
  // So many were found in a level that the last run of the game has won.
  void takeOverLevel(int found) { _levelCount = found; }
  // Something else has found pieces, such as a costume.
  void addItemToCollection(int amount = 1);
  // The player's row in the ranking that was seen last; -1 before.
  int previousRankIndexInLeaderBoard = -1;

  void init() override;
  bool popupFlowShow(const rt::Value& row) override;
  void levelStarts(const LevelDef& level) override;
  void bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportWin(const LevelDef& level, int score, int stars, int movesLeft) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;
  std::vector<LosableItem> atStake() override;
  std::optional<LastChance> lastChance(bool moved) override;

  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  rt::Ref<PVPEventInstance> makeInstance(const std::string& id, const rt::Value& definition) override;
  rt::Ref<BaseGamePopup> makeIntro() override;
  rt::Ref<BaseGamePopup> makeRanking(PVPEventInstance& instance, bool isOver) override;
  rt::Ref<BaseMapBadgeButton> makeBadge() override;
  std::string_view badgeType() const override;
  bool showsFinalRanking() const override { return true; }
  int trackedScore(const PVPEventInstance& model) const override { return model.reportedProgress(); }

 private:
  void commit();
  void joinLevels();
  void addCounter();
  void showCount();
  bool askToQuit(const GameQuestions::Then& leave) const;

  int _levelCount = 0;
  // The newest level and hard ones bring more.
  bool _isMultiplied = false;
  rt::Weak<PVPCollectionEventCountBadge> _counter;
};

}  // namespace match
