#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// One booster as a square button: its picture, how many there are, or a plus where there are none and the
// store has more. Before a level it also shows how long the booster is free. What a tap does is its owner's
// affair; the owner hears "triggered" as it bubbles, and only while the slot is enabled.
class BoostSlot : public BaseUiElement {
 public:
  // As in the player's purse.
  static constexpr std::string_view BOOSTERS = "boosters", PREGAME_BOOSTERS = "pregame_boosters";
  // The picture of a place without a booster.
  static constexpr std::string_view DEFAULT_BOOST = "lock";
  // Of its face, which begins at its origin.
  static constexpr double WIDTH = 92, HEIGHT = 96;
  enum class Mode : uint8_t {
    NORMAL,
    UNLIMITED,  // of the level's own: there is no buying more
    LOCKED
  };

  BoostSlot(std::string_view type, std::string boost, int count, Mode mode = Mode::NORMAL,
            bool isOnPopUp = false);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // What the store says of a booster; absent when it isn't for sale.
  static rt::Value storeItem(std::string_view booster);

  const std::string& boost() const { return _boost; }
  rt::Image& itemImage() const { return *_item; }
  int count() const { return _count; }
  void setCount(int count);
  bool isEnabled() const { return _enabled; }
  // A locked one stays off.
  void setEnabled(bool isEnabled);
  bool isSelected() const { return _selected || _forceSelected; }
  void setSelected(bool isSelected);
  // Chosen for the player, who can't change it.
  void setForceSelected(bool isForced);

  void update();
  // What a closed one says below a mouse.
  std::function<std::string()> closedHint;
  // Something has been put into it.
  void doRewardAnimation();

 protected:
  void onCreated() override;

 private:
  void createButton();
  void showTimer(bool isShown);
  void onTriggered(rt::Event& event);
  void onBoostersChange(rt::Event& event);
  void onTimer(rt::Event& event);
  void onShowPreviousBooster(rt::Event& event);
  void updateMOELTime();
  bool isMedal() const;
  bool isOwned() const;
  bool isForSale() const;
  std::string hint() const;

  const std::string _type;
  const std::string _boost;
  const Mode _mode;
  const bool _isOnPopUp;
  int _count;
  bool _enabled, _selected = false, _forceSelected = false;
  rt::Ref<rt::Button> _button;
  bool _isGlowing = false;

  // Given by the layout.
  rt::Ref<rt::Image> _boostslot_image, _item;
  rt::Ref<rt::DisplayObject> _plus, _generic_check_green, _glow;
  rt::Ref<rt::TextField> _countText, _timerText, _MOELTimerText;
  rt::Ref<rt::Container> _timerSprite, _MOELTimer;
};

}  // namespace match
