#pragma once

#include "features/events/LiveFeature.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// A question to somebody who wants to leave the level, with what that would cost. It has a look for each
// occasion; the green button always leads back into the level.
class QuitPopup final : public BaseGamePopup {
 public:
  struct Look {
    std::string_view name, layout;
    // Closing it without an answer keeps the player in the level.
    bool isCautious;
  };
  // All that events have at stake, a tile each; where stars count in place of points, that is the first
  // question; and one thing above all.
  static constexpr Look ARE_YOU_SURE{"AreYouSurePopUp", "AreYouSureLayout", false},
      FIRST_QUESTION{"QuitGameEventsPopup", "QuitGameEventsPopup", true},
      LAST_CHANCE{"LastChanceQuitPopup", "LastChanceQuitPopupLayoutShort", false};

  QuitPopup(const Look& look, std::vector<LosableItem> items, Callback leave);
  QuitPopup(LastChance chance, Callback leave);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return std::string(_look.name); }
  void nativeBackButtonClosePopup() override;

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  void warnOfNothing();
  void showChance();
  void onStay();

  const Look _look;
  const std::vector<LosableItem> _items;
  const LastChance _chance;
  const Callback _leave;
  rt::Ref<rt::Button> _greenButton, _redButton;
  rt::Ref<rt::Container> _events, _progress;
  rt::Ref<rt::Image> _eventImage, _itemImage;
  rt::Ref<rt::DisplayObject> _redCross;
  rt::Ref<rt::TextField> _body, _greenText;
};

}  // namespace match
