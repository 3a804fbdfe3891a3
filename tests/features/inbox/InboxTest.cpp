// Gifts that wait to be picked up: given once, whoever sends them and wherever the game ends.

#include <sys/wait.h>

#include "app/NotificationType.h"
#include "config/ConfigDefs.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/inbox/InboxManager.h"
#include "features/rewards/RewardFixture.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"
#include "support/SmallDisk.h"

namespace match {
namespace {

using rt::Value;

struct InboxTest : RewardFixture {
  explicit InboxTest(const std::string& place = {}) : RewardFixture(place) { open(); }
  void TestBody() override {}

  void open() {
    inbox = rt::make<InboxManager>(
        InboxManager::Services{*user, *rewards, *ledger, [this] { return isOnline; },
                               [this](const InboxManager::Friends& friends, const auto& sent) {
                                 ++dialogs;
                                 if (!isOnline) return;
                                 for (const std::string& id : friends) thanked += id + ' ';
                                 sent(friends);
                               },
                               [this](const std::string&) { return isAsking; }});
    inbox->keepIn(gs::GS::api().persistence());
    inbox->updateInbox();
  }
  // As a reminder hands over what it promised.
  void write(const std::string& id, const char* giftType, const char* data) const {
    UserMessageVO message;
    message.id = id;
    message.sender = "0";
    message.type = "notification";
    message.giftType = giftType;
    message.data = rt::parseJson(data);
    user->addMessage(message);
  }
  void acceptAll() const { inbox->acceptLimitedMessages(inbox->getLimitedMessage(GameConfig::MAX_INBOX)); }
  std::string list() const {
    std::string text;
    for (const auto& message : inbox->getLimitedMessage(GameConfig::MAX_INBOX)) {
      const double quantity = message->gift.empty() ? 0 : message->gift.front().quantity();
      text += rt::join(message->id, ": ", message->giftType, ' ', quantity, '\n');
    }
    return text;
  }

  rt::Ref<InboxManager> inbox;
  bool isOnline = true;
  // Friends who were sent a life.
  std::string thanked;
  int dialogs = 0;
  // One of them is open.
  bool isAsking = false;
};

TEST_F(InboxTest, HasWhatRemindersHandOver) {
  user->setLollipops(0);
  write("1", "coins", R"({"amount": "50"})");
  write("2", "unlimited_lives", R"({"amount": 3000})");
  write("3", "booster", R"({"booster_name": "row_breaker", "booster_type": "booster"})");
  write("4", "unlimited_booster", R"({"booster_name": "row_breaker", "amount": 3600})");
  write("5", "costume", R"({"id": "pirate", "amount": 2})");
  write("6", "booster", R"({"booster_name": "rainbow", "booster_type": "pregame_booster", "amount": 2})");
  EXPECT_EQ(list(), "1: coins 50\n2: unlimited_lives 86400\n3: booster 1\n6: booster 2\n")
      << "what doesn't fit together, or can't be given yet, isn't promised";
  acceptAll();
  EXPECT_EQ(list(), "");
  EXPECT_EQ(user->lollipops(), 50);
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 1);
  EXPECT_EQ(boosters->getBooster("pregame_booster", "rainbow"), 2);
  EXPECT_TRUE(lives->infiniteActive());
  EXPECT_FALSE(lives->canShowInfinitePopup()) << "the message has told of them";
  EXPECT_EQ(user->getMessages().size(), 2u);
}

TEST_F(InboxTest, KeepsLivesForWhichThereIsNoPlace) {
  for (const char* id : {"1", "2", "3"}) write(id, "life", "{}");
  write("4", "coins", R"({"amount": 5})");
  write("5", "booster", R"({"booster_name": "row_breaker", "booster_type": "booster"})");
  boosters->addBooster("booster", "row_breaker", 999);
  lives->setNumLife(3);
  acceptAll();
  EXPECT_TRUE(inbox->reachFullLives());
  EXPECT_EQ(lives->numLife(), 5);
  EXPECT_EQ(list(), "3: life 1\n5: booster 1\n");
  boosters->addBooster("booster", "row_breaker", -1);
  lives->setNumLife(0);
  acceptAll();
  EXPECT_FALSE(inbox->reachFullLives());
  EXPECT_EQ(lives->numLife(), 1);
}

// Everything that players can write into a message is in its data.
TEST_F(InboxTest, BelievesFriendsNoMoreThanTheyCanGive) {
  const Value server = rt::parseJson(R"([
    {"id": "a", "type": "life", "fromId": "ana", "data": {"type": "life", "amount": 5}},
    {"id": "b", "type": "coins", "fromId": "ben", "data": {"type": "coins", "amount": 5000}},
    {"id": "c", "type": "adminGift", "fromId": "ben", "data": {"subType": "coins", "quantity": 5000}},
    {"id": "d", "type": "request_life", "fromId": "ana", "data": {"type": "request_life"}},
    {"id": "e", "type": "adminGift", "data": {"subType": "coins", "quantity": 20000}},
    {"id": 6, "type": "invite", "fromId": "ana", "data": {"type": "invite"}},
    {"id": "g", "type": "life", "data": {"type": "life"}},
    {"id": "h", "type": "life", "fromId": "me", "data": {"type": "life"}}, {"id": {}, "data": {}}, 7])");
  Value forgotten;
  int room = 0;
  questions.fetchMessages.answer(*bus, [&](int most, const GameQuestions::Friends& answer) {
    room = most;
    answer(forgotten ? Value() : server);
  });
  questions.forgetMessages.answer(*bus, [&](const Value& ids) { forgotten = ids; });
  questions.socialId.answer(*bus, [] { return "me"; });
  questions.canSendLife.answer(*bus, [](std::string_view) { return true; });

  {
    const rt::Complaints complaints;
    const rt::SmallDisk disk(10);
    inbox->updateInbox();
  }
  EXPECT_EQ(room, 150);
  EXPECT_TRUE(forgotten.isNone()) << "the server keeps them until the disk does";
  inbox->updateInbox();
  EXPECT_EQ(list(), "e: coins 20000\na: life 1\nd: request_life 0\n") << "nobody sends lives to themselves";
  EXPECT_EQ(forgotten, rt::parseJson(R"(["a", "b", "c", "d", "e", "6", "g", "h"])"));
  lives->setNumLife(0);
  user->setLollipops(0);
  acceptAll();
  EXPECT_EQ(room, 150);
  EXPECT_EQ(lives->numLife(), 1);
  EXPECT_EQ(user->lollipops(), 20000);
  EXPECT_EQ(thanked, "ana ") << "once";
  EXPECT_EQ(list(), "");
}

// Of each kind so many, from as many friends.
std::string letters(const char* type, int count) {
  std::string all;
  for (int i = 0; i < count; ++i)
    all += rt::join(all.empty() ? "" : ", ", R"({"id": ")", type, i, R"(", "type": ")", type,
                    R"(", "fromId": "f)", i, R"(", "data": {"type": ")", type, R"("}})");
  return all;
}

TEST_F(InboxTest, KeepsAWishUntilItsLifeIsOnItsWay) {
  Value server = rt::parseJson(rt::join('[', letters("request_life", 60), ", ", letters("life", 2), ']'));
  questions.fetchMessages.answer(*bus, [&](int, const GameQuestions::Friends& answer) { answer(server); });
  questions.canSendLife.answer(*bus, [this](std::string_view) { return !isAsking; });
  inbox->updateInbox();
  lives->setNumLife(0);
  isOnline = false;
  acceptAll();
  EXPECT_EQ(dialogs, 1) << "which says that there is no network";
  EXPECT_EQ(lives->numLife(), 2);
  EXPECT_EQ(inbox->count(), 60);
  isOnline = isAsking = true;
  acceptAll();
  EXPECT_EQ(inbox->count(), 60) << "tapped again before that is closed";
  isAsking = false;
  acceptAll();
  EXPECT_EQ(inbox->count(), 10) << "the network takes fifty at once";
  acceptAll();
  EXPECT_EQ(inbox->count(), 0) << "though the server hasn't heard that they have gone";
  EXPECT_EQ(std::ranges::count(thanked, ' '), 60);

  // Who only takes lives isn't told of the network.
  server = rt::parseJson(R"([{"id": "z", "type": "life", "fromId": "ana", "data": {"type": "life"}}])");
  inbox->updateInbox();
  dialogs = 0;
  isOnline = false;
  acceptAll();
  EXPECT_EQ(lives->numLife(), 3);
  EXPECT_EQ(dialogs, 0);
}

TEST_F(InboxTest, HasRoomForAllElseHoweverManyLivesWait) {
  Value server = rt::parseJson('[' + letters("life", 200) + ']'), forgotten;
  questions.fetchMessages.answer(*bus, [&](int most, const GameQuestions::Friends& answer) {
    Value::List part = server.items();
    part.resize(std::min(part.size(), static_cast<size_t>(most)));
    answer(part);
  });
  questions.forgetMessages.answer(*bus, [&](const Value& ids) { forgotten = ids; });
  inbox->updateInbox();
  EXPECT_EQ(forgotten.size(), 150);
  server = rt::parseJson(
      rt::join(R"([{"id": "e", "type": "adminGift", "data": {"subType": "coins", "quantity": 1000}},
                   {"id": "late", "type": "life", "fromId": "ana", "data": {"type": "life"}}, )",
               letters("request_life", 3), ", ", letters("life", 200), ']'));
  inbox->updateInbox();
  EXPECT_EQ(std::ranges::count(forgotten.items(), Value("late")), 0) << "it stays with the server";
  EXPECT_EQ(inbox->count(), 150);
  const std::string all = list();
  EXPECT_TRUE(all.starts_with("e: coins 1000\n"));
  EXPECT_NE(all.find("request_life2"), all.npos);
  lives->setNumLife(0);
  acceptAll();
  EXPECT_EQ(lives->numLife(), 5);
  EXPECT_EQ(inbox->count(), 146) << "the lives wait, each of them, and the late one has come";
}

TEST_F(InboxTest, BeginsWithTheCoinsForComingBack) {
  ObjectDefDictionary& config = *ModelManager::instance().getModel(ModelManager::GAME_CONFIG);
  const Value before = config.objects();
  config.setObjects(Value::object({{"comeBackRewardsEnable", true}, {"comeBackRewardsAmount", 25}}));
  record->appStart();
  user->setLollipops(0);
  write("1", "coins", R"({"amount": 5})");
  const ComeBackRewardsManager& comeBack = inbox->comeBackRewards();
  const auto reminder = rt::make<LocalNotificationDef>();
  reminder->type = "come_back_rewards_25";
  reminder->schedule_time = -1;
  EXPECT_FALSE(comeBack.getReminderDelay(*reminder)) << "only who has connected";
  questions.isSocialConnected.answer(*bus, [] { return true; });
  EXPECT_EQ(comeBack.getReminderDelay(*reminder), 24 * 3600 * 1000);
  reminder->type = "come_back_rewards_50";
  EXPECT_FALSE(comeBack.getReminderDelay(*reminder)) << "the coins are fewer";
  EXPECT_EQ(inbox->count(), 1);
  clock.advance(25 * 3600);
  EXPECT_EQ(inbox->count(), 2);
  isOnline = false;
  inbox->acceptLimitedMessages({inbox->getLimitedMessage(1)});
  EXPECT_EQ(inbox->refusal(), "comeback_need_internet");
  EXPECT_EQ(inbox->count(), 2);
  isOnline = true;
  inbox->acceptLimitedMessages({inbox->getLimitedMessage(1)});
  EXPECT_EQ(inbox->refusal(), "");
  acceptAll();
  EXPECT_EQ(user->lollipops(), 30);
  EXPECT_EQ(inbox->count(), 0);
  config.setObjects(before);
}

// By its kind, what the analysts are told when a message was taken.
TEST_F(InboxTest, TellsOfGiftsThatCountAsBonus) {
  questions.fetchMessages.answer(*bus, [](int, const GameQuestions::Friends& answer) {
    answer(rt::parseJson(R"([
      {"id": "a", "type": "life", "fromId": "ana", "data": {"type": "life"}},
      {"id": "b", "type": "adminGift", "data": {"subType": "coins", "quantity": 7}},
      {"id": "c", "type": "adminGift",
       "data": {"subType": "booster", "booster_name": "row_breaker", "quantity": 1}},
      {"id": "d", "type": "adminGift", "data": {"subType": "unlimited_lives", "quantity": 60}}])"));
  });
  lives->setNumLife(3);
  write("1", "coins", R"({"amount": 50})");
  write("2", "life", R"({"amount": 1})");
  write("3", "sombrero_streak", R"({"amount": 3})");
  questions.isStreakEventActive.answer(*bus, [] { return true; });
  inbox->updateInbox();
  std::string told;
  questions.trackEvent.answer(*bus, [&](std::string_view event, const Value& data) {
    if (event == "GAME_BONUS")
      told += rt::join(data["item_id"].text(), ' ', data["currency_cd"].text(), ' ',
                       rt::toText(data["amount"]), '\n');
    if (event == "SOCIAL_RECEIVEGIFT") told += rt::join("from ", data["from"].text(), '\n');
  });
  acceptAll();
  EXPECT_EQ(told,
            "cs_coins coins 7\nunlimited_lives  0\ncoins lollipops 50\nlife  1\nsombrero_streak coins "
            "0\nfrom ana\n");
}

// A run that can be ended from outside at any of its steps. Nothing is saved then.
void takeGifts(const std::string& place, int step) {
  InboxTest run(place);
  const auto next = [&] {
    if (step-- == 0) _exit(1);
  };
  const auto watcher = rt::make<rt::EventDispatcher>();
  run.bus->on(NotificationType::LOLLIPOPS_CHANGE, *watcher, [&](rt::Event&) { next(); });
  run.inbox->on(InboxManager::COMPLETE, *watcher, [&](rt::Event&) { next(); });
  run.questions.trackEvent.answer(*watcher, [&](std::string_view, const Value&) { next(); });
  run.write("1", "coins", R"({"amount": 50})");
  next();
  run.acceptAll();
  next();
  run.pass(2);
  next();
  _exit(0);
}

TEST(InboxRuns, GiveOnceWhereverTheGameEnds) {
  int status = 1;
  for (int step = 0; status != 0; ++step) {
    ASSERT_LT(step, 50);
    const rt::TestFolder folder;
    {
      InboxTest first(folder.path());
      first.user->setLollipops(10);
    }
    const pid_t child = fork();
    if (child == 0) takeGifts(folder.path(), step);
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFEXITED(status));
    InboxTest next(folder.path());
    next.acceptAll();
    EXPECT_EQ(next.user->lollipops(), 60) << "ended at step " << step;
    EXPECT_EQ(next.inbox->count(), 0);
  }
}

// Help with a locked episode has no gift that could tell of it later.
TEST(InboxRuns, KeepTheHelpThatTheServerForgets) {
  const rt::TestFolder folder;
  const pid_t child = fork();
  if (child == 0) {
    InboxTest run(folder.path());
    run.user->setEpisodeLock(true);
    run.questions.fetchMessages.answer(*run.bus, [](int, const GameQuestions::Friends& answer) {
      answer(rt::parseJson(R"([{"id": "a", "type": "help_unlock_next_episode", "fromId": "ana",
                                "data": {"type": "help_unlock_next_episode", "episode": 1}}])"));
    });
    run.questions.forgetMessages.answer(*run.bus, [](const Value&) { _exit(0); });
    run.inbox->updateInbox();
    _exit(1);
  }
  int status = 1;
  waitpid(child, &status, 0);
  ASSERT_EQ(status, 0);
  const InboxTest next(folder.path());
  EXPECT_EQ(InboxTest::state()["user"]["episodeLockHelpers"].size(), 1U);
}

}  // namespace
}  // namespace match
