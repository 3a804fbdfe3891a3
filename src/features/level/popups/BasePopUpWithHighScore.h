#pragma once

#include <map>
#include <string>

#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/level/popups/HighScoreElement.h"
#include "features/level/popups/INextToHighScore.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// The frame of the popups around a level: before it, after a win, after a loss. A subclass makes the main
// element and says what its buttons do, by their names. A name with "exit" in it leaves the level.
class BasePopUpWithHighScore : public BaseGamePopup {
 public:
  using Actions = std::map<std::string, Callback, std::less<>>;
  // How far the main element covers the friends below it.
  static constexpr double OVERLAP = 40;

  explicit BasePopUpWithHighScore(Actions buttonActionMap) : _buttonActionMap(std::move(buttonActionMap)) {}

  // They always come and go in the same way, whatever motion is asked for.
  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  virtual rt::Ref<INextToHighScore> makeMainElement() = 0;
  void build() override;
  // Taps on others do nothing.
  virtual bool isEnabled(std::string_view) const { return true; }
  void init(bool refresh = false) override;
  void centerPopUp() override;
  // What lies below the main element: the player's friends, where there are any.
  virtual double extraHeight() const;
  virtual HighScoreElement::Style highScoreStyle() const { return HighScoreConnectFB::CONNECT_WITH_FRIEND; }
  std::vector<std::string> getLoadingAssets(std::vector<std::string> = {}) const override { return {}; }
  // Another level or map has come: nothing leads out of this one any more.
  void onStartGame() override;
  void onClosed() override;

  Singleton& _singleton = Singleton::instance();
  GameQuestions& _questions = _singleton.questions();
  rt::Ref<INextToHighScore> _mainElement;
  // None where nobody is to be shown friends.
  rt::Ref<HighScoreElement> _highScoreElement;
  // Stars count in place of points. It stays so, even if the configs change.
  const bool _isWithoutScore = GameConfig::SCORE_REMOVAL_ENABLED;

 private:
  void addHighScore();
  void onTrigger(rt::Event& event);

  const Actions _buttonActionMap;
  bool _isBroken = false;
};

}  // namespace match
