/*
 * Fills the quick map with a row for each episode and, below it, rows for the people who are
 * there. rows() joins the friends, the player and the stars into plain data, and update() gives
 * that to the list and scrolls to the player's episode. The "type" of a row tells its renderer
 * which kind to draw and onChosen() whether a tap counts. The data is a snapshot, so update() has
 * to run again when progress or friends change.
 */
#include "features/panel/MapScrollList.h"

#include <algorithm>
#include <map>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/panel/MapScrollListItemRenderer.h"
#include "features/profile/User.h"
#include "features/social/SocialDataManager.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using rt::Value;

constexpr double GAP = 8;

// By episode, those who have come furthest first.
std::map<int, std::vector<Value>> friends() {
  std::map<int, std::vector<Value>> found;
  for (const auto& [level, people] : Singleton::instance().questions().friendsByLevel().members()) {
    const std::vector<std::string_view> place = StringUtil::split(level, '_');
    // A key such as "12_5" means episode 12, game 5; one without exactly two parts is left out
    // with all its people.
    if (place.size() != 2) continue;
    const int episode = rt::toInt(rt::leadingNumber(place[0]).value_or(0));
    const int game = rt::toInt(rt::leadingNumber(place[1]).value_or(0));
    for (const Value& each : people.items()) {
      // The level is numbered through all episodes: if the episode begins at 166, its game 5 is
      // 166 + 5 - 1 = 170.
      found[episode].push_back(
          Value::object({{"type", MapScrollList::FRIEND},
                         {"fbId", each["id"]},
                         {"name", each["name"]},
                         {"photoUrl", each["photoUrl"]},
                         {"level", UserUtil::getEpisodeInfo(episode).minLevelNumericId + game - 1}}));
    }
  }
  // Stable, so friends on the same level keep the order in which they came.
  for (auto& [episode, people] : found)
    std::stable_sort(people.begin(), people.end(), [](const Value& one, const Value& other) {
      return one["level"].number() > other["level"].number();
    });
  return found;
}

}  // namespace

const rt::Class& MapScrollList::type() {
  static const rt::Class& type = rt::Class::define<MapScrollList>("match.MapScrollList", rt::List::type());
  return type;
}
RT_CLASS(MapScrollList)

MapScrollList::MapScrollList() {
  setRowFactory([] { return rt::make<MapScrollListItemRenderer>(); });
  setGap(GAP);
  setName("map_list");
  on<&MapScrollList::onChosen>("change", *this);
}

Value MapScrollList::rows() {
  User& user = *Singleton::instance().user();
  std::map<int, std::vector<Value>> people = friends();
  const SocialDataManager* data = SocialDataManager::current();
  // Put in after the friends were sorted, so the player stands first in the episode even when a
  // friend is further. The brackets make the list if no friend is there. Without social data the
  // row still has its name and level.
  people[user.unlockedEpisodePure()].insert(people[user.unlockedEpisodePure()].begin(),
                                            Value::object({{"type", FRIEND},
                                                           {"fbId", data ? data->me().fbUid : ""},
                                                           {"name", TextManager().getText("quickmap_you")},
                                                           {"photoUrl", data ? data->me().photoUrl : ""},
                                                           {"level", user.unlockedLevelIdPure()},
                                                           {"localPlayer", true}}));

  Value rows = Value::list();
  // Downwards, for the newest comes first. People in an episode above MAX_EPISODES get no row, the
  // player included.
  for (int episode = GameConfig::MAX_EPISODES; episode > 0; --episode) {
    const UserUtil::EpisodeInfo info = UserUtil::getEpisodeInfo(episode);
    int stars = 0;
    for (int game = 1; game <= info.levelCount; ++game) {
      // As on the map, a level that was won has a star, however few points it brought.
      const int least = user.getLevelScore(episode, game) > 0 ? 1 : 0;
      // In an episode of three levels, one with 3 stars, one with points but no stars and one not
      // yet won give 3 + 1 + 0 = 4 of 9.
      stars += std::max(least, user.getLevelStars(episode, game));
    }
    // May be missing, which leaves the background empty.
    const rt::Ref<EpisodeDef> def = user.getEpisodeDef(episode);
    rows.push(Value::object({{"type", MAP},
                             {"episode", episode},
                             {"background", def ? def->background : ""},
                             {"minLevel", info.minLevelNumericId},
                             {"maxLevel", info.maxLevelNumericId},
                             {"stars", stars},
                             {"totalStars", 3 * info.levelCount},
                             {"locked", user.unlockedEpisodePure() < episode}}));
    for (const Value& person : people[episode]) rows.push(person);
  }
  return rows;
}

// Copies only place and size; the scroller itself stays as it was.
void MapScrollList::layOver(const rt::DisplayObject& scroller) {
  setPosition(scroller.x(), scroller.y());
  setWidth(scroller.width());
  setHeight(scroller.height());
}

void MapScrollList::update() {
  // Has to come before the search, which looks through the new rows.
  setData(rows());
  const int unlocked = Singleton::instance().user()->unlockedEpisodePure();
  const Value::List& all = data().items();
  // The people's rows lie between the episodes, so the index can't be worked out from the episode.
  // With three episodes, the second unlocked and one friend in the third, the rows are map,
  // friend, map and the index is 2.
  const auto own = std::find_if(all.begin(), all.end(), [&](const Value& row) {
    return row["type"].text() == MAP && row["episode"].integer() == unlocked;
  });
  // Who has won everything begins at the top.
  scrollToIndex(own == all.end() ? 0 : static_cast<int>(own - all.begin()));
}

void MapScrollList::onChosen() {
  const Value row = selectedItem();
  // Cleared so that the same row can be chosen again. The row was taken before, since afterwards
  // nothing is selected.
  setSelectedIndex(-1);
  // People and locked episodes don't react, and the quick map stays open.
  if (row["type"].text() != MAP || row["locked"].boolean()) return;
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.dispatchEventWith(NotificationType::SCROLL_TO_EPISODE, false,
                        Value::object({{"episode", row["episode"]}}));
  bus.dispatchEventWith(NotificationType::CLOSE_QUICK_MAP);
}

}  // namespace match
