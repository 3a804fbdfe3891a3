#pragma once

#include <functional>
#include <string>

#include "app/AbstractPersistableObject.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"

namespace match {

class AbstractStoreObject;

// A bundle for players who lose one level again and again, and have hardly anything left that could help. It
// comes in place of the next loss; then the map has it for a while, and after that it takes a rest.
// "desperateBuyConfig" says who gets it. What players see of it is in DesperateBuyViews.cpp.
class DesperateBuyManager final : public AbstractPersistableObject<DesperateBuyManager>, public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.DesperateBuyManager";
  // As the ledger knows that the bundle was bought.
  static constexpr std::string_view SOLD = "rescue";

  explicit DesperateBuyManager(const FeatureServices& services);
  // None without a game.
  static DesperateBuyManager* current();

  void init() override;

  // In place of the end of a lost level, when it's due; `next` follows it then. The loss may be among those
  // recorded already.
  bool offerInLevel(bool isRecorded, std::function<void()> next);
  // Whether the map has it.
  bool showOfferOnMap();
  // It's used up, or its time is.
  void resetOffer();

  // None where the store doesn't have it.
  rt::Ref<AbstractStoreObject> pack() const;
  int discount() const;
  // In seconds.
  double getTimeLeft() const { return _endTime - now(); }

  void addBadge(BadgeLayoutGroup& column) override;

  // ## For developers: the next loss that counts brings it.
  void resetEvent();
  // In seconds; they hold from the next offer on.
  int cooldown() const { return _cooldown; }
  void setCooldown(int seconds) { _cooldown = seconds; }
  int duration() const { return _duration; }
  void setDuration(int seconds) { _duration = seconds; }
  // "1.5 days"
  std::string getNextOffer() const;
  // The player has hardly anything left.
  bool underThresholds() const;

  static std::span<const Field<DesperateBuyManager>> fields();

 private:
  double now() const;
  bool isAvailable() const;
  bool onCoolDown();
  bool hasLostOnSameLevel(bool isRecorded) const;
  void closeIfOver();
  bool isDueInLevel(bool isRecorded);
  void endLevelAfterPurchase();
  void onMessageClosed();

  const FeatureServices _services;
  // In seconds.
  int _cooldown = 0, _duration = 0;
  // In seconds since 1970; 0 while none runs, and before the first one.
  double _endTime = 0, _nextOffer = 0;
  bool _offerShown = false;
  // How the level ends after a purchase.
  std::function<void()> _next;
};

}  // namespace match
