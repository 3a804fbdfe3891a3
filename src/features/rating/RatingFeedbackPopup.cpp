/*
 * Lets the player tick reasons and sends the ticks as one string of digits. The layout's rows are
 * matched by index across four containers: buttons, texts, checks and selections. _ticks holds the
 * state, showTick brings it to the screen, and onSubmit reads it back in row order.
 */
#include "features/rating/RatingFeedbackPopup.h"

#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "config/TextManager.h"
#include "features/rating/RatingsManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The size of reasons in languages whose letters the system draws.
constexpr double UNSCALED = 35;

}  // namespace

const rt::Class& RatingFeedbackPopup::type() {
  using Me = RatingFeedbackPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.RatingFeedbackPopup", BaseGamePopup::type())
          .fields<&Me::_toggleButtons, &Me::_checks, &Me::_selected, &Me::_texts, &Me::_submitBtn,
                  &Me::_closeBtn>();
  return type;
}
RT_CLASS(RatingFeedbackPopup)
USES_LAYOUT(RatingFeedbackPopup, "RatingFeedbackPopup")

RatingFeedbackPopup::RatingFeedbackPopup(RatingsManager& ratingManager)
    : _ratingManager(ratingManager), _startTime(ratingManager.now()) {
  // It's dark already.
  _overlayAlpha = 0;
}

// A row without a reason isn't there.
void RatingFeedbackPopup::init(bool refresh) {
  buildLayout("RatingFeedbackPopup");
  const std::vector<std::string> options = _ratingManager.feedBackOptions();
  const int rows = _toggleButtons->childCount();
  // Ticks made before a refresh are kept, as resize only adds or drops rows at the end; new ones
  // start unticked.
  _ticks.resize(rows);
  for (int row = 0; row < rows; ++row) {
    auto& button = dynamic_cast<rt::Button&>(*_toggleButtons->childAt(row));
    auto& text = dynamic_cast<rt::TextField&>(*_texts->childAt(row));
    // With 5 rows and 3 options, rows 3 and 4 are hidden. Options beyond the last row aren't
    // shown.
    const bool isUsed = static_cast<size_t>(row) < options.size();
    button.setVisible(isUsed);
    text.setVisible(isUsed);
    if (isUsed) text.setText(TextManager().getText(options[row]));
    if (!LocalizationUtil::isRomanLanguageAndLocale(GameConfig::language)) {
      text.setAutoScale(false);
      text.setFontSize(UNSCALED);
    }
    // The row is captured by value, since the loop's own variable is gone when the button is
    // pressed.
    button.on("triggered", *this, [this, row](rt::Event&) {
      _ticks[row] = !_ticks[row];
      showTick(row);
    });
    showTick(row);
  }
  // Else they would take the touches of the rows below them.
  for (const rt::Ref<rt::Container>& layer : {_selected, _checks, _texts}) layer->setTouchable(false);
  _submitBtn->on<&RatingFeedbackPopup::onSubmit>("triggered", *this);
  _closeBtn->on<&RatingFeedbackPopup::onExit>("triggered", *this);
  BaseGamePopup::init(refresh);
}

void RatingFeedbackPopup::showTick(int reason) {
  _checks->childAt(reason)->setVisible(_ticks[reason]);
  _selected->childAt(reason)->setVisible(_ticks[reason]);
}

void RatingFeedbackPopup::onSubmit() {
  std::string feedback;
  // Hidden rows are written too, so the length depends on the layout: 4 rows with only the first
  // ticked give "1_0_0_0".
  for (const bool isTicked : _ticks)
    feedback += std::string(feedback.empty() ? "" : "_") + (isTicked ? "1" : "0");
  // The time sent counts from when this popup was made, not the one below it.
  _ratingManager.submitFeedback(_startTime, feedback);
  closePopUp();
}

}  // namespace match
