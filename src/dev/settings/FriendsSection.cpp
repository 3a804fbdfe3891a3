#include "dev/settings/Sections.h"
#include "features/map/MapElement.h"
#include "features/profile/User.h"
#include "features/social/SocialManager.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// "3_12", where friends are made up on the map.
void setFakeLevel(const rt::Value& typed) {
  const std::string& level = typed.text();
  const size_t middle = level.find('_');
  const auto number = [](const std::string& text) { return rt::toInt(rt::leadingNumber(text).value_or(1)); };
  MapElement::FakeFriendsEpisode = number(level);
  MapElement::FakeFriendsGame = middle == level.npos ? 1 : number(level.substr(middle + 1));
}

rt::Value news() {
  rt::Value list = rt::Value::list();
  for (const char* action :
       {"completeLevel", "completeWorld", "passMap", "passList", "combinePiece", "giveLife"})
    list.push(action);
  return list;
}

}  // namespace

// Without a network of friends only the made-up ones do anything.
FieldTable::Rows friendsRows(Singleton& game) {
  const GameQuestions& questions = game.questions();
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
                          [&game, chosen] {
                            game.questions().share(
                                chosen["action"].text(),
                                rt::Value::object(
                                    {{"level_num", game.user()->currentLevelId()}, {"stars", 1}}));
                          })},
  };
}

}  // namespace match
