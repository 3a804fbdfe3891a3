/*
 * Asks how the player likes the game and sends each answer its own way. Each of the three buttons
 * is first reported through click. Then the popup closes, closes and goes on to the store, or
 * hides and opens a RatingFeedbackPopup.
 */
#include "features/rating/RatingPopup.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "features/rating/RatingFeedbackPopup.h"
#include "features/rating/RatingsManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// As the analysts know them.
constexpr std::string_view CLOSE_BUTTON_ID = "closeButton", GO_RANK_ID = "5_option",
                           ONE_TO_FOUR_STARS_ID = "1-4_option";
// In seconds.
constexpr double STAR_GROWS = 0.3, FIRST_STAR = 0.35, NEXT_STAR = 0.08;

}  // namespace

const rt::Class& RatingPopup::type() {
  using Me = RatingPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.RatingPopup", BaseGamePopup::type())
          .fields<&Me::_stars, &Me::_closeBtn, &Me::_goRankBtn, &Me::_goSurveyBtn, &Me::_subTitle,
                  &Me::_greenBtnText, &Me::_yellowBtnText>();
  return type;
}
RT_CLASS(RatingPopup)
USES_LAYOUT(RatingPopup, "RatingPopup")

RatingPopup::RatingPopup(RatingsManager& ratingManager)
    : _ratingManager(ratingManager), _startTime(ratingManager.now()) {}

void RatingPopup::init(bool refresh) {
  buildLayout("RatingPopup");
  sizeTexts();
  // A refresh builds the same question again, so it neither counts as a new start nor lets the
  // stars grow once more.
  if (!refresh) _ratingManager.tracking().taskStart();
  _closeBtn->on<&RatingPopup::onClose>("triggered", *this);
  _goRankBtn->on<&RatingPopup::onGoRank>("triggered", *this);
  _goSurveyBtn->on<&RatingPopup::onGoSurvey>("triggered", *this);
  if (!refresh) growStars();
  BaseGamePopup::init(refresh);
}

// Where letters are drawn by the system, shrunk ones are hard to read; they have room enough.
void RatingPopup::sizeTexts() {
  constexpr double BUTTON = 45, SUBTITLE = 35;
  if (LocalizationUtil::isRomanLanguageAndLocale(GameConfig::language)) return;
  for (const auto& [text, size] :
       {std::pair(_subTitle, SUBTITLE), {_greenBtnText, BUTTON}, {_yellowBtnText, BUTTON}}) {
    text->setAutoScale(false);
    text->setFontSize(size);
  }
}

// One after the other, once the popup has come in.
void RatingPopup::growStars() {
  for (int i = 0; i < _stars->childCount(); ++i) {
    rt::DisplayObject& star = *_stars->childAt(i);
    // The layout's own scale is the goal of the tween, so it has to be read before it's set to 0.
    const double scale = star.scaleX();
    star.setScale(0);
    // Star 0 starts after 0.35 s; star 4 after 0.35 + 4 * 0.08 = 0.67 s, and is full at 0.97 s.
    UiKit::tweens()
        .tween(star, STAR_GROWS)
        .delay(FIRST_STAR + NEXT_STAR * i)
        .to("scale", scale)
        .ease(rt::Ease::backOut);
  }
}

// The reasons lie over this popup, and take it with them.
void RatingPopup::initListeners() {
  BaseGamePopup::initListeners();
  _notificationDispatcher.on<&RatingPopup::onOtherClosed>(NotificationType::CLOSE_POPUP, *this);
}

void RatingPopup::click(std::string_view what) const {
  _ratingManager.tracking().appPopupClicked(getPopupName(), what);
}

void RatingPopup::onClose() {
  click(CLOSE_BUTTON_ID);
  closePopUp();
}

void RatingPopup::onGoRank() {
  click(GO_RANK_ID);
  _ratingManager.tracking().taskUpdate(_startTime, GO_RANK_ID);
  // The callback holds the manager itself and not this popup, which may be gone by then.
  closePopUp([&manager = _ratingManager] { manager.goToStore(); });
}

void RatingPopup::onGoSurvey() {
  click(ONE_TO_FOUR_STARS_ID);
  // Only hidden, as closing waits for the CLOSE_POPUP heard in onOtherClosed. No task update is
  // sent here; that comes with submitFeedback, if the player submits.
  setVisible(false);
  rt::make<RatingFeedbackPopup>(_ratingManager)->displayPopUp();
}

}  // namespace match
