#pragma once

#include "features/events/EventInstance.h"

namespace match {

class MariachiEventManager;

// A band that waits some levels ahead. Who gets there can buy its moves for a while; then it moves on.
//
// Where it is and how long it stays the manager keeps, since the calendar has a new entry for each band.
class MariachiEventInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "mariachiEvent";

  MariachiEventInstance(const FeatureServices& services, rt::Value entry, MariachiEventManager& manager);

  // While it stands there and plays. In seconds since 1970; -1 before the player has come.
  double mariachiOfferEndTime() const;
  bool isMariachiOfferOn() const { return mariachiOfferEndTime() > now(); }

  void initEvent() override;
  void updateEventData(const rt::Value& entry, bool dispatch = true) override;

 protected:
  void onTimerUpdate() override;

 private:
  void onMapReady();
  void onExpire();
  void endWithOffer();

  MariachiEventManager& _manager;
};

}  // namespace match
