/*
 * Declares the body of the popup for a level about to be played, and where a variant may differ.
 * init() drives it all; a subclass names its own tree in treeLayout() and counts stars its own way
 * in showStars().
 */
#pragma once

#include "features/level/popups/LevelPopupElement.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"

namespace match {

// A level before it's played: a friend tells what they would like, and its stars lie below.
class PlayLevelElement : public LevelPopupElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init(bool refresh = false) override;

 protected:
  virtual std::string_view treeLayout() const { return "PlayLevelPopUpLayout"; }
  virtual void showStars();

  // A subclass that overrides showStars() hides this overload, so it must call
  // PlayLevelElement::showStars(count) by its full name.
  void showStars(int count);

  rt::Ref<rt::DisplayObject> _playLevelProgressStar0, _playLevelProgressStar1, _playLevelProgressStar2;
  rt::Ref<rt::TextField> _playLevelTitle, _playLevelBodyTitle, _playLevelBodyText;
  rt::Ref<rt::Image> _playLevelTypeImage;
  rt::Ref<rt::Container> _sombreroPrizeIcon, _mainImage, _wish, _goals, _boosters, _videoLayout,
      _playButtonAdsRef;
  rt::Ref<rt::Button> _playButton;

 private:
  void showOrder(const std::string& levelType);
  void showGoals();
  void showStreakPrize() const;
  void tellOfFreeBoosters();
  void showBoosters(bool refresh);
  int stars() const;
};

}  // namespace match
