#pragma once

#include <functional>
#include <vector>

#include "app/MathUtil.h"
#include "features/costumes/Costume.h"
#include "features/costumes/GlobalEnergyManager.h"
#include "features/events/LiveFeature.h"
#include "features/rewards/RewardsManager.h"
#include "model/LevelGuest.h"

namespace match {

class Board;
class CollectingPerk;
class CollectionPerk;
class LifeManager;
class GenericCollectionSlider;
class Perk;
class PerkBadge;
class Singleton;

namespace live {
void costumes(Singleton& game);
}

// The companion's wardrobe. Parts of costumes come as gifts, a complete one can be worn, and its Perk then
// helps in levels, as long as there is energy for it or, where that is off, a charge of its own.
//
// Parts are known to the player's other devices too: each has what any of them has. What players see of it is
// in CostumeViews.cpp.
class CostumeManager final : public AbstractPersistableObject<CostumeManager>,
                             public LiveFeature,
                             public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.costumes.CostumeManager";
  // Tutorials that others ask for by the wardrobe's state.
  static constexpr std::string_view FTUE_COSTUME_TUTORIAL = "FTUE_COSTUME_TUTORIAL",
                                    TUTORIAL_EARN_COSTUME = "TUTORIAL_EARN_COSTUME",
                                    TUTORIAL_COMPLETE_COSTUME = "TUTORIAL_COMPLETE_COSTUME",
                                    TUTORIAL_MORE_ENERGY_COSTUME = "TUTORIAL_MORE_ENERGY_COSTUME";

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
    User& user;
    GrantLedger& ledger;
    LifeManager& lives;
    std::function<Board*()> board;            // none before there is one
    std::function<bool()> isLevelShown;       // the player is on the screen of levels
    std::function<bool()> isCostumePromised;  // by an event that runs
    // More of what a running event collects, and the picture of that; empty when nothing is collected.
    std::function<void(int)> addCollected;
    std::function<std::string()> collectedPicture;
  };
  explicit CostumeManager(const Services& services);
  ~CostumeManager() override;
  // None without a game, or where there are no costumes.
  static CostumeManager* current();
  const Services& services() const { return _services; }
  GlobalEnergyManager& energy() const { return *_energy; }

  void init() override;
  void updateManager() override { updateDataFromServer(); }
  // The row "ShowPerk" tells what the last level has brought, "CostumePopup" all else, one thing at a time.
  bool popupFlowShow(const rt::Value& row) override;
  rt::Ref<BaseUiElement> summary() override;
  // For this player, whatever their level.
  bool enabled() const { return _enabled; }
  int minLevel() const { return _minLevel; }
  bool minLevelCompleted() const;

  // ---- The collection, in the config's order
  using Costumes = std::vector<rt::Ref<Costume>>;
  const Costumes& getCostumes() const { return _costumes; }
  Costume* getCostume(std::string_view id) const;
  int totalEarnedParts() const;
  // The last three, the oldest first: {id, part}.
  rt::Value lastPartsGranted() const;

  // ---- What is worn. Only a complete costume can be.
  void equipCostume(std::string_view id);
  void unEquipCostume() { equipCostume({}); }
  Costume* getEquipedCostume() const;
  Perk* perkOf(const Costume& costume) const;
  // Of the worn one; none without.
  Perk* wornPerk() const;
  bool hasPerkToShow() const;

  // ---- What it takes to help
  bool hasEnoughEnergy(const Costume& costume) const;
  // Cost and gift change in one go, or neither does.
  bool payForPerk(Costume& costume, const rt::Value& gift);
  // Shows what the perk has given, and calls when that was seen; false when it can't be shown now.
  std::function<bool(Perk& perk, std::function<void()> seen)> showPerk;
  // In passing, at the edge of a level, while the player goes on. All perks that there are have a popup.
  void showPerkBadge(Perk& perk);
  // What the perk has given was shown, and needn't be told again.
  void giftSeen(Perk& perk);

  // ---- Rewards
  // For RewardsManager::drawCostume.
  RewardsManager::CostumeReward getCostumeReward(const std::string& text);
  // The event, the costume that it leads to first, and how far the player has come with it: {event,
  // costumeId, ftue}. Absent for other events.
  rt::Value FTUEEventRewardData(std::string_view eventKey) const;
  // What came last and wasn't announced yet: {id}, {id, part} or, for one that the player had already, {id,
  // part, charge}. Absent when there is nothing.
  const rt::Value& lastEarned() const { return _lastEarned; }
  void setLastEarnedSeen();
  // Whether the player had it already when this part, as the ledger names it, came last.
  bool hasComeAgain(std::string_view part) const;
  bool hasPart(std::string_view part) const;

  // ---- What players are taught, each once
  bool canShowFTUEPopUp() const;
  bool canShowPartTutorial() const;
  bool canShowcostumeCompleteTutorial() const;
  bool canShowEnergyTutorial() const;
  void startTutorial(std::string_view id);

  // ---- In a level
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;
  void boosterUsed(std::string_view id) override;
  void attemptStarts(const LevelDef& level) override;
  // Its beginning has been told; from now on what is left of the charges counts.
  void startIsTold();
  // For MetaGame: more of a chosen booster, as soon as there is a board, more of its moves, and colours
  // collected.
  void multiplyBoosters(Board& board);
  int extraMoves();
  CollectionPerk* collectionPerk() const;
  CollectingPerk* collectingPerk() const;
  // Whoever has a box that opens for a video says for how many seconds it's still closed, and opens it so
  // many hours earlier.
  std::function<int()> mysteryBoxWait;
  std::function<void(int hours)> shortenMysteryBoxWait;

  // ---- For developers
  void resetCostumes();
  void resetTutorial();
  // As a config would promise it.
  void give(const std::string& text);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  friend void live::costumes(Singleton& game);
  // Takes part in the screens; in CostumeViews.cpp.
  void joinScreens(Singleton& game);
  bool showNews();
  bool showOutOfEnergy();
  void addBadges(Singleton& game);

  // What came with the last grant, in the order in which it came.
  struct News {
    Costume* costume;
    int part;
    bool isNew, isComplete;
    int charges;
  };

  void makeCostumes(const rt::Value& config);
  void answerQuestions();
  void joinLedger();
  void takeReward(const std::string& text);
  void takePart(Costume& costume, int part);
  void tellNews(std::string_view how);
  void track(const News& news, const std::string& source, const std::string& bundle) const;
  void countFirstSteps(const Costume& costume);
  Costume* getRandomCostume();
  void updateDataFromServer();
  void syncData();
  void onFailGame();
  rt::Value figures() const;

  const Services _services;
  const rt::Ref<GlobalEnergyManager> _energy;
  RandomUtil _random;
  GrantTotals _granted;
  bool _enabled = false;
  int _minLevel = 50;
  Costumes _costumes;
  std::vector<std::pair<const Costume*, rt::Ref<Perk>>> _perks;
  // {current, costumes: {id: {currentParts, charges}}, ftue: {steps, completed}, owner}
  rt::Value _data = rt::Value::object();
  // By id, tutorials that have come.
  rt::Value _taught = rt::Value::object();
  rt::Value _lastEarned;
  std::vector<News> _news;
  // Before the boosters of this level cost any.
  int _chargesAtStart = -1;
  bool _isStartTold = false;
  // On the screen of levels.
  rt::Weak<GenericCollectionSlider> _slider;
  rt::Weak<PerkBadge> _badge;
  // Of this run: a costume on a page of its own was shown, and that there is no energy left. The second may
  // be said again once there was some.
  bool _isFullPageShown = false, _isEmptinessTold = false;
  // Whose charges have run out, until the player was told.
  std::string _emptyCostume;
};

}  // namespace match
