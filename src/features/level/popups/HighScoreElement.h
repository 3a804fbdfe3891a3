#pragma once

#include "features/level/popups/HighScoreConnectFB.h"

namespace match {

// The player's friends, below the popup of a level. Whoever isn't connected with them is asked to.
class HighScoreElement : public BaseUiElement {
 public:
  using Style = HighScoreConnectFB::Style;
  explicit HighScoreElement(Style style = Style::CONNECT_WITH_FRIEND,
                            BasePopUpWithHighScore* basePopup = nullptr);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Whether there is anybody to show it to, and any network of friends.
  static bool isDue();
  void init();

 private:
  void onClosePopup();

  const Style _style;
  const rt::Weak<BasePopUpWithHighScore> _basePopup;
};

}  // namespace match
