#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "features/Singleton.h"
#include "features/level/BoostSlot.h"
#include "model/Board.h"
#include "runtime/controls/Button.h"
#include "runtime/effects/ParticleSystem.h"
#include "ui/BaseUiElement.h"

namespace match {

// The tray below the board: five places for the boosters that the level allows, and the settings button. A
// tap takes a booster in hand, a second one puts it back, and one that the player hasn't got asks the store
// for it. What a booster does is the booster manager's affair: the two speak over the bus and by game
// commands.
//
// A level may bring boosters of its own, which cost nothing but last for so many uses only.
class BoostElement : public BaseUiElement {
 public:
  static constexpr size_t MAX_SLOTS = 5;

  // What a level gives to every player. It opens again after so many moves; 0 is every move.
  struct Budget {
    rt::Value boosters;  // by name, how many
    int move_interval = 0, uses_per_move = 0;
  };

  // Without a budget the player's own boosters count.
  BoostElement(Board& board, std::vector<std::string> levelBoosts, std::optional<Budget> budget = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void update();
  // Of the first slot with that booster, its middle on the stage.
  std::optional<rt::Point> getBoosterLocation(std::string_view booster) const;

  // The tray begins below the board's left edge, if it can, and the settings button keeps to the right one.
  void placeAt(double x, double stageWidth, double stageHeight, double size);
  // The screen takes these two; they go with this element.
  rt::Button& settingsButton() const { return *_settingsButton; }
  rt::Container& boostersContainer() const { return *_boostersContainer; }
  const std::vector<rt::Ref<BoostSlot>>& slots() const { return _boostSlots; }

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  rt::Ref<rt::Image> makeLight(std::string_view texture) const;
  void populate();
  void addSlot(size_t place, const rt::Ref<BoostSlot>& slot);
  int countOf(std::string_view booster) const;

  // ## The player
  bool mayTake() const;
  void onBoostClick(rt::Event& event);
  void take(const BoostSlot& slot);
  void choose(const std::string& booster);

  // ## The booster manager
  void onCurrentBoosterChange();
  void onBoosterUsed(rt::Event& event);
  void onBoosterCancelled(rt::Event& event);
  void onBoostersChange(rt::Event& event);
  void onBoosterAnimationStart() { _settingsButton->setEnabled(false); }
  void onBoosterAnimationComplete() { _settingsButton->setEnabled(true); }
  void onValidMoveComplete();
  void disable() { enableSlots(false); }
  void enable();
  void enableSlots(bool isEnabled);

  // ## The slot in hand
  void toggleBoostSlot(std::string_view booster);
  void restoreBoostSlots(std::string_view booster);
  void showSelected(BoostSlot& slot);
  void deselect();

  Board& _board;
  rt::EventDispatcher& _bus = Singleton::instance().bus();
  const GameQuestions& _questions = Singleton::instance().questions();
  std::vector<std::string> _levelBoosts;
  std::optional<Budget> _budget;
  std::vector<rt::Ref<BoostSlot>> _boostSlots;
  std::string _selectedBoost, _tryPurchaseBooster;
  int _moves = 0, _uses_during_current_move = 0;
  bool _locked = false;

  rt::Ref<rt::Image> _ring, _circle;
  rt::Ref<rt::ParticleSystem> _stars;

  // Given by the layout.
  rt::Ref<rt::Container> _boostSlotContainer, _boostersContainer;
  rt::Ref<rt::Button> _settingsButton;
};

}  // namespace match
