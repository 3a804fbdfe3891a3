#pragma once

#include <array>
#include <string>

#include "features/level/popups/LevelPopupElement.h"
#include "runtime/controls/Button.h"

namespace match {

// A won level: its friend cheers, one star after the other falls into its place, and the score runs up. All
// of that takes a second, and a touch anywhere shows the end of it at once.
class LevelCompletedElement : public LevelPopupElement {
 public:
  static constexpr int NUM_STARS = 3;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init(bool refresh = false) override;
  void playStarAnimation();
  // Whatever still moves ends, and is gone.
  void stopEffect();

 protected:
  // What every layout of a won level fills.
  static const rt::Class& typeWithoutScore();
  virtual std::string_view treeLayout() const { return "LevelCompletedPopupLayout"; }
  // Those that were won.
  virtual int stars() const;
  // What lies below them: the score, which runs up while they fall or is there at once, and the best so far.
  virtual void initResult();
  virtual void runResult(double seconds);
  virtual void showResult();

 private:
  void showFriend();
  void showScore(double score);
  void placeButtons();
  void dropStar(int star);
  void starLandEffect(int star);
  void cheer() const;
  void celebrate();
  void onTouched(rt::Event& event);

  std::array<rt::Ref<rt::DisplayObject>, NUM_STARS> starImages() const {
    return {_starFilled0, _starFilled1, _starFilled2};
  }

  rt::Ref<rt::TextField> _titleText, _bodyLabelUpper, _bodyLabelLower;
  rt::Ref<rt::Button> _nextButton, _shareButton, _exitButton;
  rt::Ref<rt::DisplayObject> _starFilled0, _starFilled1, _starFilled2;
  rt::Ref<rt::Container> _mainImage_ingredient, _mainImage_decorating, _mainImage_popsicle, _mainImage_waffle,
      _mainImage_event;
  rt::Ref<rt::Container> _effects;
  std::string _scoreText;
  double _shownScore = 0, _starScale = 1;
  // Stars that lie in their places.
  int _landed = NUM_STARS;
};

}  // namespace match
