/*
 * Builds the tower's five small popups and opens them, along with its menu and game screens. In
 * each popup, init builds the layout, fills in what is shown, wires the buttons and then hands
 * over to the base class. Numbers and rewards come from the tower and its shop, and no popup
 * changes them while it is merely open, except the success popup, which claims the pool. What a
 * button leads to is mostly handed to closePopUp as an action, so one popup closes as the next
 * step follows.
 */
#include "features/tower/MysteryTowerPopups.h"

#include <utility>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/tower/MysteryTowerGameScreen.h"
#include "features/tower/MysteryTowerMenuScreen.h"
#include "features/tower/MysteryTowerPurchaseAssistant.h"
#include "features/tower/MysteryTowerSounds.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

using Button = rt::Ref<rt::DisplayObject>;
using Text = rt::Ref<rt::TextField>;

class MysteryTowerNeedKeysPopUp final : public MysteryTowerPopup {
 public:
  static const rt::Class& type() {
    using Me = MysteryTowerNeedKeysPopUp;
    // Defined once, at the first call. The members listed here are the ones init uses straight
    // after buildEvent, and nothing else in this class sets them, so a new layout member has to be
    // added to this list as well.
    static const rt::Class& type =
        rt::Class::define<Me>("com.vessoria.match.ui.popup.MysteryTowerNeedKeysPopUp",
                              MysteryTowerPopup::type())
            .fields<&Me::_firstAmountKeys, &Me::_firstPriceButton, &Me::_firstPriceButtonText,
                    &Me::_secondAmountKeys, &Me::_secondPriceButton, &Me::_secondPriceButtonText,
                    &Me::_thirdAmountKeys, &Me::_thirdPriceButton, &Me::_thirdPriceButtonText>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  // The layout has to be built first, since the three offers dereference its members. The numbers
  // 0 to 2 are places in the tower's list of key amounts, which therefore needs at least three
  // entries.
  void init(bool refresh) override {
    buildEvent("MysteryTowerNeedKeysPopUp", {});
    offer(0, *_firstAmountKeys, *_firstPriceButton, *_firstPriceButtonText);
    offer(1, *_secondAmountKeys, *_secondPriceButton, *_secondPriceButtonText);
    offer(2, *_thirdAmountKeys, *_thirdPriceButton, *_thirdPriceButtonText);
    MysteryTowerPopup::init(refresh);
  }

 private:
  // Fills one row and wires its button. The amount shown counts the free keys too, while the price
  // covers only those that are paid for.
  void offer(int place, rt::TextField& amount, rt::DisplayObject& button, rt::TextField& price) {
    const int keys = _tower.keyAmountOption()[place].integer();
    amount.setText(rt::join("x ", keys));
    price.setText(std::to_string(_shop.calculatePriceToPay(keys)));
    button.on("triggered", *this, [this, keys](rt::Event&) {
      // A second tap while the popup closes would otherwise hand over another purchase.
      if (isClosing()) return;
      // The action holds the shop and the amount but not the popup, so it doesn't depend on the
      // popup still being there.
      closePopUp([&shop = _shop, keys] { shop.buyKeys(keys); });
    });
  }

  Text _firstAmountKeys, _firstPriceButtonText, _secondAmountKeys, _secondPriceButtonText, _thirdAmountKeys,
      _thirdPriceButtonText;
  Button _firstPriceButton, _secondPriceButton, _thirdPriceButton;
};
RT_CLASS(MysteryTowerNeedKeysPopUp)
USES_LAYOUT(MysteryTowerNeedKeysPopUp, "MysteryTowerNeedKeysPopUp")

class MysteryTowerLastChancePopUp final : public MysteryTowerPopup {
 public:
  static const rt::Class& type() {
    using Me = MysteryTowerLastChancePopUp;
    static const rt::Class& type =
        rt::Class::define<Me>("com.vessoria.match.ui.popup.MysteryTowerLastChancePopUp",
                              MysteryTowerPopup::type())
            .fields<&Me::_keepPlayingAmount, &Me::_keepPlayingButton, &Me::_leaveRewardsButton,
                    &Me::_rewardsScrollContainer>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh) override {
    buildEvent("MysteryTowerLastChancePopUp", {});
    // Asking for the price also sets it on the store's item; buyKeepPlaying asks again before it
    // sends its request.
    _keepPlayingAmount->setText(std::to_string(_shop.obtainKeepPlayingValue()));
    fillPool(*_rewardsScrollContainer, _tower.userRewardPool());
    _keepPlayingButton->on("triggered", *this,
                           [this](rt::Event&) { closePopUp([&shop = _shop] { shop.buyKeepPlaying(); }); });
    // Giving up ends the climb as lost, and claimRewards isn't called on this way out. The game is
    // quit before the sounds leave, because leaving also sends CONTINUED on the bus.
    _leaveRewardsButton->on("triggered", *this, [this](rt::Event&) {
      closePopUp([&tower = _tower, &sounds = _sounds] {
        tower.quitGame(MysteryTowerManager::LOST);
        sounds.leave();
      });
    });
    MysteryTowerPopup::init(refresh);
  }

 private:
  Text _keepPlayingAmount;
  Button _keepPlayingButton, _leaveRewardsButton;
  rt::Ref<rt::ScrollContainer> _rewardsScrollContainer;
};
RT_CLASS(MysteryTowerLastChancePopUp)
USES_LAYOUT(MysteryTowerLastChancePopUp, "MysteryTowerLastChancePopUp", "poolIsEmpty")

class MysteryTowerAreYouSurePopUp final : public MysteryTowerPopup {
 public:
  static const rt::Class& type() {
    using Me = MysteryTowerAreYouSurePopUp;
    static const rt::Class& type =
        rt::Class::define<Me>("com.vessoria.match.ui.popup.MysteryTowerAreYouSurePopUp",
                              MysteryTowerPopup::type())
            .fields<&Me::_keepGoingButton, &Me::_leaveWithRewardsButton, &Me::_rewardsScrollContainer>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  // Neither button ends the climb here: one only closes the popup, the other goes on to the
  // success popup, which does the paying and the quitting. If the game is quit by other means, the
  // popup closes by itself.
  void init(bool refresh) override {
    buildEvent("MysteryTowerAreYouSurePopUp", {});
    fillPool(*_rewardsScrollContainer, _tower.userRewardPool());
    _keepGoingButton->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
    // Solenne may have come to the top meanwhile.
    _notificationDispatcher.once(NotificationType::MYSTERY_TOWER_QUIT_GAME, *this,
                                 [this](rt::Event&) { closePopUp(); });
    // showSuccess checks once more that a game is running, so nothing opens if the climb has ended
    // by then.
    _leaveWithRewardsButton->on("triggered", *this,
                                [this](rt::Event&) { closePopUp(&MysteryTowerPopups::showSuccess); });
    MysteryTowerPopup::init(refresh);
  }

 private:
  Button _keepGoingButton, _leaveWithRewardsButton;
  rt::Ref<rt::ScrollContainer> _rewardsScrollContainer;
};
RT_CLASS(MysteryTowerAreYouSurePopUp)
USES_LAYOUT(MysteryTowerAreYouSurePopUp, "MysteryTowerAreYouSurePopUp", "poolIsEmpty")

class MysteryTowerSuccessPopUp final : public MysteryTowerPopup {
 public:
  static const rt::Class& type() {
    using Me = MysteryTowerSuccessPopUp;
    static const rt::Class& type =
        rt::Class::define<Me>("com.vessoria.match.ui.popup.MysteryTowerSuccessPopUp",
                              MysteryTowerPopup::type())
            .fields<&Me::_playAgainButton, &Me::_rewardsScrollContainer>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }
  // Ending the climb hangs on closing rather than on a button, so that each way of closing that
  // comes through here counts. The flag is set by the first call; a second one still reaches the
  // base class but neither quits the game nor resets the music again.
  void closePopUp(Callback action, TweenMotion motion, Callback closed) override {
    if (!std::exchange(_isOver, true)) {
      // The tower is asked for the result while the game is still on, before quitGame gets it.
      _tower.quitGame(_tower.resultOfLeaving());
      _sounds.leave();
    }
    MysteryTowerPopup::closePopUp(std::move(action), std::move(motion), std::move(closed));
  }

 protected:
  // Shows the pool first and claims it afterwards, once the base class is done.
  void init(bool refresh) override {
    buildEvent("MysteryTowerSuccessPopUp", {});
    fillPool(*_rewardsScrollContainer, _tower.userRewardPool());
    // All three arguments are spelled out because the override above hides the base's closePopUp
    // and has no defaults of its own.
    _playAgainButton->on("triggered", *this,
                         [this](rt::Event&) { closePopUp(&MysteryTowerPopups::showMenu, {}, {}); });
    MysteryTowerPopup::init(refresh);
    // A refresh runs init again on the same popup. Claiming only the first time keeps the pool
    // from being paid twice, and the kept list lets the text be told again.
    if (!refresh) _won = _tower.claimRewards();
    tellKnownPart(_won);
  }
  // Confetti waits until the popup has finished appearing, and is left out when nothing was won or
  // effects are turned off.
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override {
    MysteryTowerPopup::onDisplayPopUpTweenComplete(actionCallback);
    if (GameConfig::GENERAL_EFFECT_ENABLED && !_won.empty()) throwConfetti({290, 244}, true);
  }

 private:
  bool _isOver = false;
  // What claimRewards gave at the first init; it outlives a refresh.
  std::vector<RewardDef> _won;
  Button _playAgainButton;
  rt::Ref<rt::ScrollContainer> _rewardsScrollContainer;
};
RT_CLASS(MysteryTowerSuccessPopUp)
USES_LAYOUT(MysteryTowerSuccessPopUp, "MysteryTowerSuccessPopUp", "partAgain", "poolIsEmpty")

class MysteryTowerHelpLayout final : public MysteryTowerPopup {
 public:
  static const rt::Class& type() {
    using Me = MysteryTowerHelpLayout;
    static const rt::Class& type =
        rt::Class::define<Me>("com.vessoria.match.ui.popup.MysteryTowerHelpLayout", MysteryTowerPopup::type())
            .fields<&Me::_playButton>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh) override {
    // Both layouts need a play button, as the next line uses it whichever was built. Each is
    // declared with its own USES_LAYOUT below.
    buildEvent(_tower.isLiteVersion() ? "MysteryTowerLiteHelpLayout" : "MysteryTowerHelpLayout", {});
    _playButton->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
    MysteryTowerPopup::init(refresh);
  }

 private:
  Button _playButton;
};
RT_CLASS(MysteryTowerHelpLayout)
USES_LAYOUT(MysteryTowerHelpLayout, "MysteryTowerHelpLayout")
USES_LAYOUT(MysteryTowerHelpLayout, "MysteryTowerLiteHelpLayout")

}  // namespace

// Opens the menu unless one is already open. One that is closing doesn't count, so playing again
// right after a climb gets a new menu.
void MysteryTowerPopups::showMenu() {
  // Its pictures may take a moment, in which players tap again.
  static rt::Weak<MysteryTowerMenuScreen> shown;
  if (shown && shown->isOpen() && !shown->isClosing()) return;
  const auto menu = rt::make<MysteryTowerMenuScreen>();
  // Noted before it is displayed, so that a further tap finds it. The handle is weak and doesn't
  // keep a closed menu alive.
  shown = menu.get();
  menu->displayAsScreen();
}

void MysteryTowerPopups::showGame() {
  rt::make<MysteryTowerGameScreen>()->displayAsScreen();
}

void MysteryTowerPopups::showKeys() {
  rt::make<MysteryTowerNeedKeysPopUp>()->displayPopUp();
}

void MysteryTowerPopups::showLastChance() {
  rt::make<MysteryTowerLastChancePopUp>()->displayPopUp();
  MysteryTowerSounds::play(Sounds::SFX_SNAKE_POPUP_LAST_CHANCE);
}

void MysteryTowerPopups::showAreYouSure() {
  rt::make<MysteryTowerAreYouSurePopUp>()->displayPopUp();
  MysteryTowerSounds::play(Sounds::SFX_WANT_TO_LEAVE_POP_UP);
}

// The popup claims rewards as it opens and quits the game as it closes, so it must not open
// without a running climb. It may be called late, as the action of another popup's closing.
void MysteryTowerPopups::showSuccess() {
  if (!MysteryTowerManager::current()->gameStarted()) return;
  rt::make<MysteryTowerSuccessPopUp>()->displayPopUp();
  MysteryTowerSounds::play(Sounds::STINGER_WIN_POP_UP);
}

void MysteryTowerPopups::showHelp() {
  rt::make<MysteryTowerHelpLayout>()->displayPopUp();
}

}  // namespace match
