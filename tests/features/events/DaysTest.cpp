// Weeks of the calendar with all that it brings. Every day has to lead to a level, and to stay calm.

#include <cmath>
#include <cstdlib>
#include <numeric>

#include "config/ModelManager.h"
#include "features/chest/PiggyBankManager.h"
#include "features/competitions/PVPEventManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "features/events/BaseEventManager.h"
#include "features/events/LiveGame.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/map/popups/PopupQueue.h"
#include "features/medal/MOELManager.h"
#include "features/screens/UIManager.h"
#include "features/season/SeasonPassManager.h"
#include "support/LastLevel.h"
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
  // At the end of the day the game is ended, or only put away.
  enum class Evening { ENDS, PUTS_AWAY };
  Player(const std::string& level, int levelsADay, Evening evening = Evening::ENDS)
      : levels(levelsADay), evening(evening) {
    const RunningGame game(folder.path(), level == LAST ? UserUtil::levelNumericToEp(lastLevel()) : level);
    game.singleton().gsUser()->ftueComplete();
    if (level != LAST) return;
    game.singleton().user()->unlockAfterWin();
    // They have been shown around.
    game.bus().dispatchEventWith(EndOfContentManager::TUTORIAL_EOC_END);
  }

  void play(int day) {
    today = rt::join("day ", day);
    Diary::turnPage();
    // A little later each day, when the next chest is there.
    const double now = firstDay() + (day + 0.5) * DAY + day * 300;
    run ? comeBack(now) : start(now);
    for (int i = 0; i < levels && !testing::Test::HasFailure(); ++i) {
      comeToALevel();
      if (i == 0) found = finds();
      MatchManager& rules = run->board().rules();
      rules.collectionEventObjectiveCollectAmount = 20;
      rules.forceGameCompleteWithStars(2, false);
      EXPECT_EQ(run->awaitEnd(), NotificationType::COMPLETE_GAME) << today;
    }
    if (!testing::Test::HasFailure()) comeToAnOffer();
    if (evening == Evening::PUTS_AWAY) {
      run->play({"wait 1", "key BACK", "wait 1"});
      return run->engine->window->setActive(false);
    }
    if (!testing::Test::HasFailure()) beginLevel();
    run = nullptr;
  }

  // What there was when the day's first level began.
  std::string found;

  static constexpr const char* LAST = "last";

 private:
  void start(double now) {
    run = std::make_unique<RunningGame>(folder.path(), "", 7, "", RunningGame::UNTAUGHT, "",
                                        [&](rt::Engine& engine) {
                                          engine.clock.hold(static_cast<int64_t>(now * 1000));
                                          plan(now);
                                          Diary::openForAll();
                                        });
    GameConfig::DAILY_REWARDS_ENABLED = true;
    run->singleton().lifeManager()->infiniteWipe();
    run->play({"wait 1"});
    if (!run->singleton().inited()) run->play({"tap _genericButton"});
  }
  void comeBack(double now) {
    run->engine->clock.hold(static_cast<int64_t>(now * 1000));
    plan(now);
    run->engine->window->setActive(true);
    run->play({"wait 3"});
  }

  std::string finds() const {
    const LiveFeatures& features = run->singleton().features();
    std::string all;
    for (LiveFeature* feature : features.all()) {
      if (const auto* event = dynamic_cast<BaseEventManager*>(feature);
          event && event->currentEventInstance())
        all += event->currentEventInstance()->eventType + ' ';
      if (const auto* event = dynamic_cast<PVPEventManager*>(feature); event && event->currentEventInstance())
        all += "competition ";
    }
    if (features.find<PiggyBankManager>()->piggyBankActive()) all += "coins ";
    // A start may bring one that was left over along to the next round, before its weeks.
    const double now = static_cast<double>(run->engine->clock.epochMilliseconds()) / 1000;
    if (MOELManager::config()["startTime"].number() < now && features.find<MOELManager>()->isAvailable())
      all += "medal ";
    if (features.find<EOCLeaderboardEventManager>()->isRunning()) all += "board ";
    return all + rt::join("season ", features.find<SeasonPassManager>()->seasonPassId(), " chest ",
                          run->singleton().dailyRewardManager()->collectedRewards());
  }

  // A round with competitions begins then, and one with the boss follows.
  static double firstDay() {
    const rt::Value& boss = ModelManager::instance().data(ModelManager::GRULOK_V2_CONFIG)["eventList"][0];
    return boss["eventStartServerTime"].number() - 49 * DAY;
  }
  // New ones come with each build, or from a server.
  static void plan(double now) {
    change(ModelManager::SEASON_PASS_CONFIG, [&](rt::Value season) {
      const double rounds = std::ceil((now - season["endTime"].number()) / ROUND);
      season.set("endTime", season["endTime"].number() + rounds * ROUND);
      season.set("seasonId", season["seasonId"].integer() + static_cast<int>(rounds));
    });
    const double round = std::floor(now / ROUND);
    change(ModelManager::MEDAL_OF_EVERLASTING_LIFE_CONFIG, [&](rt::Value medal) {
      medal.set("startTime", (round + 0.5) * ROUND);
      medal.set("endTime", (round + 1) * ROUND);
      medal.set("eventId", round);
    });
    change(ModelManager::PIGGY_BANK_CONFIG, [&](rt::Value chest) {
      chest.set("startDate", round * ROUND * 1000);
      chest.set("endDate", (round + 1) * ROUND * 1000);
    });
  }
  static void change(ModelManager::Name name, const std::function<void(rt::Value)>& edit) {
    const rt::Value config = ModelManager::instance().data(name).clone();
    edit(config);
    ModelManager::instance().getModel(name)->setObjects(config);
  }

  void comeToALevel() {
    comeToAnOffer();
    beginLevel();
  }
  // Reads all that comes up, until the next level lies on the table.
  void comeToAnOffer() {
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
  }
  void beginLevel() {
    run->play({"wait 1"});
    EXPECT_TRUE(tap("_playButton") && run->awaitMove()) << today << ": no way to a level. " << Diary::rows;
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
  const Evening evening;
  std::unique_ptr<RunningGame> run;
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

// Phones, browsers and computers keep a game open for weeks.
TEST(PutAway, HasWhatAStartEachMorningBrings) {
  std::vector<int> days{0, 1, 7, 14, 15, 21};
  if (std::getenv("VELLORAN_SOAK")) {
    days.resize(40);
    std::iota(days.begin(), days.end(), 0);
  }
  std::vector<std::string> found;
  for (const Player::Evening evening : {Player::Evening::ENDS, Player::Evening::PUTS_AWAY}) {
    Player player("6_1", 1, evening);
    for (size_t i = 0; i < days.size() && !testing::Test::HasFailure(); ++i) {
      player.play(days[i]);
      if (evening == Player::Evening::ENDS) found.push_back(player.found);
      EXPECT_EQ(player.found, found[i]) << "day " << days[i];
      if (std::getenv("VELLORAN_SOAK")) std::cout << player.found << std::endl;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Days, Calm, testing::ValuesIn(PLAYERS),
                         [](const auto& test) { return std::string(test.param.who); });

}  // namespace
}  // namespace match
