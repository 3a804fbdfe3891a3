#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "model/ColorRegulator.h"
#include "model/LevelGuest.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Value.h"

namespace match {

class Board;
class CollectionPerk;
class GameObject;
class OutOfMovesAds;

// What the rules of a level ask of the game around it: lives, profile, events, costumes, ads, tracking. Every
// answer here is that of a game that has none of these, so a level can be played alone; whoever brings one
// overrides its questions. Asked in the order in which the rules need it, never from inside an animation.
//
// What they tell, as a guest hears it, goes on to all guests.
class MetaGame : public LevelGuest {
 public:
  // From now on it hears of every level, after all who joined before. It must outlive the levels.
  void join(LevelGuest& guest) { _guests.push_back(&guest); }

  void attemptStarts(const LevelDef& level) override { tell<&LevelGuest::attemptStarts>(level); }
  void levelStarts(const LevelDef& level) override { tell<&LevelGuest::levelStarts>(level); }
  void levelEnds(const LevelDef& level, bool won) override { tell<&LevelGuest::levelEnds>(level, won); }
  void boosterUsed(std::string_view id) override { tell<&LevelGuest::boosterUsed>(id); }
  void firstMoveMade(bool byPlayer) override { tell<&LevelGuest::firstMoveMade>(byPlayer); }
  void lifeReturned() override { tell<&LevelGuest::lifeReturned>(); }
  void attemptLost(const LevelDef& level, bool moved) override {
    tell<&LevelGuest::attemptLost>(level, moved);
  }
  void bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) override {
    tell<&LevelGuest::bonusStarts>(level, score, stars, movesLeft);
  }
  void reportWin(const LevelDef& level, int score, int stars, int movesLeft) override {
    tell<&LevelGuest::reportWin>(level, score, stars, movesLeft);
  }
  void reportLoss(const LevelDef& level) override { tell<&LevelGuest::reportLoss>(level); }
  void reportQuit(const LevelDef& level, bool moved) override { tell<&LevelGuest::reportQuit>(level, moved); }
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override {
    tell<&LevelGuest::levelWon>(level, collected, unlockedBefore);
  }

  virtual void trackEvent(std::string_view /*id*/, const rt::Value& /*payload*/) {}

  // ---- Loading a level
  // The whole definition for a record that may hold only what the map shows.
  virtual rt::Ref<LevelDef> fullLevel(LevelDef& level) { return &level; }
  // Writes tuned values into the level; what the tuning service wants reported at its end, or absent.
  virtual rt::Value applyTuning(LevelDef&) { return {}; }
  virtual rt::Ref<ColorRegulator> createRegulator(LevelDef&) { return nullptr; }
  // The player must agree to something before play; "policyAccepted" on the bus says when it's done.
  virtual bool isConsentPending() const { return false; }
  // Records with "type" and "source" that a row of wins has earned, and that one of them was used.
  virtual std::vector<rt::Value> streakRewards() { return {}; }
  virtual void trackStreakReward(std::string_view /*type*/) {}
  // A costume may add boosters of its own to the chosen ones.
  virtual void applyBoosterMultiplierPerk(Board&) {}
  // A chosen booster was placed or applied: take it from the player and tell tracking.
  virtual void usePregameBooster(const rt::Value& /*booster*/) {}
  // The medal that the player wears for this level gives its bonus; false when there is none.
  virtual bool applyMedal(Board&, std::function<void()> /*done*/) { return false; }
  // The level is loaded, but hasn't begun: best score so far, colours that a costume collects.
  virtual void levelLoaded(const LevelDef&) {}

  // The player holds a booster in hand: no hints, and touches are for it.
  virtual bool isBoosterActive() const { return false; }
  // That one has done its work, and was taken from the player.
  virtual void trackBooster(std::string_view /*id*/) {}
  // A tutorial may leave only some of the pieces open.
  virtual bool maySwipe(const GameObject& /*first*/, const GameObject& /*second*/) const { return true; }

  // ---- A turn
  // The board is about to show what comes of a swap, a booster or the like.
  virtual void turnBegins(const Board&) {}
  // The board rests, and the level isn't won.
  virtual void turnEnds() {}

  // ---- A level's beginning and end
  // What "ROUND_START" and "ROUND_END" say besides the level: frame rate, memory, costume, stars.
  virtual rt::Value roundFigures(const LevelDef&, bool /*atStart*/, bool /*won*/) { return {}; }
  // The sale banner; calls back when it has closed.
  virtual void showSale(std::function<void()> closed) { closed(); }

  // ---- The profile
  virtual int unlockedLevelId() const { return 0; }
  virtual bool inEpicFiestaMap() const { return false; }
  // Unlocks what the win opens and tells everyone who must know.
  virtual void unlockNextLevel() {}

  // ---- Extra moves and continues
  // What a costume adds to the five moves of a booster.
  virtual int extraMovesPerk() const { return 0; }
  virtual int eventContinueMoves() const { return 0; }
  virtual void eventContinueBought() {}
  virtual void addBooster(std::string_view /*type*/, int /*amount*/) {}
  virtual OutOfMovesAds* outOfMovesAds() { return nullptr; }

  // ---- What is collected while pieces break
  virtual bool isCollected(const GameObject&) const { return false; }
  virtual bool countsForCompetition(const GameObject&) { return false; }
  // How many pieces of a running collection this one counts for: the number is shown where it breaks.
  virtual int collectionBadge(const GameObject&) const { return 0; }
  // Of the costume that is worn, if it collects colours and has the energy for it.
  virtual CollectionPerk* collectionPerk() { return nullptr; }

 protected:
  size_t guestCount() const { return _guests.size(); }
  template <auto Member, class... Args>
  void tellGuest(size_t number, const Args&... what) {
    rt::Failure::guard("a guest of the level", [&] { (_guests[number]->*Member)(what...); });
  }

 private:
  template <auto Member, class... Args>
  void tell(const Args&... what) {
    for (size_t i = 0; i < _guests.size(); ++i) tellGuest<Member>(i, what...);
  }

  std::vector<LevelGuest*> _guests;
};

}  // namespace match
