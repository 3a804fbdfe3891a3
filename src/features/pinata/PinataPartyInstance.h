#pragma once

#include "features/events/EventInstance.h"

namespace match {

// A pinata that breaks when enough boosters of certain kinds were used while it hangs there. Its prize is
// there as long as the event is.
class PinataPartyInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "pinataPartyEvent";
  // How it looks.
  static constexpr Name PINATA_GENERIC = "generic", PINATA_HEART = "heart";

  PinataPartyInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<PinataPartyInstance>> fields();
  static bool owes(const rt::Value& entry);

  int amountToUse = 0, amountUsed = 0;
  // Those that the popup still has to show.
  int amountChange = 0;
  std::string pinataType;
  std::vector<std::string> boostersToUse;

  bool isGoalReached() const { return amountToUse > 0 && amountUsed >= amountToUse; }
  void onBoosterUsed(std::string_view id);

  void updateEventData(const rt::Value& entry, bool dispatch = true) override;

 protected:
  void read(const rt::Value& entry) override;

 private:
  bool _anyBooster = false;
};

}  // namespace match
