// Weeks of the calendar with all that it brings. Every day has to lead to a level, and to stay calm.

#include <cmath>
#include <cstdlib>

#include "config/ModelManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "features/events/LiveGame.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/map/popups/PopupQueue.h"
#include "features/screens/UIManager.h"
#include "support/Times.h"

namespace match {
namespace {

constexpr int ROUND = 28 * DAY;

// Stands between the popup flow and its rows, and writes down who was let through.
class Diary : public rt::Object {
 public:
  static const rt::Class& type() {
    static const rt::Class& type = rt::Class::define<Diary>("test.Diary", rt::Object::type())
                                       .operation(PopupFlowManagerV2::FLOW_SHOW, ask);
    return type;
  }
  static void openForAll() {
    rt::Value config = ModelManager::instance().data(ModelManager::POPUPFLOW_CONFIG).clone();
    rt::Value rows = rt::Value::object();
    for (const auto& [key, row] : config["popups"].members()) {
      rt::Value asked = row.clone();
      asked.set("real", row["class_name"]);
      asked.set("class_name", "test.Diary");
      rows.set(key, asked);
    }
    config.set("popups", rows);
    ModelManager::instance().getModel(ModelManager::POPUPFLOW_CONFIG)->setObjects(config);
  }

  static inline std::string rows;
  static inline int optional = 0, all = 0;
  static void turnPage() { rows.clear(), optional = all = 0; }

 private:
  static rt::Value ask(const rt::Value::List& arguments) {
    rt::Value row = arguments[0].clone();
    row.set("class_name", row["real"]);
    if (!PopupQueue::showByClass(row)) return false;
    const bool mustShow = row["mustShow"].boolean();
    rows += rt::join(row["key"].text(), mustShow ? "! " : " ");
    ++all;
    if (!mustShow) ++optional;
    return true;
  }
};
RT_CLASS(Diary)

// Somebody who plays a few levels a day and reads whatever comes up.
struct Player {
  Player(const std::string& level, int levelsADay) : levels(levelsADay) {
    const RunningGame game(folder.path(), level);
    game.singleton().gsUser()->ftueComplete();
    if (level != LAST) return;
    game.singleton().user()->unlockAfterWin();
    // They have been shown around.
    game.bus().dispatchEventWith(EndOfContentManager::TUTORIAL_EOC_END);
  }

  void play(int day) {
    today = rt::join("day ", day);
    Diary::turnPage();
    const RunningGame game(folder.path(), {}, 7, {}, RunningGame::UNTAUGHT, {}, [&](rt::Engine& engine) {
      const double now = firstDay() + (day + 0.5) * DAY;
      engine.clock.hold(static_cast<int64_t>(now * 1000));
      planSeason(now);
      Diary::openForAll();
    });
    GameConfig::DAILY_REWARDS_ENABLED = true;
    game.singleton().lifeManager()->infiniteWipe();
    run = &game;
    game.play({"wait 1"});
    if (!game.singleton().inited()) game.play({"tap _genericButton"});
    for (int i = 0; i < levels && !testing::Test::HasFailure(); ++i) {
      comeToALevel();
      MatchManager& rules = game.board().rules();
      rules.collectionEventObjectiveCollectAmount = 20;
      rules.forceGameCompleteWithStars(2, false);
      EXPECT_EQ(game.awaitEnd(), NotificationType::COMPLETE_GAME) << today;
    }
    if (!testing::Test::HasFailure()) comeToALevel();
  }

  static constexpr const char* LAST = "7_15";

 private:
  // A round with competitions begins then, and one with the boss follows.
  static double firstDay() {
    const rt::Value& boss = ModelManager::instance().data(ModelManager::GRULOK_V2_CONFIG)["eventList"][0];
    return boss["eventStartServerTime"].number() - 49 * DAY;
  }
  // A new one comes with each build.
  static void planSeason(double now) {
    rt::Value season = ModelManager::instance().data(ModelManager::SEASON_PASS_CONFIG).clone();
    const double rounds = std::ceil((now - season["endTime"].number()) / ROUND);
    season.set("endTime", season["endTime"].number() + rounds * ROUND);
    season.set("seasonId", season["seasonId"].integer() + static_cast<int>(rounds));
    ModelManager::instance().getModel(ModelManager::SEASON_PASS_CONFIG)->setObjects(season);
  }

  // Reads all that comes up, until the next level lies on the table, and begins it.
  void comeToALevel() {
    std::string seen;
    bool isAsked = false;
    double quiet = 0;
    for (int i = 0; i < 400 && RunningGame::popup() != "PlayLevelPopup"; ++i) {
      run->play({"wait 0.3"});
      const std::string popup = RunningGame::popup();
      const bool isMap = run->singleton().uiManager()->activeScreenID() == ScreenID::MAP_TEST_SCREEN;
      quiet = popup.empty() && isMap ? quiet + 0.3 : 0;
      // Long enough for the companion's way and for a sword on the last stop.
      if (quiet > 9) {
        User& user = *run->singleton().user();
        user.setCurrentLevel(EndOfContentManager::newestLevel(user));
        run->play({"send requestStartGame"});
        isAsked = true;
      }
      if (popup.empty() || popup == "PlayLevelPopup" || tap("_nextButton")) continue;
      if (!seen.ends_with(popup + ' ')) seen += popup + ' ';
      leave(popup);
    }
    const std::string story = rt::join(today, ", ", run->singleton().user()->currentLevel(), ": ",
                                       Diary::rows, "| ", seen, isAsked ? "| asked" : "");
    if (std::getenv("VELLORAN_SOAK")) std::cout << story << std::endl;
    EXPECT_LE(Diary::optional, 2) << story;
    EXPECT_LE(Diary::all, 4) << story;
    run->play({"wait 1"});
    EXPECT_TRUE(tap("_playButton") && run->awaitMove()) << "no way to a level. " << story;
    Diary::turnPage();
  }
  bool tap(const std::string& button) const {
    try {
      run->play({"tap " + button});
      return true;
    } catch (const std::runtime_error&) {
      return false;
    }
  }
  // Takes what there is, or leaves by the cross, by the back key, or by whatever button lies on top.
  void leave(const std::string& popup) {
    const std::string chest =
        rt::join("day", run->singleton().dailyRewardManager()->collectedRewards(), "Container");
    for (int i = 0; i < 3; ++i) {
      run->play({"wait 0.7"});
      for (const std::string& button :
           {std::string("_speechText"), std::string("_collectBtn"), chest, std::string("_claimBtn"),
            std::string("_exitBtn"), std::string("_exitButton")})
        if (tap(button)) return;
    }
    run->play({"key BACK", "wait 0.5"});
    if (RunningGame::popup() != popup) return;
    std::vector<rt::Point> buttons;
    collect(*VSPopUpManager::getCurrentPopUp(), buttons);
    if (buttons.empty()) return;
    const rt::Point button = buttons[buttons.size() - 1 - ++tries % buttons.size()];
    run->play({rt::join("tap ", button.x, " ", button.y)});
  }
  void collect(rt::DisplayObject& object, std::vector<rt::Point>& buttons) const {
    if (!object.isVisible()) return;
    const rt::Point middle = object.bounds(nullptr).centre();
    if (dynamic_cast<rt::Button*>(&object)) {
      const rt::DisplayObject* at = run->engine->stage->hitTest(middle);
      while (at && at != &object) at = at->parent();
      if (at) buttons.push_back(middle);
    }
    if (auto* container = dynamic_cast<rt::Container*>(&object))
      for (int i = 0; i < container->childCount(); ++i) collect(*container->childAt(i), buttons);
  }

  rt::TestFolder folder;
  const int levels;
  const RunningGame* run = nullptr;
  std::string today;
  size_t tries = 0;
};

struct Days {
  const char *who, *level;
  int levelsADay, first, end, step;
  // The days that are always played; VELLORAN_SOAK plays all of them.
  std::vector<int> always = {};
};

// Sixty days, by players whose levels last for a fortnight, and by those whom each day finds elsewhere.
const Days PLAYERS[] = {{"FirstFortnight", "5_11", 2, 0, 14, 1, {9}},
                        {"SecondFortnight", "5_11", 2, 14, 28, 1},
                        {"ThirdFortnight", "5_11", 2, 28, 42, 1},
                        {"LastDays", "5_1", 2, 42, 60, 1, {50}},
                        {"Beginner", "1_1", 3, 0, 10, 1},
                        {"HasWonEverything", Player::LAST, 2, 0, 60, 4, {20}},
                        {"ComesBackAfterAWeek", "4_1", 2, 3, 60, 7, {10}}};

class Calm : public testing::TestWithParam<Days> {};

TEST_P(Calm, AndLeadsToALevel) {
  const Days& days = GetParam();
  std::vector<int> played = days.always;
  if (std::getenv("VELLORAN_SOAK")) {
    played.clear();
    for (int day = days.first; day < days.end; day += days.step) played.push_back(day);
  }
  if (played.empty()) return;
  Player player(days.level, days.levelsADay);
  for (const int day : played) player.play(day);
}

INSTANTIATE_TEST_SUITE_P(Days, Calm, testing::ValuesIn(PLAYERS),
                         [](const auto& test) { return std::string(test.param.who); });

}  // namespace
}  // namespace match
