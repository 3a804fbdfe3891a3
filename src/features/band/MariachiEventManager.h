#pragma once

#include "features/band/MariachiEventInstance.h"
#include "features/events/BaseEventManager.h"

namespace match {

// The band on the road. It waits at a level ahead of the player, and sells moves there for some hours. What
// players see of it is in MariachiViews.cpp.
class MariachiEventManager final : public BaseEventManager {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.MariachiEventManager";

  MariachiEventManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static MariachiEventManager* current();

  void updateManager() override;
  bool currentEventPassable() const override;
  MariachiEventInstance* currentEventInstance() const;
  // In seconds, until the band has packed up; 0 before it plays.
  int getTimeLeft() const override;
  // Whether it can be seen ahead.
  bool showMariachiInMap() const;
  int getRewardMoves() const;

  // ## Of the last band that was planned: its number, its level, and until when it plays or -1; and how often
  // its moves were bought.
  struct Band {
    static std::span<const Field<Band>> fields();
    int eventId = -1, level = -1;
    double endTime = -1;
    int purchases = 0;
  };
  const Band& band() const { return _band; }
  void setBand(const Band& band);
  void track(std::string_view event, int level, bool withPurchases = false) const;

  rt::Value persist(std::string_view) override;
  void recover(std::string_view, uint32_t, const rt::Value& blob) override;

  bool showPopup(std::function<void()> closed) override;
  void onMapShown(MapScreen& map) override;

 private:
  void countPurchase();

  Band _band;
};

}  // namespace match
