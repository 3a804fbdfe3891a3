#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

class RatingsManager;

// What could be better: reasons from the config, of which a player ticks as many as they like.
class RatingFeedbackPopup : public BaseGamePopup {
 public:
  explicit RatingFeedbackPopup(RatingsManager& ratingManager);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void showTick(int reason);
  void onSubmit();

  RatingsManager& _ratingManager;
  const double _startTime;
  // One for each row of the layout.
  std::vector<bool> _ticks;
  rt::Ref<rt::Container> _toggleButtons, _checks, _selected, _texts;
  rt::Ref<rt::Button> _submitBtn, _closeBtn;
};

}  // namespace match
