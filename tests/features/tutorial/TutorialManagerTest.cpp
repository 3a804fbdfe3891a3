// What a tutorial does step by step, and that it lets go of the game however it ends.

#include "features/tutorial/TutorialManager.h"

#include "app/NotificationType.h"
#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "features/profile/PlayerFixture.h"
#include "runtime/core/Json.h"
#include "support/BoardFixture.h"
#include "support/Complaints.h"

namespace match {
namespace {

struct SeenTutorial : TutorialView {
  void reset() override { ++resets; }
  bool canSwipeObjects(const GameObject&, const GameObject&) const override { return !isBlocked; }
  std::vector<std::string> openCells() const override { return open; }
  std::string obstacle() const override { return covered; }
  bool isInterrupted() const override { return hasMessage; }
  bool holdsTouches() const override { return isClosed; }

  std::vector<std::string> open;
  std::string covered;
  bool isBlocked = false, isClosed = false, hasMessage = false;
  int resets = 0;
};

// A piece that takes taps. Put into an open cell, it gives a step something to do there even when
// no swap is possible.
struct Bell : GameObject {
  using GameObject::GameObject;
  bool tapable() const override { return true; }
};

// The manager is made in the constructor's body, when the members it is given references to
// already exist, those declared after it included.
struct TutorialManagerTest : PlayerFixture {
  TutorialManagerTest() {
    manager = rt::make<TutorialManager>(TutorialManager::Services{*bus, timers, *animations, *level.board,
                                                                  *view, questions, *user, flags, build,
                                                                  [] { return 1; }, [] { return true; }});
    GameCommandDispatcher& commands = GameCommandDispatcher::instance();
    for (const char* name : {"say", "ask"})
      commands.on(name, *view, [this](rt::Event& event) {
        // A command without 'it' adds a bare space. That is how 'ask', the complete trigger in
        // STEPS, shows up: as the extra space before tutorialComplete.
        heard += static_cast<GameCommandEvent&>(event).command.param["it"].text() + " ";
      });
    for (const char* event : {"tutorialComplete", "tutorialBreak"})
      manager->on(event, *view, [this](rt::Event& sent) { heard += std::string(sent.type()) + " "; });
    level.start();
  }
  // Disposed of here, in the body, while the view, the board and the string that its listeners
  // write to are still alive.
  ~TutorialManagerTest() override { manager->dispose(); }

  // As the file holds them; ' stands for ".
  static void write(std::string tutorials) {
    // Every single quote is replaced, so a tutorial written here can't have an apostrophe in its
    // texts.
    std::replace(tutorials.begin(), tutorials.end(), '\'', '"');
    // A failed ASSERT leaves this function but not the test that called it, which then goes on
    // without its tutorials.
    ASSERT_TRUE(
        JSONParser::parse(ModelManager::TUTORIAL_DICTIONARY, R"({"data":{"tutorial":[)" + tutorials + "]}}"));
  }
  // Time goes by in half seconds, so that whatever looks at the view now and then gets many looks:
  // watch(11) makes 22 passes.
  void watch(double seconds) {
    for (double time = 0; time < seconds; time += 0.5) pass(0.5);
  }
  // Forgets what was heard before, so the result holds what this one event brought about before
  // the dispatch returned.
  std::string after(std::string_view event, const rt::Value& data = {}) {
    heard.clear();
    bus->dispatchEventWith(event, false, data);
    return heard;
  }

  const BuildConfig build;
  // Four columns by three rows, so x runs from 0 to 3 and y from 0 to 2. Swapping the last two
  // pieces of the first line gives r r r, so the board has a move to offer.
  BoardFixture level{R"(
    r r g r
    g b y b
    b y g y)"};
  rt::Ref<SeenTutorial> view = rt::make<SeenTutorial>();
  rt::Ref<rt::EventDispatcher> animations = rt::make<rt::EventDispatcher>();
  rt::Ref<TutorialManager> manager;
  std::string heard;
};

// 'go' begins it, 'next' or 'away' leaves the first step, and a move leaves the third. The last
// step has no next trigger, so the tutorial is complete as soon as its commands have run.
constexpr const char* STEPS = R"(
  {'id':'ONE','numericId':12,'type':'level','level':'1','start_trigger':{'origin':'notification','name':'go'},
   'complete_trigger':{'origin':'command','name':'ask'},'steps':[
    {'commands':['say -it first','pauseGame'],'next_trigger':{'origin':'notification','name':'next'},
     'break_trigger':{'origin':'notification','name':'away'}},
    {'commands':['say -it passing'],'next_trigger':{'origin':'tutorial','name':'immediate'}},
    {'commands':['say -it second'],'next_trigger':{'origin':'board','name':'moveIncrement'}},
    {'commands':['say -it last']}]})";

TEST_F(TutorialManagerTest, GoesFromStepToStep) {
  write(STEPS);
  EXPECT_EQ(after("requestStartGame"), "");
  // requestStartGame picks the tutorial, which then waits for its start trigger. Until 'go'
  // arrives it is started but not active.
  EXPECT_TRUE(manager->started() && !manager->active());
  EXPECT_EQ(after("next"), "") << "it hasn't begun";
  EXPECT_EQ(after("go"), "first ");
  EXPECT_TRUE(questions.isTutorialRunning());
  EXPECT_EQ(questions.tutorialId(), "ONE");
  // A trigger that comes while the tutorial is stopped is lost, not kept for later: after
  // resuming, 'next' has to be sent again.
  manager->stopTutorial();
  EXPECT_EQ(after("next"), "") << "it rests";
  manager->resumeTutorial();
  // 'passing' isn't heard, as a step with an immediate next trigger is passed over without running
  // its commands.
  EXPECT_EQ(after("next"), "second ") << "one that is over at once makes way, and nothing runs twice";
  // The tutorial's numericId 12, then the step's place in two digits, counted from 0: first is 0,
  // passing 1, second 2, which gives 1202.
  EXPECT_EQ(manager->getTrackingId(), 1202);
  heard.clear();
  level.board->send(BoardEventType::MOVE_INCREMENT);
  EXPECT_EQ(heard, "last  tutorialComplete ");
  EXPECT_FALSE(manager->started());
}

TEST_F(TutorialManagerTest, LetsGoOfTheGameHoweverItEnds) {
  write(STEPS);
  // Each row ends the first step in another way and gives exactly what must be heard. Some endings
  // are silent, others send tutorialBreak. The skipping row has to stay last: it marks level 1 as
  // taught, after which the tutorial no longer starts.
  const struct {
    const char* name;
    std::function<void()> end;
    const char* heard;
    int completed;
  } ends[] = {
      {"broken off", [&] { bus->dispatchEventWith("away"); }, "tutorialBreak ", 0},
      {"another screen comes", [&] { bus->dispatchEventWith("removethisnotificationlater"); }, "", 0},
      {"something lies over it", [&] { view->covered = "a popup", pass(0.6), pass(0.6); }, "tutorialBreak ",
       0},
      {"no swap in its cells",
       [&] {
         // Trading these two cells lines up no three pieces, so the player could do nothing that
         // the step allows.
         view->open = {"0_0", "1_0"}, pass(0.6), pass(0.6);
       },
       "tutorialBreak ", 0},
      {"nothing to touch for long", [&] { view->isClosed = true, watch(11); }, "tutorialBreak ", 0},
      {"the level is lost", [&] { bus->dispatchEventWith("failGame"); }, "", 0},
      {"skipped", [&] { bus->dispatchEventWith("tutorialSkip"); }, " tutorialComplete ", 1},
  };
  for (const auto& end : ends) {
    rt::Complaints complaints;
    level.presenter->settle();
    after("requestStartGame");
    after("go");
    // Stops the test if the step isn't running, since the checks below would otherwise hold
    // without anything having ended. The board is paused by the step's own pauseGame.
    ASSERT_TRUE(manager->active() && level.board->paused) << end.name;
    // Turned off by hand, so that finding it on afterwards proves that the ending turned it on.
    level.board->hintEnabled = false;
    heard.clear();
    // The view serves all rounds and its count keeps growing, so each round compares with the
    // count just before its ending.
    const int resets = view->resets;
    end.end();
    EXPECT_EQ(heard, end.heard) << end.name;
    EXPECT_FALSE(manager->started() || level.board->paused) << end.name;
    EXPECT_TRUE(level.board->hintEnabled) << end.name;
    EXPECT_GT(view->resets, resets) << end.name;
    EXPECT_EQ(user->user_game_data.tutorial_level_completed, end.completed) << end.name;
    // What one row has set must not reach the next: a view that is still covered would keep the
    // tutorial from starting.
    view->covered.clear(), view->open.clear(), view->isClosed = false;
  }
  after("requestStartGame");
  EXPECT_EQ(after("go"), "") << "whoever has skipped it isn't taught again";
}

// What the watch has no business with.
TEST_F(TutorialManagerTest, LetsAStepLastUntilItsTriggerComes) {
  write(STEPS);
  rt::Complaints complaints;
  after("requestStartGame"), after("go");
  // These three leave the step running, unlike failGame in the test above.
  after("completeGame"), after("exitGame"), after("outOfLife");
  EXPECT_TRUE(manager->active()) << "it shows the way on";
  // Closed for 5 and then 6 seconds, 11 in all, which is enough to break the step when it comes in
  // one piece. The open second between them starts the count anew.
  view->isClosed = true, watch(5), view->isClosed = false, watch(1), view->isClosed = true, watch(6);
  EXPECT_TRUE(manager->active()) << "something was only to be seen";
  view->isClosed = false;
  // The same cover without hasMessage breaks a step in little more than a second. With it, even 20
  // seconds do no harm.
  view->covered = "a message", view->hasMessage = true, watch(20);
  view->covered.clear(), view->hasMessage = false, watch(1);
  EXPECT_TRUE(manager->active()) << "the player had something else to answer";
  // One open cell leaves no partner for a swap, so it is the tapable piece put there that keeps
  // the step alive.
  view->open = {"3_2"};
  level.board->morphObject(*level.board->getObject(3, 2),
                           rt::make<Bell>(*level.board, GameObjectType::BUTTON));
  watch(3);
  EXPECT_TRUE(manager->active()) << "something asks for a tap";
  view->open = {"0_0", "1_0"};
  // The same two cells break the step in the test above. Here the chosen booster makes them worth
  // a tap.
  questions.currentBooster.answer(*view, [] { return "single_block_breaker"; });
  watch(3);
  EXPECT_TRUE(manager->active()) << "the booster asks for a tap";
  EXPECT_EQ(after("next"), "second ");
  EXPECT_EQ(complaints, "");
}

TEST_F(TutorialManagerTest, OneThatCantBeShownDoesntStart) {
  write(STEPS);
  rt::Complaints complaints;
  // Covered before the start, so the step has an obstacle from its first moment and the tutorial
  // is dropped.
  view->covered = "the booster isn't there";
  after("requestStartGame"), after("go");
  EXPECT_FALSE(manager->started());
}

TEST_F(TutorialManagerTest, AWinWhileItHoldsTheBoardIsToldOnce) {
  write(STEPS);
  int wins = 0;
  bus->on(NotificationType::COMPLETE_GAME, *view, [&](rt::Event&) { ++wins; });
  after("requestStartGame"), after("go");
  bus->dispatchEventWith(NotificationType::BEFORE_COMPLETE_GAME_SLIDER);
  after("tutorialSkip"), after("tutorialSkip");
  // Skipping twice and then resetting gives the win three chances to be told, and the count must
  // still be one.
  manager->reset();
  EXPECT_EQ(wins, 1);
  // Other endings let the board run on. After a win it has to stay paused.
  EXPECT_TRUE(level.board->paused) << "a won level rests";
}

TEST_F(TutorialManagerTest, ALevelThatIsAskedForDropsTheMapsStep) {
  std::string told;
  // Only events with a step_num are noted, and nothing clears the string, so it has to stay empty
  // from the start of the map's tutorial to its end.
  questions.trackEvent.answer(*view, [&told](std::string_view, const rt::Value& values) {
    if (values.has("step_num")) told += rt::toText(values["step_num"]) + " ";
  });
  // The step waits for the very notification that asks for a level. The tutorial must be dropped
  // then, rather than have its step count as done. The level is a number here and a text in STEPS,
  // and both are understood.
  write(R"({'id':'M','numericId':7,'type':'map','level':1,
            'start_trigger':{'origin':'tutorial','name':'immediate'},
            'steps':[{'commands':['say -it tap'],
                      'next_trigger':{'origin':'notification','name':'requestStartGame'}}]})");
  EXPECT_EQ(after("mapActivated"), "tap ");
  after("requestStartGame");
  EXPECT_FALSE(manager->started());
  EXPECT_EQ(told, "");
}

TEST_F(TutorialManagerTest, ChoosesByLevelMapAndEvent) {
  // Each tutorial says its own id, so what is heard names the one chosen. The empty next trigger
  // keeps it running until something ends it. 'more' follows the level directly and so has to
  // begin with a comma.
  const auto one = [](const char* id, const char* type, int level, const char* more = "") {
    return rt::join(
        "{'id':'", id, "','type':'", type, "','level':", level, more,
        ",'start_trigger':{'origin':'tutorial','name':'immediate'},'steps':[{'commands':['say -it ", id,
        "'],'next_trigger':{}}]}");
  };
  write(one("L1", "level", 1, ",'booster':'rainbow'") + "," + one("L2", "level", 2) + "," +
        one("M1", "map", 1) + "," + one("E1", "event", 1) + "," + one("E9", "event", 9) + "," +
        one("F1", "map", 1, ",'forced':true"));
  EXPECT_EQ(after("mapActivated"), "M1 ");
  EXPECT_EQ(after("mapActivated"), "") << "one runs already";
  std::string_view free = "rainbow";
  // Holds 'free' by reference, so setting the variable later changes the answer.
  questions.isBoosterUnlimited.answer(*view, [&free](std::string_view booster) { return booster == free; });
  EXPECT_EQ(after("requestStartGame"), "") << "what it asks to choose comes along anyway";
  free = "plus_extra_moves";
  EXPECT_EQ(after("requestStartGame"), "L1 ") << "the level's takes the place of the map's";
  manager->reset();
  // L1 was reset, not completed, so it is still to come and holds the map's tutorial back until
  // the level's popup has been shown and left.
  EXPECT_EQ(after("mapActivated"), "") << "the level hasn't been offered yet";
  after("startGamePopupShow");
  EXPECT_EQ(after("mapActivated"), "") << "the map has only turned, below the level's popup";
  after("exitGame");
  EXPECT_EQ(after("mapActivated"), "M1 ");
  manager->reset();
  EXPECT_EQ(after("tutorialEvent", "E1"), "E1 ");
  manager->reset();
  EXPECT_EQ(after("tutorialEvent", "E9"), "") << "the player isn't there yet";
  EXPECT_TRUE(questions.isTutorialAvailable("L1") && questions.hasLevelTutorial(2));
  // Completing is what uses a tutorial up. Before this L1 had run and been reset, and was still
  // available.
  after("tutorialLevelComplete", rt::Value::object({{"level", 1}}));
  EXPECT_FALSE(questions.isTutorialAvailable("L1"));
  EXPECT_EQ(after("requestStartGame"), "");
  after("startGamePopupShow");
  after("exitGame");
  // Where M1 came before, the one marked 'forced' now comes.
  EXPECT_EQ(after("mapActivated"), "F1 ");
  manager->reset();
  // A direct request gets L1 although it is no longer available by itself.
  EXPECT_EQ(after("startTutorial", rt::Value::object({{"type", "level"}, {"level", 1}})), "L1 ")
      << "asked for by name";
}

}  // namespace
}  // namespace match
