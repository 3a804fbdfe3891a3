// What the game asks the player on the map: when, and that no answer is asked for twice.

#include "app/NotificationType.h"
#include "app/device/OrvoMobile.h"
#include "app/device/Ratings.h"
#include "app/device/TestNotificationService.h"
#include "config/GameConfig.h"
#include "config/JSONParser.h"
#include "config/RemoteConfig.h"
#include "features/profile/PlayerFixture.h"
#include "features/rating/RatingPopup.h"
#include "features/rating/RatingsManager.h"
#include "features/reminders/PushNoteOptinFlowManager.h"
#include "features/reminders/PushNoteOptinPopup.h"
#include "features/update/UpdateGameManager.h"
#include "features/update/UpdateGamePopUp.h"
#include "runtime/core/Json.h"
#include "runtime/page/Page.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/Times.h"

namespace match {
namespace {

// The managers are made by hand on the player, bus and clock of PlayerFixture, without a running
// game. A test sets "level" or "isOnline", calls startAgain() if that needs a new run, and asks
// whether a popup is due.
struct PromptRules : PlayerFixture {
  PromptRules() {
    GameConfig::PUSH_NOTE_OPTIN_ENABLED = true;
    for (const char* config : {"popupsConfig", "pushNoteOptinFlowConfig"})
      JSONParser::store(config, BootstrapConfig(system->content).getParsedObject(config));
    begin();
  }
  ~PromptRules() override { end(); }

  // Used for the first run and each later one. The player's level is set anew every time, while
  // the managers get back what they kept.
  void begin() {
    user->user_game_data.unlocked_level_id = 40;
    user->setCurrentLevelId(level);
    // The services have asked for a phone already.
    OrvoMobile::end();
    TestNotificationService::install(system->modules, system->data, clock);
    NativePlatform::current = {system.get(), &timers};
    gs::Persistence& kept = gs::GS::api().persistence();
    // The last service would show the popup; here it only notes the text, for optInText() to
    // return.
    optIn = rt::make<PushNoteOptinFlowManager>(PushNoteOptinFlowManager::Services{
        *bus, clock, questions, *user, [this](const std::string& text) { asked = text; }});
    // Ties the manager to the saved data, which is how counts and answers last through
    // startAgain().
    optIn->keepIn(kept);
    tracking = rt::make<TrackingManager>(*bus, clock, questions, nullptr);
    // The connection is asked for each time through a function, so a change of "isOnline" works at
    // once.
    ratings = rt::make<RatingsManager>(RatingsManager::Services{*bus, clock, questions, *tracking, *user,
                                                                [this] { return isOnline; }, [] {}});
    ratings->keepIn(kept);
    ratings->init();
  }
  // Saving comes first, while the managers are still there to be saved. The ratings go before the
  // tracking, which they hold a reference to.
  void end() {
    gs::GS::api().persistence().saveNow();
    optIn = nullptr;
    ratings = nullptr;
    tracking = nullptr;
    Ratings::end();
    OrvoMobile::end();
    NativePlatform::current = {};
  }
  // The next run of the game, so many days later.
  void startAgain(double days = 0) {
    // The clock moves between the two runs, so the days pass while nothing is running.
    end();
    stop();
    clock.advance(days * DAY);
    start();
    begin();
  }
  void win() const { bus->dispatchEventWith(NotificationType::COMPLETE_GAME); }
  void lose() const { bus->dispatchEventWith(NotificationType::FAIL_GAME); }
  // The text that the player was asked with.
  std::string optInText() {
    // Emptied first, so that a text from an earlier question can't pass for a new one. The result
    // of showPopup() has to agree with whether a text came.
    asked.clear();
    const bool isShown = optIn->showPopup();
    EXPECT_EQ(isShown, !asked.empty());
    return asked;
  }
  // Each call is a new run with a win in it, so it adds to the count of runs as well as to the
  // days.
  bool isRatingDue(double daysLater) {
    startAgain(daysLater);
    win();
    return ratings->showPopUp();
  }

  rt::Ref<PushNoteOptinFlowManager> optIn;
  rt::Ref<TrackingManager> tracking;
  rt::Ref<RatingsManager> ratings;
  std::string asked;
  // Read only by begin(), so a new value takes effect with the next startAgain().
  int level = 7;
  bool isOnline = true;
};

TEST_F(PromptRules, RemindersAreOfferedWhenTheConfigSaysSoAndOnceInARun) {
  EXPECT_EQ(optInText(), "") << "a new player";
  // The config says 15, 40 and 70.
  level = 15;
  startAgain();
  lose();
  EXPECT_NE(optInText(), "") << "however the level ended";
  // A new reason to ask, but this run has had its question. It's kept, and comes in the next run
  // as "opt_in_prompt_4".
  optIn->setConnectedToFacebook(true);
  EXPECT_EQ(optInText(), "");
  startAgain();
  EXPECT_EQ(optInText(), "opt_in_prompt_4") << "the reason has waited";
  // Level 40 itself was jumped over; being past it is enough.
  level = 41;
  startAgain();
  EXPECT_NE(optInText(), "") << "a level of the list";
  // Days alone don't bring the question back: the level is still 41.
  startAgain(100);
  EXPECT_EQ(optInText(), "");
  // Past 70, the last of the list, which counts once and not again in the run after.
  level = 95;
  for (const bool isDue : {true, false}) {
    startAgain();
    EXPECT_EQ(!optInText().empty(), isDue) << "the last of the list";
  }
  // 25 levels after the last question, with none left in the list.
  level = 120;
  startAgain();
  EXPECT_NE(optInText(), "") << "so many levels later";

  // Lives that run out need help at once.
  for (int i = 0; i < 2; ++i) {
    questions.countOutOfLives();
    EXPECT_EQ(optInText(), "");
    questions.countOutOfLives();
    EXPECT_EQ(optInText(), "opt_in_prompt_1");
  }
}

TEST_F(PromptRules, RemindersAreNotOfferedToThoseWhoHaveAnswered) {
  // A high count of times without lives is always reason enough, so only the player's answers and
  // settings decide.
  const auto isOffered = [&] {
    optIn->setOolAppearanceCount(9);
    return !optInText().empty();
  };
  bool isOff = true;
  EXPECT_TRUE(isOffered());
  optIn->setDeclineCount(PushNoteOptinFlowManager::DECLINE_THRESHOLD);
  // The refusals have to be there in the next run too.
  startAgain();
  EXPECT_FALSE(isOffered()) << "no, no, no";
  bus->dispatchEventWith(NotificationType::APP_VERSION_CHANGED);
  EXPECT_TRUE(isOffered()) << "a new version asks anew";
  user->setUserAge(12);
  EXPECT_FALSE(isOffered()) << "a child";
  user->setUserAge(30);
  // The answer is read from "isOff" each time, so the line that changes it further down works
  // without a new answer.
  questions.areNotificationsDisabled.answer(*user, [&] { return isOff; });
  EXPECT_FALSE(isOffered()) << "turned off in the settings";
  isOff = false;
  EXPECT_TRUE(isOffered());
  OrvoMobile::registerForNotifications();
  EXPECT_FALSE(isOffered()) << "yes";
}

// Follows one player through many runs; each check builds on the days and runs of those before.
TEST_F(PromptRules, StarsAreAskedForAfterAWinAndThenNotForLong) {
  lose();
  EXPECT_FALSE(ratings->showPopUp());
  win();
  user->user_game_data.unlocked_level_id = 19;
  EXPECT_FALSE(ratings->showPopUp()) << "too early";
  user->user_game_data.unlocked_level_id = 40;
  // A loss after the win doesn't take the win back.
  lose();
  EXPECT_TRUE(ratings->showPopUp()) << "one win will do";
  EXPECT_FALSE(ratings->showPopUp()) << "once in a run";
  // 10 days are too few, and 21 more make 31, which is past the thirty.
  EXPECT_FALSE(isRatingDue(10));
  EXPECT_TRUE(isRatingDue(21)) << "thirty days";
  // No days pass here, so only the runs count: ten of them bring nothing and the one after is due.
  for (int run = 0; run < 10; ++run) EXPECT_FALSE(isRatingDue(0)) << run;
  EXPECT_TRUE(isRatingDue(0)) << "ten runs";

  isOnline = false;
  bool isTold = false;
  questions.showNoNetwork.answer(*user, [&] { isTold = true; });
  // Without a connection the player is told so and nothing counts as done, so the question may
  // come again after 31 days. Once the store could be opened, even 100 days don't bring it back.
  ratings->goToStore();
  EXPECT_TRUE(isTold);
  EXPECT_TRUE(isRatingDue(31)) << "they couldn't";
  isOnline = true;
  ratings->goToStore();
  EXPECT_FALSE(isRatingDue(100));
}

TEST(Updates, CompareVersionsByTheirNumbers) {
  // Parts are compared as numbers, so 9 is less than 10, and missing ones count as 0. A part that
  // isn't a number equals whatever stands against it: "2.1" and "" tie in the first part, and then
  // 1 is more than 0.
  const struct {
    const char *one, *other;
    int expected;
  } cases[] = {{"2.1.0", "2.1", 0}, {"2.1.3", "2.1", 1},      {"2.9", "2.10", -1},  {"02", "2", 0},
               {"2", "", 0},        {"1.2.beta", "1.2.1", 0}, {"1.2", "1.2.1", -1}, {"2.1", "", 1}};
  for (const auto& each : cases)
    EXPECT_EQ(UpdateGameManager::compareVersions(each.one, each.other), each.expected) << each.one;
}

struct Prompts : testing::Test {
  // The game starts in a level, and leaving it brings the map, where popups can be shown.
  Prompts() { run.play({"send exitGame", "wait 2"}); }

  // The last popup closes with the game.
  int closed = 0;
  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

TEST_F(Prompts, CountEveryNoAndPassOnAYes) {
  PushNoteOptinFlowManager& optIn = *run.singleton().pushNoteOptinFlowManager();
  // The counts add up from row to row, as all run in the same game. The two buttons are a no each;
  // the back key closes the popup without counting as one.
  const struct {
    const char* step;
    int declined;
    bool isAllowed;
  } ways[] = {{"tap _cancelButton", 1, false},
              {"tap _exitButton", 2, false},
              {"key BACK", 2, false},
              {"tap _confirmButton", 2, true}};
  for (const auto& way : ways) {
    rt::make<PushNoteOptinPopup>("opt_in_prompt_1")->displayPopUp();
    run.play({"wait 1", way.step, "wait 1"});
    EXPECT_EQ(run.popup(), "") << way.step;
    EXPECT_EQ(optIn.declineCount(), way.declined) << way.step;
    const int status = OrvoMobile::notificationsPermissionStatus();
    EXPECT_EQ(status == NotificationsPermissionStatus::ALLOWED, way.isAllowed) << way.step;
  }
}

TEST_F(Prompts, SendFiveStarsToTheStoreAndAskTheOthersWhy) {
  // Opens a new popup and takes one step with it, which needn't be an answer.
  const auto ask = [&](const char* answer) {
    rt::make<RatingPopup>(*run.singleton().ratingsManager())->displayPopUp();
    run.play({"wait 1", answer, "wait 1"});
  };
  // Asks the manager to write its state into an empty value and reads the flag from that, without
  // any file.
  const auto kept = [&] { return run.singleton().ratingsManager()->persist({})["submittedFeedback"]; };
  // Leaving with the back key comes first and must not count as feedback; the check at the start
  // of the second round would see it. Only the submit button sets the flag.
  for (const char* way : {"key BACK", "tap _submitBtn"}) {
    ask("tap _goSurveyBtn");
    run.play({"tap 0", "tap 2", "tap 2"});
    EXPECT_EQ(run.popup(), "RatingFeedbackPopup");
    EXPECT_FALSE(kept().boolean());
    run.play({way, "wait 1"});
    EXPECT_EQ(run.popup(), "") << "both have gone";
  }
  EXPECT_TRUE(kept().boolean());
  const rt::AppFolder& data = run.engine->system.data;
  EXPECT_FALSE(data.exists("ratings.json"));
  // Turns the screen upright while the popup is open, so the button pressed next has to work in
  // the new layout.
  ask("resize 768 1024");
  run.play({"tap _goRankBtn", "wait 1"});
  // Only the way to the store writes this file; it wasn't there after the survey.
  EXPECT_EQ(data.readJson("ratings.json")["sent"].integer(), 1);
  EXPECT_EQ(run.popup(), "");

  const auto before = rt::make<PushNoteOptinPopup>("opt_in_prompt_1");
  before->displayPopUp();
  run.play({"wait 1"});
  // The next popup is opened while the first is still closing. The end of that closing must not
  // take the new one away.
  before->closePopUp([&] { rt::make<RatingPopup>(*run.singleton().ratingsManager())->displayPopUp(); });
  run.play({"wait 1"});
  EXPECT_EQ(run.popup(), "RatingPopup") << "it has only taken the other one's place";
}

TEST_F(Prompts, LeaveAForcedUpdateOnlyToTheStore) {
  // The optional one comes first and goes with the back key. The forced one stays through that
  // key, and both stay when all popups are asked to close.
  for (const bool isForced : {false, true}) {
    const auto popup = rt::make<UpdateGamePopUp>(isForced);
    popup->closeCallback([&] { ++closed; }).displayPopUp();
    run.play({"wait 1", "send closePopups", "wait 1"});
    EXPECT_EQ(run.popup(), "UpdateGamePopUp");
    run.play({"key BACK", "wait 1"});
    EXPECT_EQ(run.popup(), isForced ? "UpdateGamePopUp" : "");
  }
  run.play({"tap _updateButton", "wait 1"});
  EXPECT_EQ(run.popup(), "UpdateGamePopUp");
  // Only the optional popup has closed. The forced one is still open after its button was pressed.
  EXPECT_EQ(closed, 1);
}

// There a forced update has no other way out than the page, whose address the game may not know.
TEST(PromptsInABrowser, LockNobodyOut) {
  const rt::TestFolder folder;
  BuildConfig web = RunningGame::UNTAUGHT;
  web.MOBILE_BUILD = false;
  // There is no page to say who plays.
  const rt::Complaints complaints;
  const RunningGame run(folder.path(), "1_1", 7, "", web);
  // A required version far above the game's own makes the update due, so only the address of the
  // page decides.
  RemoteConfig::current = rt::parseJson(R"({"versions": {"web": {"required": "99"}}})");
  for (const char* page : {"", "https://fair.example/"}) {
    // With no address the popup would be a dead end, so none is shown. With one it is.
    GameConfig::FB_APP_URL = page;
    EXPECT_EQ(run.singleton().updateGameManager()->checkIfNeedToShowPopup(), *page != 0);
    EXPECT_EQ(run.popup(), *page ? "UpdateGamePopUp" : "");
  }
  // Stands in for the page around the game and keeps the last call with its first argument.
  struct Frame final : rt::Page {
    const rt::Value& parameters() const override { return none; }
    rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
      called = rt::join(function, ' ', arguments.at(0).text());
      return {};
    }
    void offer(std::string, Function) override {}
    const rt::Value none;
    std::string called;
  };
  const auto frame = rt::make<Frame>();
  // Set for this one call and taken back at once, since the page is shared and the frame ends with
  // the test.
  rt::Page::current = frame;
  UpdateGameManager::openUpdatePage();
  rt::Page::current = nullptr;
  EXPECT_EQ(frame->called, "window.top.location.replace https://fair.example//");
  // The setting is shared by all tests, so it's put back to empty.
  GameConfig::FB_APP_URL.clear();
}

// The same as players meet it.
TEST(PromptsOnTheMap, ComeByThemselves) {
  // Both runs use this folder, so the second finds what the first one saved.
  rt::TestFolder folder;
  // In the first run the player allows reminders and is asked for a rating after the win. In the
  // second both have been dealt with, and nothing comes.
  const struct {
    const char *atFirst, *answer, *afterAWin;
  } runs[] = {{"PushNoteOptinPopup", "tap _confirmButton", "RatingPopup"}, {"", "wait 0", ""}};
  for (const auto& each : runs) {
    // No event has anything to say on that day.
    constexpr int64_t MONDAY = 11 * 86400000LL;
    // The time is moved on by 11 days and held there while the game is being built, before
    // anything in it reads the clock.
    RunningGame run{
        folder.path(), "1_1", 7, "", BuildConfig{.TUTORIAL_ENABLED = false}, {}, [](rt::Engine& engine) {
          engine.clock.hold(engine.clock.epochMilliseconds() + MONDAY);
        }};
    // The player has answered the first questions, is 30 and has reached "3_1", so neither age nor
    // progress keeps the prompts back.
    User& user = *run.singleton().user();
    user.setSeenPrivacyPolicy(true);
    user.setUserAge(30);
    user.setUnlockedLevel("3_1");
    user.setCurrentLevel("3_1");
    run.singleton().gsUser()->ftueComplete();
    run.play({"send exitGame", "wait 3"});
    EXPECT_EQ(run.popup(), each.atFirst);
    // A lost level and a return to the map bring no question about a rating.
    run.play({each.answer, "wait 2", "send failGame", "send mapReady2", "wait 1"});
    EXPECT_EQ(run.popup(), "") << "nothing was won yet";
    run.play({"send completeGame", "send mapReady2", "wait 1"});
    EXPECT_EQ(run.popup(), each.afterAWin);
  }
}

}  // namespace
}  // namespace match
