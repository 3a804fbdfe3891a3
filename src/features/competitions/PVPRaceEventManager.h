#pragma once

#include "features/competitions/PVPEventManager.h"
#include "features/competitions/PVPRaceEventInstance.h"

namespace match {

// The competition in which won levels count. What players see of it is in PVPEventViews.cpp.
class PVPRaceEventManager final : public PVPEventManager {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PVPRaceEventManager",
                                    GROUP_UPDATED = "pvpRaceGroupUpdated";

  PVPRaceEventManager(const FeatureServices& services, PVPDataManager& data);
  // None without a game.
  static PVPRaceEventManager* current();

  PVPRaceEventInstance* currentEventInstance() const {
    return static_cast<PVPRaceEventInstance*>(PVPEventManager::currentEventInstance());
  }
  // From 0, which is also the place of who isn't in the group.
  int currentEventRacePosition() const;

  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

 protected:
  rt::Ref<PVPEventInstance> makeInstance(const std::string& id, const rt::Value& definition) override;
  rt::Ref<BaseGamePopup> makeIntro() override;
  rt::Ref<BaseGamePopup> makeRanking(PVPEventInstance& instance, bool isOver) override;
  rt::Ref<BaseMapBadgeButton> makeBadge() override;
  std::string_view badgeType() const override;
  int trackedScore(const PVPEventInstance& model) const override { return model.progress(); }

 private:
  bool canScore(const LevelDef& level, int unlockedBefore) const;
};

}  // namespace match
