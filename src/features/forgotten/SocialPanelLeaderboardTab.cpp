#include "features/forgotten/SocialPanelLeaderboardTab.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/boosters/BoosterLayout.h"
#include "features/forgotten/BoardPrize.h"
#include "features/forgotten/EndOfContentManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double X = 145, Y = 100;

}  // namespace

const rt::Class& SocialPanelLeaderboardTab::type() {
  using Me = SocialPanelLeaderboardTab;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SocialPanelLeaderboardTab", SocialPanelTab::type())
          .constructor<std::string, std::string>()
          .fields<&Me::_leaderBoardContainer, &Me::_rankedNumber, &Me::_potentialRewards, &Me::_noRewards,
                  &Me::_noConnectionText, &Me::_greenBtn, &Me::_helpBtn>();
  return type;
}
RT_CLASS(SocialPanelLeaderboardTab)
USES_LAYOUT(SocialPanelLeaderboardTab, "LeaderboardPanel", "RankedLevel", "RewardsText", "rewardsGroup",
            "room")

void SocialPanelLeaderboardTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  setPosition(X, Y);
  _board = EOCLeaderboardEventManager::current()->currentEventInstance();
  _greenBtn->on("triggered", *this, [this](rt::Event&) { onGreen(); });
  _helpBtn->on("triggered", *this, [this](rt::Event&) {
    closeSocialPanel([] { EndOfContentManager::current()->showEndOfContentTutorial(); });
  });
  showPlace();
  UiKit::instance().bus.on(NotificationType::ON_LEADERBOARD_USER_DATA, *this,
                           [this](rt::Event&) { showPlace(); });
  UiKit::instance().engine.timers.every(1, *this, [this] { onTimer(); });
}

// Others have won levels meanwhile.
void SocialPanelLeaderboardTab::setOpen(bool open) {
  SocialPanelTab::setOpen(open);
  if (open) _board->setLeaderboardData();
}

void SocialPanelLeaderboardTab::showPlace() {
  const bool isOnline = Singleton::instance().networkAvailable();
  _leaderBoardContainer->setVisible(isOnline);
  _noConnectionText->setVisible(!isOnline);

  const rt::Value& own = _board->userData();
  const bool isPlaced = own["rank"].isNumber() && own["score"].number() > 0;
  const rt::Value rewards = isPlaced ? _board->getRewardbyRank(own["rank"].integer()) : rt::Value();
  _rankedNumber->child<rt::TextField>("RankedLevel")
      ->setText(isPlaced ? std::to_string(own["rank"].integer() + 1) : "-");
  _potentialRewards->setVisible(rewards.size() > 0);
  _noRewards->setVisible(rewards.size() == 0);
  addRewards(rewards);
}

std::vector<SocialPanelLeaderboardTab::Tile> SocialPanelLeaderboardTab::arrange(size_t count, double room) {
  const auto n = static_cast<double>(count);
  const bool hasRims = count < 3;
  const double gaps = hasRims ? n + 1 : n - 1;
  const bool fits = room > n * (REWARD_SIZE + REWARD_GAP) + REWARD_GAP;
  const int width = static_cast<int>(fits ? REWARD_SIZE : (room - REWARD_GAP * gaps) / n);
  const int gap = static_cast<int>(fits ? (room - REWARD_SIZE * n) / gaps : REWARD_GAP);
  std::vector<Tile> tiles;
  for (size_t i = 0; i < count; ++i)
    tiles.push_back({(hasRims ? gap : 0) + static_cast<int>(i) * (width + gap), width});
  return tiles;
}

void SocialPanelLeaderboardTab::addRewards(const rt::Value& rewards) {
  for (const auto& tile : _tiles) tile->removeFromParent(true);
  _tiles.clear();
  auto& group = *_potentialRewards->child<rt::Container>("rewardsGroup");
  const std::vector<Tile> places = arrange(rewards.size(), group.child("room")->width());
  for (size_t i = 0; i < places.size(); ++i) {
    const rt::Value& reward = rewards[i];
    const std::string& asset = reward["asset"].text();
    const auto tile = rt::make<BoosterLayout>(places[i].width, asset.empty() ? "add_rainbow_booster" : asset,
                                              BoardPrize::amount(reward));
    tile->setCustomDescription(BoardPrize::description(reward));
    if (reward["subtype"].text() == "costume")
      reward["costume"].text() == "any" ? tile->setPart() : tile->setCostume();
    tile->setX(places[i].x);
    group.addChild(tile);
    _tiles.push_back(tile);
  }
}

void SocialPanelLeaderboardTab::onTimer() {
  if (_board->timeLeft() > 0 || !_greenBtn->isVisible()) return;
  _greenBtn->setVisible(false);
  _noRewards->setVisible(false);
  _potentialRewards->setVisible(true);
  _potentialRewards->child<rt::TextField>("RewardsText")
      ->setText(TextManager().getText("pinata_party_specialpopup_generic"));
}

void SocialPanelLeaderboardTab::onGreen() {
  closeSocialPanel([] { EOCLeaderboardEventManager::current()->showPopup({}); });
}

}  // namespace match
