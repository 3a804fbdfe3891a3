#pragma once

#include "app/AbstractPersistableObject.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"
#include "features/rewards/RewardsManager.h"
#include "model/LevelGuest.h"

namespace match {

class HardWagerPopup;

// The wager on a hard level: who takes it and wins at this very attempt gets one of the prizes in
// "wageringRewards" of "hardLevelsConfig", by chance. What players see of it is in HardWagerViews.cpp.
class HardWagerManager final : public AbstractPersistableObject<HardWagerManager>,
                               public LiveFeature,
                               public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.HardWagerManager";

  explicit HardWagerManager(const FeatureServices& services);

  void init() override;
  void attemptLost(const LevelDef& level, bool moved) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  std::optional<LastChance> lastChance(bool moved) override;
  // A prize of which the player doesn't know yet, since the game ended before that.
  void onMapShown(MapScreen& map) override;

  static std::span<const Field<HardWagerManager>> fields();

 private:
  using Then = GameQuestions::Then;
  bool offer(const Then& taken);
  bool claim(const Then& closed);
  // Tells of the last prize, which counts as seen once the popup was closed.
  rt::Ref<HardWagerPopup> makePrizePopup(const Then& closed);
  void setTaken(bool isTaken);
  // One set of rewards; absent where the config has none.
  static rt::Value draw();

  const FeatureServices _services;
  bool _isTaken = false;
  // What the last one has brought, until the player has seen it.
  rt::Value _prize;
};

}  // namespace match
