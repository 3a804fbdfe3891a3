#include "features/forgotten/LeaderBoardBasePopUp.h"

#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double ROW = 84;

}  // namespace

const rt::Class& LeaderBoardBasePopUp::type() {
  using Me = LeaderBoardBasePopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.LeaderBoardBasePopUp", EventPopup::type())
          .fields<&Me::_inTopTenScroller, &Me::_notInTopTenScroller, &Me::_notInTopTenContainer,
                  &Me::_topThreeLayout, &Me::_rankTabButton, &Me::_rewardsTabButton, &Me::_rankTabGFX,
                  &Me::_rewardsTabGFX>();
  return type;
}
RT_CLASS(LeaderBoardBasePopUp)
USES_LAYOUT(LeaderBoardBasePopUp, "LeaderboardBaseLayout")

LeaderBoardBasePopUp::LeaderBoardBasePopUp(EOCLeaderboardInstance& board, Callback exitCallback)
    : EventPopup("event_competition", std::move(exitCallback)), _board(&board) {}

void LeaderBoardBasePopUp::init(bool refresh) {
  buildLayout("LeaderboardBaseLayout");
  _rows.clear();
  for (const auto& list : {_inTopTenScroller, _notInTopTenScroller})
    list->setHorizontalPolicy(rt::ScrollPolicy::off);
  const bool isInTopTen = _board->isUserInTopTen();
  _inTopTenScroller->setVisible(isInTopTen);
  _notInTopTenContainer->setVisible(!isInTopTen);
  if (isInTopTen) {
    addRows(_board->topTenUsers(), *_inTopTenScroller);
  } else {
    addRows(_board->topThreeUsers(), *_topThreeLayout);
    _notInTopTenScroller->setScrollY(addRows(_board->userSurrounds(), *_notInTopTenScroller));
  }
  _rankTabButton->on("triggered", *this, [this](rt::Event&) { showTab(false); });
  _rewardsTabButton->on("triggered", *this, [this](rt::Event&) { showTab(true); });
  showTab(_areRewardsShown);
  EventPopup::init(refresh);
}

double LeaderBoardBasePopUp::addRows(const rt::Value& users, rt::Container& list) {
  double y = 0, own = 0;
  for (const rt::Value& user : users.items()) {
    const auto row = rt::make<LeaderBoardTabElement>(*_board, user);
    row->setY(y);
    if (row->isOwn()) own = y;
    list.addChild(row);
    _rows.push_back(row);
    y += ROW;
  }
  return own;
}

void LeaderBoardBasePopUp::showTab(bool rewards) {
  _areRewardsShown = rewards;
  _rankTabGFX->setVisible(!rewards);
  _rewardsTabGFX->setVisible(rewards);
  for (const Row& row : _rows) rewards ? row->showRewards() : row->showRank();
}

}  // namespace match
