#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"
#include "features/map/popups/PopupQueue.h"

namespace match {

class SummaryEventsModule;
class SummaryOfferModuleLayout;

// What surrounds the popup after a win where stars count in place of points: what the win has moved, an offer
// at the foot of the screen, and then the prizes that have become due, before the player goes on.
//
// "summaryRevampConfig" turns it on; "summaryRevampPopupConfig" lists who may have a prize.
class SummaryManager : public rt::Object, public LiveFeature {
 public:
  // What the offer takes of the stage.
  static constexpr double OFFER_HEIGHT = 200;

  explicit SummaryManager(const FeatureServices& services);
  void init() override;

  // One pack of coins for this player, "sku" and perhaps its "endTime"; absent when there is none.
  rt::Value chooseOffer() const;
  // It shows a piece of the map, whose pictures have to be there.
  std::vector<std::string> scenes() const;
  // Both are none where there is nothing to show.
  rt::Ref<SummaryEventsModule> makeModule() const;
  rt::Ref<SummaryOfferModuleLayout> makeOffer();
  void countOfferTaken() { _fromSummaryOffer = true; }

 private:
  // Its lists for this player, one after the other.
  std::vector<std::string> getUserSkus() const;
  bool isShown() const;
  void onClaimReward(rt::Event& event);
  void showNextPrize();

  const FeatureServices _services;
  rt::Value _config;
  bool _fromSummaryOffer = false;
  rt::Weak<SummaryOfferModuleLayout> _offer;
  std::vector<PopupQueue::Entry> _prizes;
  PopupQueue _queue;
  // Where the player wants to go.
  std::string _way;
};

}  // namespace match
