#include "features/rating/RatingPopup.h"

#include "app/NotificationType.h"
#include "features/rating/RatingFeedbackPopup.h"
#include "features/rating/RatingsManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// As the analysts know them.
constexpr std::string_view CLOSE_BUTTON_ID = "closeButton", GO_RANK_ID = "5_option",
                           ONE_TO_FOUR_STARS_ID = "1-4_option";
// In seconds.
constexpr double STAR_GROWS = 0.3, NEXT_STAR = 0.05;

}  // namespace

const rt::Class& RatingPopup::type() {
  using Me = RatingPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.RatingPopup", BaseGamePopup::type())
          .field<&Me::_stars>("_stars")
          .field<&Me::_subTitle>("_subTitle")
          .field<&Me::_closeBtn>("_closeBtn")
          .field<&Me::_goRankBtn>("_goRankBtn")
          .field<&Me::_goSurveyBtn>("_goSurveyBtn");
  return type;
}
RT_CLASS(RatingPopup)
USES_LAYOUT(RatingPopup, "RatingPopup", "star1", "star2", "star3", "star4", "star5", "full")

RatingPopup::RatingPopup(RatingsManager& ratingManager)
    : _ratingManager(ratingManager), _startTime(ratingManager.now()) {}

void RatingPopup::init(bool refresh) {
  buildLayout("RatingPopup");
  if (!refresh) _ratingManager.tracking().taskStart();
  for (int number = 1; number <= MOST; ++number)
    star(number).on("triggered", *this, [this, number](rt::Event&) { choose(number); });
  _closeBtn->on<&RatingPopup::onClose>("triggered", *this);
  _goRankBtn->on<&RatingPopup::onGoRank>("triggered", *this);
  _goSurveyBtn->on<&RatingPopup::onGoSurvey>("triggered", *this);
  showStars();
  BaseGamePopup::init(refresh);
}

// The reasons lie over this popup, and take it with them.
void RatingPopup::initListeners() {
  BaseGamePopup::initListeners();
  _notificationDispatcher.on<&RatingPopup::onOtherClosed>(NotificationType::CLOSE_POPUP, *this);
}

void RatingPopup::removeListeners() {
  _notificationDispatcher.off<&RatingPopup::onOtherClosed>(NotificationType::CLOSE_POPUP, *this);
  BaseGamePopup::removeListeners();
}

rt::Button& RatingPopup::star(int number) const {
  return dynamic_cast<rt::Button&>(*_stars->find("star" + std::to_string(number)));
}

void RatingPopup::choose(int stars) {
  _chosen = stars;
  showStars();
  for (int number = 1; number <= stars; ++number) {
    rt::DisplayObject& full = *star(number).find("full");
    full.setScale(0.5);
    UiKit::instance()
        .engine.plain.tween(full, STAR_GROWS)
        .delay(NEXT_STAR * (number - 1))
        .to("scale", 1)
        .ease(rt::Ease::backOut);
  }
}

// There is nothing to send before the first tap.
void RatingPopup::showStars() {
  for (int number = 1; number <= MOST; ++number) star(number).find("full")->setVisible(number <= _chosen);
  _subTitle->setVisible(_chosen == 0);
  _goRankBtn->setVisible(_chosen == MOST);
  _goSurveyBtn->setVisible(_chosen > 0 && _chosen < MOST);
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
  closePopUp([&manager = _ratingManager] { manager.goToStore(); });
}

void RatingPopup::onGoSurvey() {
  click(ONE_TO_FOUR_STARS_ID);
  setVisible(false);
  rt::make<RatingFeedbackPopup>(_ratingManager)->displayPopUp();
}

}  // namespace match
