#include "features/forgotten/LeaderBoardTabElement.h"

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/competitions/GSLeaderBoardController.h"
#include "features/events/LiveFeatures.h"
#include "features/forgotten/BoardPrize.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr size_t LONGEST_NAME = 11;
constexpr const char* COSTUMES = "PomoCostumes";

bool isPlayer(const rt::Value& user) {
  const std::string& id = user["id"].text();
  return !id.empty() && id == Singleton::instance().features().find<GSLeaderBoardController>()->userId();
}

// Letters may take several bytes.
std::string shortened(const std::string& name) {
  size_t letters = 0;
  for (size_t i = 0; i < name.size(); ++i) {
    const bool isStart = (name[i] & 0xC0) != 0x80;
    if (isStart && ++letters > LONGEST_NAME) return name.substr(0, i) + "...";
  }
  return name;
}

}  // namespace

const rt::Class& LeaderBoardTabElement::type() {
  using Me = LeaderBoardTabElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.LeaderBoardTabElement", BaseUiElement::type())
          .fields<&Me::_rankContainer, &Me::_rewards, &Me::_costume, &Me::_highlight, &Me::_userIcon,
                  &Me::_userName, &Me::_ownName, &Me::_userScore, &Me::_rank>();
  return type;
}
RT_CLASS(LeaderBoardTabElement)
USES_LAYOUT(LeaderBoardTabElement, "LeaderboardTabLayout", "banner_1", "banner_3", "placeholder",
            "rewardsContainer_3", "rewardsContainer_4", "reward_0", "reward_3", "asset", "amount")

LeaderBoardTabElement::LeaderBoardTabElement(const EOCLeaderboardInstance& board, rt::Value user)
    : _user(std::move(user)),
      _promised(_user["score"].number() > 0 && _user["rank"].isNumber()
                    ? board.getRewardbyRank(_user["rank"].integer())
                    : rt::Value()),
      _isOwn(isPlayer(_user)) {}

// Those who never said it are told apart by their numbers.
std::string LeaderBoardTabElement::nameOf(const rt::Value& user) {
  const std::string& id = user["id"].text();
  const std::string& name = user["display"]["name"].text();
  if (name.empty()) return shortened("Pomo" + id);
  if (name.find("TEMP_NAME") == std::string::npos) return shortened(name);
  const size_t first = id.find('a');
  if (first == std::string::npos) return shortened("GUEST " + id);
  return shortened("GUEST " + id.substr(first + 1, id.find('a', first + 1) - first - 1));
}

void LeaderBoardTabElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("LeaderboardTabLayout");
  _highlight->setVisible(_isOwn);
  const bool isNamed = !_user["display"]["name"].text().empty();
  const std::string name = _isOwn && !isNamed ? TextManager().getText("quickmap_you") : nameOf(_user);
  for (const auto& text : {_userName, _ownName}) text->setText(name);
  _userName->setVisible(!_isOwn);
  _ownName->setVisible(_isOwn);
  _userScore->setText(std::to_string(_user["score"].integer()));
  showPlace();
  fillRewards(_promised);
  dressPomo();
  showRank();
  Singleton::instance().questions().friendPicture(
      _user["display"]["img"].text(), [row = rt::Weak<LeaderBoardTabElement>(this)](const rt::Value& answer) {
        rt::Texture* picture = answer.instance<rt::Texture>();
        if (row && picture) DisplayUtils::showInBox(row->_userIcon->width(), *row->_userIcon, picture);
      });
}

void LeaderBoardTabElement::showPlace() {
  constexpr int BANNERS = 3, NO_PLACE = 500;
  const int place = _user["rank"].isNumber() ? _user["rank"].integer() + 1 : NO_PLACE;
  DisplayUtils::showOnly(*_rankContainer, rt::join("banner_", place));
  _rank->setVisible(place > BANNERS);
  _rank->setText(std::to_string(place));
}

void LeaderBoardTabElement::fillRewards(const rt::Value& rewards) {
  constexpr size_t LEAST = 3, MOST = 4;
  const size_t count = std::min(rewards.size(), MOST);
  const std::string name = rt::join("rewardsContainer_", std::max(count, LEAST));
  DisplayUtils::showOnly(*_rewards, count > 0 ? name : "");
  const auto& slots = *_rewards->child<rt::Container>(name);
  for (size_t i = 0; i < std::max(count, LEAST); ++i) {
    auto& slot = *slots.child<rt::Container>(rt::join("reward_", i));
    slot.setVisible(i < count);
    if (i >= count) continue;
    auto& picture = *slot.child<rt::Image>("asset");
    DisplayUtils::showInBox(picture.width(), picture, BoardPrize::picture(rewards[i]));
    slot.child<rt::TextField>("amount")->setText(BoardPrize::amount(rewards[i]));
  }
}

// In the costume that its player wears now.
void LeaderBoardTabElement::dressPomo() {
  const rt::Value worn = _isOwn ? Singleton::instance().questions().costumes()["worn"]
                                : _user["display"]["data"]["current_costume"];
  auto* place = _costume->child("placeholder");
  if (!worn.text().empty() && Layouts::has(COSTUMES)) {
    const rt::Ref<rt::DisplayObject> pomo = UiKit::instance().load(COSTUMES).object;
    if (const auto* all = dynamic_cast<rt::Container&>(*pomo).find("_costumesContainer"))
      DisplayUtils::showOnly(dynamic_cast<const rt::Container&>(*all), worn.text());
    DisplayUtils::movePivotToCenter(*pomo);
    pomo->setPosition(place->x(), place->y());
    pomo->setScale(place->width() / std::max(pomo->width(), pomo->height()));
    pomo->setTouchable(false);
    _costume->addChild(pomo);
  }
  place->removeFromParent(true);
}

void LeaderBoardTabElement::show(bool rewards) {
  _rewards->setVisible(rewards);
  _userScore->setVisible(!rewards);
  _costume->setVisible(!rewards);
}

}  // namespace match
