/*
 * Builds the rows that try out the friends features: made-up friends on the map, the login to the
 * social network, and news sent to it. The made-up friends are read from and written to the static
 * fields of MapElement. The news row and the Share button work on one object, and Share hands the
 * choice in it to tell, which treats plain actions and stories to a friend differently.
 */
#include "dev/settings/Sections.h"

#include <algorithm>

#include "features/map/MapElement.h"
#include "features/profile/User.h"
#include "features/social/GameSocialHelper.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// "3_12", where friends are made up on the map.
void setFakeLevel(const rt::Value& typed) {
  const std::string& level = typed.text();
  const size_t middle = level.find('_');
  // Reads only the digits in front, so "3_12" gives 3; a text that starts with no number counts as
  // 1.
  const auto number = [](const std::string& text) { return rt::toInt(rt::leadingNumber(text).value_or(1)); };
  MapElement::FakeFriendsEpisode = number(level);
  // With "3_12" the separator is at 1, so the game is read from "12". A bare "7" has no separator
  // and means episode 7, game 1.
  MapElement::FakeFriendsGame = middle == level.npos ? 1 : number(level.substr(middle + 1));
}

using Social = GameSocialHelper;

constexpr Social::Type ACTIONS[] = {Social::OG_COMPLETE_LEVEL, Social::OG_COMPLETE_WORLD,
                                    Social::OG_PASS_MAP,       Social::OG_PASS_LIST,
                                    Social::OG_COMBINE_PIECE,  Social::OG_GIVE_LIFE},
                       STORIES[] = {Social::FEED_PASSED_FRIEND_TOPSCORE, Social::FEED_PASSED_FRIEND_LIST,
                                    Social::FEED_PASSED_FRIEND_MAP};

rt::Value news() {
  // The choice row offers the names in this order, actions before stories.
  rt::Value list = rt::Value::list();
  for (const Social::Type action : ACTIONS) list.push(action);
  for (const Social::Type story : STORIES) list.push(story);
  return list;
}

// A story goes to the first friend.
void tell(const std::string& news, int level) {
  Social* helper = Social::current();
  if (!helper) return;
  // Whatever isn't among the stories is shared as an action, with the level and one star, and
  // needs no friend.
  if (std::ranges::count(STORIES, news) == 0)
    return helper->shareAction(news, rt::Value::object({{"level_num", level}, {"stars", 1}}), true);
  const SocialDataManager& data = *SocialDataManager::current();
  // The first member is read below, which an empty list doesn't have.
  if (data.friends().empty()) return;
  // The key is the id the story is sent to; the value only lends the friend's name to its text.
  const auto& [id, reader] = *data.friends().GetFriends().members().begin();
  helper->publishFeed(
      news, id,
      rt::Value::object(
          {{"friendname", reader["name"]}, {"playername", data.me().firstName}, {"level", level}}));
}

}  // namespace

// Without a network of friends only the made-up ones do anything.
FieldTable::Rows friendsRows(Singleton& game) {
  // Captured by reference, this leads to the questions object itself and not to the local name, so
  // the buttons may use it after the function has returned.
  const GameQuestions& questions = game.questions();
  // The choice writes into this object and Share reads it when pressed, so what goes out is the
  // latest choice and not the one from when the rows were built.
  const rt::Value chosen = rt::Value::object({{"action", "completeLevel"}});
  return {
      {TableField::button([] { return MapElement::FakeFriends ? "Fake Friends: ON" : "Fake Friends: OFF"; },
                          [] { MapElement::FakeFriends = !MapElement::FakeFriends; }),
       TableField::text(
           "At", [] { return rt::join(MapElement::FakeFriendsEpisode, '_', MapElement::FakeFriendsGame); },
           &setFakeLevel),
       TableField::number(
           "Count", [] { return MapElement::FakeFriendsNum; },
           [](const rt::Value& count) { MapElement::FakeFriendsNum = count.integer(); })},
      {TableField::button("Login", [&questions] { questions.socialLogin("SettingScreen", [](bool) {}); }),
       TableField::button("Sync", [] { SocialManager::current()->socialSync(); }),
       TableField::button("Reset", [] { SocialManager::current()->socialDisconnect(); })},
      {TableField::button("Passed", [&questions] { questions.showPassedFriend(); }),
       TableField::choice("News", news(), TableField::from(chosen, "action"),
                          TableField::into(chosen, "action")),
       TableField::button("Share",
                          [&game, chosen] { tell(chosen["action"].text(), game.user()->currentLevelId()); })},
  };
}

}  // namespace match
