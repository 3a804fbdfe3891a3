#pragma once

#include "features/Singleton.h"
#include "features/profile/LevelRecorder.h"
#include "model/MetaGame.h"

namespace match {

// What the rest of the game answers to the rules of a level. Features that only listen join as guests, in the
// order that stands in the constructor.
class WholeGame : public MetaGame {
 public:
  explicit WholeGame(Singleton& singleton);

  rt::Ref<LevelDef> fullLevel(LevelDef& level) override;
  rt::Value applyTuning(LevelDef& level) override;
  rt::Ref<ColorRegulator> createRegulator(LevelDef& level) override;
  void levelLoaded(const LevelDef& level) override;
  void levelStarts(const LevelDef& level) override;
  bool isConsentPending() const override;
  int unlockedLevelId() const override { return _user.unlockedLevelId(); }
  bool inEpicFiestaMap() const override { return _questions.inEpicFiestaMap(); }
  bool maySwipe(const GameObject& first, const GameObject& second) const override;
  void turnBegins(const Board& board) override;
  void turnEnds() override;
  void bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportWin(const LevelDef& level, int score, int stars, int movesLeft) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;
  // A win that the last run's end cut off, at any moment before all had heard of it: they hear the rest now.
  void settleOpenWin();
  void unlockNextLevel() override;
  void levelEnds(const LevelDef& level, bool won) override;
  rt::Value roundFigures(const LevelDef& level, bool atStart, bool won) override;
  void addBooster(std::string_view type, int amount) override;
  OutOfMovesAds* outOfMovesAds() override;
  bool isBoosterActive() const override { return !_questions.currentBooster().empty(); }
  void trackBooster(std::string_view id) override;
  std::vector<rt::Value> streakRewards() override { return _questions.streakBonus().items(); }
  void trackStreakReward(std::string_view type) override { _questions.trackStreakReward(type); }
  int eventContinueMoves() const override { return _questions.mariachiOfferMoves(); }
  void eventContinueBought() override { _questions.countMariachiOffer(); }
  bool isCollected(const GameObject& piece) const override { return _questions.isCollected(piece); }
  int collectionBadge(const GameObject& piece) const override;
  bool countsForCompetition(const GameObject& piece) override;
  void usePregameBooster(const rt::Value& booster) override;
  bool applyMedal(Board& board, std::function<void()> done) override;
  void showSale(std::function<void()> closed) override;
  void applyBoosterMultiplierPerk(Board& board) override;
  int extraMovesPerk() const override;
  CollectionPerk* collectionPerk() override;
  void trackEvent(std::string_view id, const rt::Value& payload) override {
    _questions.trackEvent(id, payload);
  }

 private:
  rt::Value winOf(const LevelDef& level, int score, int stars, int movesLeft) const;
  void addBonus(rt::Value win) const;
  void keepForeseenWin(rt::Value win);
  void tellOfGoals(const LevelDef& level, const rt::Value& win);
  void tellOfWin(const LevelDef& level);
  rt::Value vitals(bool atStart);
  void trackPregameBooster(const rt::Value& booster);
  void trackPowerUp(std::string_view kind, std::string_view type, std::string_view id);

  Singleton& _singleton;
  GameQuestions& _questions;
  User& _user;
  VLRDynamicTuningServicesAPI& _tuning;
  LevelRecorder _recorder;
  // This attempt's win has been told to everybody; what still changes in it is for the record alone.
  bool _isWinTold = false;
  // They lie on a board that hasn't begun yet.
  std::vector<rt::Value> _pregameBoosters;
  // When this attempt began and its goals were met, in seconds since 1970; what ended later counts the win.
  double _beganAt = 0, _wonAt = 0;
  // What this attempt can bring where stars count in place of points.
  int _starsAtStake = 0;
};

}  // namespace match
