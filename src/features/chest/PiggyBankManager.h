#pragma once

#include <functional>

#include "app/AbstractPersistableObject.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"
#include "model/LevelGuest.h"

namespace match {

class AbstractStoreObject;
class BaseStoreRow;

// A chest into which every won level drops coins, by its stars. Once it holds enough it can be bought, a
// single time while the event runs. "piggyBankConfig" has the dates and, for each kind of payer, the sums.
// What players see of it is in PiggyBankViews.cpp.
class PiggyBankManager final : public AbstractPersistableObject<PiggyBankManager>,
                               public LiveFeature,
                               public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PiggyBankManager";
  // How its popup looks: not enough to be bought yet, enough, full, and bought.
  using State = std::string_view;
  static constexpr State INTRO_POPUP = "intropopup", NOT_MAXED_POPUP = "notMaxed", MAXED_POPUP = "maxed",
                         REDEEM_POPUP = "redeemed";

  // How many stars the last win in that level has brought.
  using StarsOf = std::function<int(const LevelDef& level)>;
  PiggyBankManager(const FeatureServices& services, StarsOf starsOf);
  // None without a game.
  static PiggyBankManager* current();

  void init() override;
  void updateManager() override;

  bool piggyBankActive() const;
  int coinsAmount() const { return _coinsAmount; }
  int minValue() const { return _minValue; }
  bool gotMinValue() const { return _coinsAmount >= _minValue; }
  bool isChestFull() const { return _coinsAmount >= _maxValue; }
  State chestState() const;
  // In seconds.
  double getTimeLeft() const;
  bool canShowPopup() const { return piggyBankActive() && chestState() != _lastStateShown; }

  // ## Its pack in the store; none where there is none.
  rt::Ref<AbstractStoreObject> getStoreObject() const;
  std::string realPrice() const;
  // Pays for what lies in it now.
  void buy() const;
  // Whether it tells the player itself that this was bought; asked once for each purchase.
  bool celebrates(std::string_view sku);
  // Its row in a store that shows packs of at least so many coins; none when it isn't for sale there.
  static rt::Ref<BaseStoreRow> storeRow(int minAmount);

  void addCoinsToChest(int stars) { addCoins(coinsFor(stars)); }
  void sendTrackingAsNeeded();

  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;
  bool showPopup(std::function<void()> closed) override;
  void addBadge(BadgeLayoutGroup& column) override;
  std::optional<EventRow> getSocialPanelEventRowData() override;

  // ## For developers: it runs for some 21 hours, or is long over.
  void forceStartEvent();
  void forceExpireEvent();
  int maxValue() const { return _maxValue; }
  // Until the config is read again. There is never more in it than fits.
  void setValues(int minimum, int maximum);
  void setCoinsAmount(int coins);

  static std::span<const Field<PiggyBankManager>> fields();

 private:
  double now() const;
  std::string_view payerType() const;
  bool isFromBefore(double start) const;
  void resetChest();
  void configure();
  void joinLedger();
  void onPaid(rt::Event& event);
  int coinsFor(int stars) const;
  void addCoins(int coins);
  void onStarFromAd();
  // Its pack, with what lies in it now.
  rt::Ref<AbstractStoreObject> filledPack() const;
  // What the last win has brought: how many coins lay there before, and for how many stars.
  struct Filling {
    int before, stars;
  };
  // The coins fall into the chest before the player's eyes.
  bool showFilling(const GameQuestions::Then& closed);
  void fill(const Filling& filling, const GameQuestions::Then& closed) const;
  void showRedeemed(int coins) const;
  void openPopup();

  const FeatureServices _services;
  const StarsOf _starsOf;
  std::optional<Filling> _filling;
  // It has just been bought, and nobody has told the player yet.
  bool _isCelebrating = false;

  // ## Of the config
  std::string _sku;
  // In seconds since 1970.
  double _startDate = 0, _endDate = 0, _plannedUntil = 0;
  int _minValue = 0, _maxValue = 0, _minUnlockedLevel = 0;
  bool _newLevels = false;
  rt::Value _ratio;

  // ## Kept
  int _coinsAmount = 0;
  bool _hasSeenIntroPopup = false, _hasPurchasedChest = false;
  bool _eventStarted = false, _eventFinished = false, _hasUpdate = false;
  std::string _lastStateShown, _lastPayerType;
  // The end of the event for which it was filled.
  double _filledUntil = 0;
};

}  // namespace match
