// Rewarded videos without a screen: when one is offered, and that each gives one answer.

#include <sys/wait.h>

#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "features/ads/AdMediationManager.h"
#include "features/ads/TestAdService.h"
#include "features/lives/LifeManager.h"
#include "features/rewards/GrantFixture.h"

namespace match {
namespace {

using rt::Value;

// Wires the offer rules and the video manager to a test network, with clock, timers and questions
// in the hands of the test. An answer is noted as "seen " or "not ", so the string answers shows
// both their number and their order.
struct Videos : GrantFixture {
  static constexpr int DAY = 86400;

  // A given place lets several fixtures, one after another, work on the same saved data, as the
  // starts of one game do.
  explicit Videos(const std::string& place = {}) : GrantFixture(place) {
    readConfigs();
    record->appStart();
    // New players get no videos. Three days after the first start are enough, two are not.
    clock.advance(3 * DAY);
    network = rt::make<TestAdService>(timers);
    rules = rt::make<AdFeatureManager>(AdFeatureManager::Services{
        *bus, clock, questions, *user, [] { return true; }, [this] { return hasAgreed; }});
    ads = rt::make<AdMediationManager>(AdMediationManager::Services{
        *bus, timers, questions, *user, *rules, *ledger, *network, *application, [] { return true; }});
    // The two objects need each other: the manager takes the rules when it is made, and the rules
    // get the manager only here, once both exist.
    rules->init(*ads);
    ads->init();
  }
  // The configs belong to the whole process and configure() changes them, so they are read again
  // for the test that follows.
  ~Videos() override { readConfigs(); }
  // An empty body makes the fixture a complete class, so tests can also create it as a plain
  // object, twice in one test or in a child process.
  void TestBody() override {}

  void readConfigs() const {
    for (const char* config :
         {"adsGeneralConfig", "adsOOLConfig", "adsOOMConfig", "adsPGBConfig", "adsInterstitialConfig"})
      JSONParser::store(config, BootstrapConfig(system->content).getParsedObject(config));
  }
  // Sets rules in one block of a config, or at its top level if block is null. The change is made
  // in a clone, and setObjects() then hands the whole to the model.
  static void configure(ModelManager::Name config, const char* block,
                        std::initializer_list<Value::Member> rules) {
    ObjectDefDictionary& model = *ModelManager::instance().getModel(config);
    Value changed = model.objects().clone();
    Value place = block ? changed[block] : changed;
    for (const auto& [key, value] : rules) place.set(key, value);
    model.setObjects(changed);
  }
  void play() {
    ads->playV4VC([this](bool isSeen) { answers += isSeen ? "seen " : "not "; }, "map",
                  AdFeatureManager::OOL_ZONE);
  }
  // Time goes on in steps of half a second, so wait(10) makes 20 of them. What one timer sets off
  // can then start another within the same wait, as it would in a running game.
  void wait(int seconds) {
    for (int i = 0; i < seconds * 2; ++i) pass(0.5);
  }

  bool hasAgreed = true;
  std::string answers;
  rt::Ref<TestAdService> network;
  rt::Ref<AdFeatureManager> rules;
  rt::Ref<AdMediationManager> ads;
};

// Most tests need a player who is old enough. The base leaves the age open for the test that is
// about it.
struct VideosTest : Videos {
  VideosTest() { user->setUserAge(30); }
};

TEST_F(VideosTest, EachGivesOneAnswerWhateverTheNetworkSays) {
  using Says = AdService;
  // Each row lists what the network says, half a second apart. A reward counts even after the
  // video has closed, but not before it has opened, since it then belongs to the video before.
  // Likewise a close that comes before the opening must not end the new video.
  const struct {
    const char* what;
    std::vector<std::string_view> said;
    const char* answer;
  } cases[] = {
      {"the reward comes first", {Says::OPENED, Says::STARTED, Says::REWARDED, Says::CLOSED}, "seen "},
      {"the reward comes late", {Says::OPENED, Says::STARTED, Says::CLOSED, Says::REWARDED}, "seen "},
      {"the reward comes twice", {Says::OPENED, Says::REWARDED, Says::CLOSED, Says::REWARDED}, "seen "},
      {"the one before closes late", {Says::CLOSED, "", "", "", Says::OPENED, Says::REWARDED}, "seen "},
      {"the one before pays late", {Says::REWARDED, Says::OPENED, Says::STARTED, Says::CLOSED}, "not "},
      {"the player leaves", {Says::OPENED, Says::STARTED, Says::CLOSED}, "not "},
      {"it can't begin", {Says::FAILED}, "not "},
      {"it breaks off", {Says::OPENED, Says::STARTED, Says::FAILED, Says::CLOSED}, "not "},
      {"it never opens", {}, "not "},
      {"it never ends", {Says::OPENED, Says::STARTED}, "not "},
  };
  for (const auto& [what, said, answer] : cases) {
    answers.clear();
    // With NEVER the test network says nothing of its own accord, so only the events of the row
    // are heard.
    network->outcome = TestAdService::Outcome::NEVER;
    play();
    for (const std::string_view event : said) {
      pass(0.5);
      network->dispatchEventWith(event);
    }
    // One second more than a video may last, so that the rows in which it never opens or never
    // ends get their answer from the time limit.
    wait(AdMediationManager::LASTS_AT_MOST + 1);
    EXPECT_EQ(answers, answer) << what;
    // A second video must be seen as usual. This shows that the first has left nothing behind that
    // blocks the next or adds another answer.
    network->outcome = TestAdService::Outcome::SEEN;
    play();
    wait(10);
    EXPECT_EQ(answers, std::string(answer) + "seen ") << "the next one, after: " << what;
  }
}

TEST_F(VideosTest, WaitWhileThePlayerIsElsewhere) {
  network->outcome = TestAdService::Outcome::NEVER;
  play();
  // The second request is refused at once while the first stays open, so the only answer so far
  // belongs to the second.
  play();
  EXPECT_EQ(answers, "not ") << "one at a time";
  for (const std::string_view event : {AdService::OPENED, AdService::REWARDED}) {
    // An hour goes by while the game is in the background, first before the video opens and then
    // before it pays. Neither may use up the time limit, or a "not " would come before the reward.
    application->dispatchEventWith("deactivate");
    pass(3600);
    application->dispatchEventWith("activate");
    pass();
    EXPECT_EQ(answers, "not ");
    network->dispatchEventWith(event);
  }
  EXPECT_EQ(answers, "not seen ");
}

TEST_F(Videos, AreForThoseWhoMaySeeThem) {
  const auto isOffered = [this] { return questions.isVideoReady(AdFeatureManager::OOL_ZONE); };
  EXPECT_FALSE(isOffered()) << "no age";
  play();
  EXPECT_EQ(answers, "not ");
  user->setUserAge(15);
  // The border is 16: a player of 15 gets no video, one of 16 does.
  EXPECT_FALSE(isOffered());
  user->setUserAge(16);
  ads->init();
  EXPECT_TRUE(isOffered());
  hasAgreed = false;
  EXPECT_FALSE(isOffered()) << "the privacy policy";
  hasAgreed = true;
  // Setting the device back by a day leaves two days since the first start, which is too few.
  clock.shiftDeviceTime(-DAY);
  EXPECT_FALSE(isOffered()) << "a new player";
  clock.shiftDeviceTime(DAY);
  network->hasVideos = false;
  EXPECT_FALSE(isOffered());

  // Without an answer about the sale of data the network must be told not to sell. Only a yes,
  // together with the news that the choice has changed, turns it round.
  EXPECT_EQ(network->metaData("do_not_sell"), "true") << "nobody has allowed it";
  questions.mayDataBeSold.answer(*bus, [] { return true; });
  questions.dataChoiceChanged();
  EXPECT_EQ(network->metaData("do_not_sell"), "false");
}

TEST_F(VideosTest, BringMoreMovesByTheirRules) {
  user->setUnlockedLevel("1_12");
  // Puts together the checks for an offer of more moves, so that each step below can break one of
  // them and mend it again. The completion is a part of 1 here.
  const auto isOffered = [this](double completion) {
    return rules->isActive() && rules->checkLevel() && rules->checkOOMCompletionPercent(completion, 1) &&
           rules->checkOOMTimesToShow() && rules->checkOOMTime();
  };
  EXPECT_TRUE(isOffered(0.8));
  EXPECT_FALSE(isOffered(0.495));
  rules->incrementOOMShowLevelCount();
  EXPECT_FALSE(isOffered(0.8)) << "once in an attempt";
  rules->resetOOMShowLevelCount();
  EXPECT_TRUE(isOffered(0.8));
  // Asking for the moves is more than reading a number: it also starts the pause, so the next
  // offer is refused until 300 seconds have gone by.
  EXPECT_EQ(rules->getOOMRewardMoves(), 3);
  EXPECT_FALSE(isOffered(0.8)) << "not so soon again";
  clock.advance(300);
  EXPECT_TRUE(isOffered(0.8));
  // The reward is taken while the device is a year ahead. Back in the present, its time lies in
  // the future and must not hold up the offers for a year.
  clock.shiftDeviceTime(365 * DAY);
  rules->getOOMRewardMoves();
  clock.shiftDeviceTime(-365 * DAY);
  EXPECT_TRUE(isOffered(0.8)) << "the clock was a year ahead";

  const Value group =
      Value::object({{"completionPercent", 79}, {"completionPercentMax", 90}, {"extraMovesReward", 7}});
  configure(ModelManager::ADS_OOM_CONFIG, "mainMap",
            {{"useDefaultReward", false}, {"completionPercentRewardGroup", Value::list({group})}});
  // Both ends of the group count: 79 and 90 give its 7 moves, while 91 lies outside and falls back
  // to the usual 3. Here the completion is a whole percentage.
  for (const auto& [percent, moves] : {std::pair(79, 7), {91, 3}, {90, 7}}) {
    rules->prepareOOMReward(percent);
    EXPECT_EQ(rules->getOOMRewardMoves(), moves) << percent;
  }
  configure(ModelManager::ADS_OOM_CONFIG, "mainMap", {{"coolDown", {}}});
  // A day is longer than the pause was, so the refusal comes from the rule without a value and not
  // from the time.
  clock.advance(DAY);
  EXPECT_FALSE(isOffered(0.8)) << "a rule that isn't there";
}

TEST_F(VideosTest, BringABoosterByTheirRules) {
  user->setUnlockedLevel("1_12");
  const auto lose = [this](int times) {
    for (int i = 0; i < times; ++i) bus->dispatchEventWith("failGame");
  };
  // The offer needs two losses: after one it is still refused.
  lose(1);
  EXPECT_FALSE(rules->canShowPregameBoosterAds());
  lose(1);
  EXPECT_TRUE(rules->canShowPregameBoosterAds());
  std::string told;
  // The first video is cancelled, gives nothing and starts no pause, so the next may follow at
  // once. The other two are seen, and each starts a pause that the 600 seconds at the end of the
  // loop outlast.
  for (int video = 0; video < 3; ++video) {
    EXPECT_TRUE(rules->canShowPregameBoosterAds()) << video;
    network->outcome = video == 0 ? TestAdService::Outcome::CANCELLED : TestAdService::Outcome::SEEN;
    rules->playPregameBoosterVCV4(
        "rainbow", [&] { told += "won "; }, [&] { told += "not "; }, "playLevelPopup");
    wait(10);
    EXPECT_EQ(rules->currentPregameBoostReward(), video == 0 ? "" : "rainbow");
    EXPECT_EQ(rules->canShowPregameBoosterAds(), video == 0) << "not so soon again";
    clock.advance(600);
  }
  EXPECT_EQ(told, "not won won ");
  EXPECT_FALSE(rules->canShowPregameBoosterAds()) << "one more than the config says, and no more";
  // Leaving the level sets the losses back, so the offer has to be earned anew, while the booster
  // already won stays.
  bus->dispatchEventWith("exitGame");
  EXPECT_EQ(rules->currentPregameBoostReward(), "rainbow") << "it waits for the next level";
  EXPECT_FALSE(rules->canShowPregameBoosterAds()) << "nothing is lost yet";

  // The player owns 4 rainbows and 3 of the extra moves. The rainbow is passed over as plentiful,
  // the moves are still given.
  boosters->setBoosters(Value::object(), Value::object({{"rainbow", 4}, {"plus_extra_moves", 3}}));
  EXPECT_EQ(rules->getRandomPregameBoosterReward({"rainbow", "plus_extra_moves"}), "plus_extra_moves")
      << "enough rainbows";
  // The same extra moves were chosen a moment ago, but with plus_extra_time in the list the answer
  // is empty.
  EXPECT_EQ(rules->getRandomPregameBoosterReward({"plus_extra_moves", "plus_extra_time"}), "")
      << "one that no video gives";
}

// The game ends when the player sees the life, before anything else is saved.
TEST(VideoLife, IsThereAfterTheGameWasKilled) {
  const rt::TestFolder folder;
  // Both the run that dies and the one after it start their lives this way. They join the ledger
  // and get their storage before finishOpen(), so that they are in place when it deals with what
  // was left open.
  const auto begin = [](Videos& run) {
    const auto lives = rt::make<LifeManager>(
        LifeManager::Services{*run.bus, run.timers, run.questions, run.flags, *run.user});
    lives->joinLedger(*run.ledger);
    lives->keepIn(gs::GS::api().persistence());
    run.ledger->finishOpen();
    lives->init(5, 1200);
    return lives;
  };
  // The child is a process of its own, so _exit() can end it in the middle of the work, with no
  // destructor left to save anything.
  if (const pid_t child = fork(); child == 0) {
    Videos run(folder.path());
    const auto lives = begin(run);
    lives->setNumLife(0);
    // The zero is stored before the video, so a life that is there later can only have come from
    // it. The listener is added after this, or the zero itself might set it off.
    lives->storeNow();
    lives->events().on(LifeManager::CHANGE, *run.bus, [](rt::Event&) { _exit(7); });
    lives->addALifeFromVideo();
    _exit(0);
  } else {
    // The code 7 proves that the child ended when the life appeared; 0 would mean that no change
    // was told. The parent waits for it, so two runs never share the folder at the same time.
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 7);
  }
  Videos run(folder.path());
  EXPECT_EQ(begin(run)->numLife(), 1);
}

TEST_F(VideosTest, BetweenLevelsComeByTheirPace) {
  const LevelDef& level = *rt::make<LevelDef>();
  // The rules sit at the top level of this config, hence no block. The list holds a single reward,
  // so the outcome is known: two rainbows.
  configure(
      ModelManager::ADS_INTERSTITIAL_CONFIG, nullptr,
      {{"active", true},
       {"minLevel", 1},
       {"nonPayerProbability", 1},
       {"adRewards",
        Value::object({{"enabled", true},
                       {"rewards", Value::list({Value::object(
                                       {{"subtype", "rainbow"}, {"amount", 2}, {"probability", 1}})})}})}});
  for (int win = 1; win <= 4; ++win) {
    EXPECT_FALSE(ads->isInterstitialAvailable());
    // Before the fourth win the ad is announced as close, and only that win makes it available.
    EXPECT_EQ(ads->isInterstitialCloseToBeShown(), win == 4);
    ads->levelWon(level, 0, 0);
  }
  // One that was left is lost too.
  ads->attemptLost(level, false);
  EXPECT_EQ(user->user_game_data.interstitialIntervalLoses, 1);
  EXPECT_TRUE(ads->isInterstitialAvailable());
  // Nobody answers the question yet, so the ad isn't played. It must not count as shown either,
  // since the same call succeeds below.
  EXPECT_FALSE(ads->playVideoInterstitial()) << "nobody can tell the player";
  int shown = 0;
  network->on(AdService::INTERSTITIAL_OPENED, *bus, [&](rt::Event&) { ++shown; });
  // Runs the follow-up at once and returns true, as if the player had been told and had let the ad
  // begin.
  questions.announceInterstitial.answer(*bus,
                                        [](double, const GameQuestions::Then& show) { return show(), true; });
  EXPECT_TRUE(ads->playVideoInterstitial());
  EXPECT_FALSE(ads->playVideoInterstitial()) << "one between two levels";
  wait(10);
  EXPECT_EQ(shown, 1);
  EXPECT_FALSE(ads->isInterstitialAvailable());
  // The reward is kept as long as no one can show it. Once the question is answered it is given a
  // single time, and the booster count of 2 confirms that.
  EXPECT_FALSE(ads->showInterstitialRewardPopup()) << "it waits until it can be shown";
  questions.showAdReward.answer(*bus, [](const Value&) { return true; });
  EXPECT_TRUE(ads->showInterstitialRewardPopup());
  EXPECT_FALSE(ads->showInterstitialRewardPopup());
  EXPECT_EQ(boosters->getBooster("pregame_booster", "rainbow"), 2);
}

// Three starts share one folder. The first closes the ad and ends without telling, the second has
// to tell of the reward, and the third must find nothing more to tell.
TEST(AdBetweenLevels, BringsItsRewardAtTheNextStartToo) {
  const rt::TestFolder folder;
  enum Start { SEES_THE_AD, IS_TOLD, HAS_IT };
  for (const Start start : {SEES_THE_AD, IS_TOLD, HAS_IT}) {
    Videos run(folder.path());
    // Binds the rules to the saved data before they are used, so that a reward still waiting comes
    // over from the start before.
    run.rules->keepIn(gs::GS::api().persistence());
    run.user->setUserAge(30);
    run.ads->init();
    run.questions.showAdReward.answer(*run.bus, [](const Value&) { return true; });
    if (start == SEES_THE_AD)
      run.network->dispatchEventWith(AdService::INTERSTITIAL_CLOSED);
    else
      EXPECT_EQ(run.ads->showInterstitialRewardPopup(), start == IS_TOLD);
    // Saves by hand, because the run ends with the turn of the loop and the next start knows only
    // what is on the disk.
    EXPECT_TRUE(gs::GS::api().persistence().saveNow());
  }
}

}  // namespace
}  // namespace match
