#include "features/competitions/PVPCollectionEventRankPopup.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

constexpr double ROW = 74;

}  // namespace

const rt::Class& PVPCollectionEventRankPopup::type() {
  using Me = PVPCollectionEventRankPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPCollectionEventRankPopup",
                            PVPRankingPopup::type())
          .fields<&Me::_collectObjectImage, &Me::_rankScrollContainer>();
  return type;
}
RT_CLASS(PVPCollectionEventRankPopup)
USES_LAYOUT(PVPCollectionEventRankPopup, "PVPCollectionEventRankPopupLayout")

PVPCollectionEventRankPopup::PVPCollectionEventRankPopup(PVPCollectionEventInstance& instance, bool isOver)
    : _instance(&instance), _isOver(isOver) {}

void PVPCollectionEventRankPopup::init(bool refresh) {
  buildLayout("PVPCollectionEventRankPopupLayout");
  // Those who climbed here before are gone.
  _isClimbing = false;
  if (const auto piece = _assetManager.getTexture(_instance->collectionItemTextureName()))
    DisplayUtils::showInBox(_collectObjectImage->height(), *_collectObjectImage, piece);
  addRows();
  if (_isOver) {
    _timerText->setText("00:00:00");
  } else {
    Countdown::show(
        *_timerText, [event = _instance] { return event->timeLeftInSecond(); }, [this] { closePopUp(); });
    int& seen = PVPCollectionEventManager::current()->previousRankIndexInLeaderBoard;
    const int before = std::exchange(seen, std::max(_own, 0));
    if (_own >= 0 && before > _own && before < static_cast<int>(_rows.size())) climb(before);
  }
  _rankScrollContainer->on("scroll", *this, [this](rt::Event&) { pin(); });
  pin();
  EventPopup::init(refresh);
}

void PVPCollectionEventRankPopup::addRows() {
  _rows.clear();
  _own = -1;
  rt::ScrollContainer& list = *_rankScrollContainer;
  list.setHorizontalPolicy(rt::ScrollPolicy::off);
  for (const PVPEventInstance::Rank& rank : _instance->rankArray()) {
    const auto row = rt::make<PVPRankRow>(rank, _instance->band());
    row->setY(ROW * static_cast<double>(_rows.size()));
    if (rank.currentUser) _own = static_cast<int>(_rows.size());
    _rows.push_back(row);
    list.addChild(row);
  }
  // Above all others.
  if (_own >= 0) list.addChild(_rows[_own]);
  fit(list, ROW * static_cast<double>(_rows.size()));
}

// Those who were passed go down by one.
void PVPCollectionEventRankPopup::climb(int before) {
  constexpr double BASE = 0.7, EACH = 0.15;
  const double seconds = BASE + EACH * (before - _own);
  rt::Tweens& tweens = UiKit::tweens();
  const auto move = [&](PVPRankRow& row, double by) {
    const double end = row.y();
    row.setY(end + by);
    tweens.tween(row, seconds).to("y", end).ease(rt::Ease::linear);
  };
  move(*_rows[_own], ROW * (before - _own));
  for (int i = _own + 1; i <= before; ++i) move(*_rows[i], -ROW);
  _isClimbing = true;
  tweens.after(seconds, *_rows[_own], [this] {
    _isClimbing = false;
    pin();
  });
  rt::ScrollContainer& list = *_rankScrollContainer;
  if (ROW * before <= list.height()) return;
  list.setTouchable(false);
  list.setScrollY(ROW * before);
  list.scrollTo(0, ROW * _own, seconds);
  tweens.after(seconds, list, [&list] { list.setTouchable(true); });
}

void PVPCollectionEventRankPopup::pin() {
  if (_own < 0 || _isClimbing) return;
  const double top = _rankScrollContainer->scrollY();
  const double bottom = std::max(top, top + _rankScrollContainer->height() - ROW);
  _rows[_own]->setY(std::clamp(ROW * _own, top, bottom));
}

}  // namespace match
