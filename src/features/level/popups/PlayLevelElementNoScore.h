#pragma once

#include "features/level/popups/PlayLevelElement.h"

namespace match {

// The same where stars count in place of points: it tells those that can't be won any more from those that
// can, and which try this is. The sign of the try explains the rest.
class PlayLevelElementNoScore : public PlayLevelElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  std::string_view treeLayout() const override { return "PlayLevelNoScorePopUpLayout"; }
  void showStars() override;

 private:
  rt::Ref<rt::DisplayObject> _playLevelBrokenStar1, _playLevelBrokenStar2, _starsBg, _ftwStars;
  rt::Ref<rt::Button> _ftwButton, _stwButton;
};

}  // namespace match
