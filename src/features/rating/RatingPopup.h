#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

class RatingsManager;

// How does the player like the game? Five stars lead to the store, fewer to a few reasons to choose from.
class RatingPopup : public BaseGamePopup {
 public:
  explicit RatingPopup(RatingsManager& ratingManager);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void initListeners() override;

 private:
  void growStars();
  void sizeTexts();
  void onClose();
  void onGoRank();
  void onGoSurvey();
  // One that has only made room for this one doesn't count.
  void onOtherClosed() {
    if (!isOpening()) closePopUp();
  }
  void click(std::string_view what) const;

  RatingsManager& _ratingManager;
  const double _startTime;
  rt::Ref<rt::Container> _stars;
  rt::Ref<rt::Button> _closeBtn, _goRankBtn, _goSurveyBtn;
  rt::Ref<rt::TextField> _subTitle, _greenBtnText, _yellowBtnText;
};

}  // namespace match
