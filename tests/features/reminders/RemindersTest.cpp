// What the device is to tell a player who is away, and what that brings them.

#include "features/reminders/LocalNotificationsManager.h"

#include <set>

#include "app/device/OrvoMobile.h"
#include "app/device/TestNotificationService.h"
#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "features/lives/LifeManager.h"
#include "features/profile/PlayerFixture.h"
#include "runtime/core/Json.h"
#include "support/Times.h"

namespace match {
namespace {

using rt::Value;

// A phone that also brings what the server pushes.
struct Service : TestNotificationService {
  // The constructor leaves the newest instance here, so a test can reach the module that the
  // factory in begin() made and call into it as the phone would.
  static inline Service* current = nullptr;
  Service(rt::AppFolder& folder, const rt::Clock& clock) : TestNotificationService(folder, clock) {
    current = this;
  }
  using NativeModule::callGame;
};

// Runs the real managers over a simulated phone. begin() and end() are a pair: the one makes the
// phone, the lives and the reminders, the other saves and drops them. A restart has to wrap them
// around the start() and stop() of the player, as closeFor() does.
struct Reminders : PlayerFixture {
  Reminders() {
    JSONParser::store("localNotificationConfig",
                      BootstrapConfig(system->content).getParsedObject("localNotificationConfig"));
    begin();
  }
  ~Reminders() override { end(); }

  void begin(bool isOpenedByReminder = false) {
    // The services have asked for a phone already.
    OrvoMobile::end();
    // The phone keeps its plan in notifications.json in the folder of the system, so what was
    // planned outlives this module and is found again by the one that the next begin() makes.
    system->modules.add("com.orvo.mobile", "com.orvo.mobile.Notifications",
                        [this] { return std::make_unique<Service>(system->data, clock); });
    NativePlatform::current = {system.get(), &timers};
    // As if the phone had cleared its plan before the game got to look: the manager below then
    // finds nothing planned.
    if (isOpenedByReminder) OrvoMobile::cancelAllLocalNotifications();
    lives = rt::make<LifeManager>(LifeManager::Services{*bus, timers, questions, flags, *user});
    lives->keepIn(gs::GS::api().persistence());
    // Five lives, and 1200 seconds for each that is missing. With 2 lives left, 3 * 1200 = 3600
    // seconds pass until they are full, hence the "lives_full 1" in the tests.
    lives->init(5, 1200);
    reminders = rt::make<LocalNotificationsManager>(
        LocalNotificationsManager::Services{clock, questions, *user, *lives, build});
    reminders->keepIn(gs::GS::api().persistence());
    reminders->listen();
    reminders->init();
  }
  void end() {
    // Has to come first, while both managers are still there to be saved. The reminders go before
    // the lives, because they were given a reference to them.
    gs::GS::api().persistence().saveNow();
    reminders = nullptr;
    lives = nullptr;
    OrvoMobile::end();
    NativePlatform::current = {};
  }
  // The game was closed for so long, or thrown out by the system.
  void closeFor(double seconds) {
    // Time passes only after everything has been taken down, so no timer of the old run can see
    // it. What the new run knows comes from the disk and from the phone.
    end();
    stop();
    clock.advance(seconds);
    start();
    begin();
  }
  // "id hours " for each, the first one first.
  std::string planned() const {
    // The map sorts by hours from now, whatever the order on the phone. Two reminders at the very
    // same time would run together into one word, such as "REMINDER_1REMINDER_2 4 ".
    std::map<double, std::string> all;
    for (const Value& each : OrvoMobile::scheduledLocalNotifications().items()) {
      // Both are milliseconds since the epoch, so 7200000 between them becomes 7200000 / 1000 /
      // 3600 = 2 hours.
      const double wait = each["fireDate"].number() - static_cast<double>(clock.epochMilliseconds());
      all[wait / 1000 / HOUR] += each["userInfo"]["eventTypeId"].text();
    }
    std::string text;
    for (const auto& [hours, ids] : all) text += rt::join(ids, " ", hours, " ");
    return text;
  }
  // The definition itself and not a copy: what a test changes here is what the manager goes by at
  // its next planning.
  static LocalNotificationDef& row(std::string_view id) {
    return *ModelManager::instance()
                .data(ModelManager::LOCALNOTIFICATION_DICTIONARY)[id]
                .instance<LocalNotificationDef>();
  }
  // Sets the switch of every row both ways, so a named reminder is on even if the config had it
  // off.
  static void keepOnly(const std::set<std::string>& ids) {
    for (const auto& [id, value] :
         ModelManager::instance().data(ModelManager::LOCALNOTIFICATION_DICTIONARY).members())
      value.instance<LocalNotificationDef>()->active = ids.contains(id);
  }

  const BuildConfig build;
  rt::Ref<LifeManager> lives;
  rt::Ref<LocalNotificationsManager> reminders;
};

TEST_F(Reminders, ArePlannedOnlyWhileThePlayerIsAway) {
  keepOnly({"lives_full", "daily_reward", "come_back_rewards"});
  reminders->onAppDeactivate();
  EXPECT_EQ(planned(), "come_back_rewards 120 ") << "all lives are there, and there are no daily rewards";
  reminders->onAppActivate();
  EXPECT_EQ(planned(), "");
  lives->setNumLife(2);
  // Answers in milliseconds from now, so this is 8 hours. Before somebody joined for it, the same
  // active row planned nothing.
  reminders->join("daily_reward", [](const LocalNotificationDef&) { return 8 * HOUR * 1000; });
  reminders->onAppDeactivate();
  EXPECT_EQ(planned(), "lives_full 1 daily_reward 8 come_back_rewards 120 ");
  // Leaving twice without coming back in between must replace the plan. If it were added to, there
  // would be 6.
  reminders->onAppDeactivate();
  EXPECT_EQ(OrvoMobile::scheduledLocalNotifications().size(), 3U) << "and then the window was closed";
  // They are still known when the game was closed meanwhile.
  closeFor(60);
  // The new run takes back what the old one had planned, although it has none of its objects.
  EXPECT_EQ(planned(), "");
}

TEST_F(Reminders, ComeAtDifferentTimesAndNotForEver) {
  keepOnly({"REMINDER_1", "REMINDER_2"});
  // A volume of 2 lets it be planned in rounds 0 and 1. From round 2 on a single reminder is left,
  // which is what the size below checks.
  row("REMINDER_1").volume = 2;
  std::set<std::string> ways;
  for (int i = 0; i < 30; ++i) {
    reminders->onAppDeactivate();
    const Value all = OrvoMobile::scheduledLocalNotifications();
    ASSERT_EQ(all.size(), i < 2 ? 2U : 1U);
    if (all.size() == 2) {
      // Two reminders on one day must not ring at the same moment.
      EXPECT_NE(all[0]["fireDate"], all[1]["fireDate"]);
    }
    ways.insert(planned());
    reminders->onAppActivate();
  }
  // With fixed times there would be just two texts, one for the rounds with both reminders and one
  // for the rest. A third shows that the times vary.
  EXPECT_GT(ways.size(), 2U);
}

// Whatever the hour, and whatever else is planned.
TEST_F(Reminders, ComeWhenTheySay) {
  keepOnly({"lives_full", "REMINDER_1", "REMINDER_2", "come_back_rewards"});
  // Two hours in milliseconds, which puts it right behind the full lives and before either of the
  // daily reminders.
  row("come_back_rewards").schedule_time = 7200000;
  lives->setNumLife(2);
  std::set<double> hours;
  for (int hour = 0; hour < 24; ++hour) {
    // The offset is in minutes, so the loop takes the local time through all 24 hours while the
    // moment itself stays the same.
    clock.setZoneOffset(hour * 60);
    reminders->onAppDeactivate();
    EXPECT_TRUE(planned().starts_with("lives_full 1 come_back_rewards 2 ")) << hour << ": " << planned();
    for (const Value& each : OrvoMobile::scheduledLocalNotifications().items())
      hours.insert((each["fireDate"].number() - static_cast<double>(clock.epochMilliseconds())) / 1000 /
                   HOUR);
    reminders->onAppActivate();
  }
  // Gathered over all zones and compared as a whole, so an hour too many fails as well as one that
  // is missing. 1 and 2 are the two fixed reminders, the others come from REMINDER_1 and
  // REMINDER_2.
  EXPECT_EQ(hours, (std::set<double>{1, 2, 4, 12, 20, 24, 72}));
}

// The type of a row decides who is asked for the time. Its own schedule_time counts for the
// fiesta, where -1 means not at all, while the season and the streak plan nothing here in spite of
// the hour in their row.
TEST_F(Reminders, GoByTheRuleOfWhoKeepsWhatTheySpeakOf) {
  keepOnly({"come_back_rewards"});
  LocalNotificationDef& reminder = row("come_back_rewards");
  const struct {
    const char* type;
    int time;
    const char* planned;
  } cases[] = {{"epic_fiesta_event_1", 3600000, "come_back_rewards 1 "},
               {"epic_fiesta_event_1", -1, ""},
               {"season_pass", 3600000, ""},
               {"streak_event_2", 3600000, ""},
               {"mystery_tower", 3600000, "come_back_rewards 7 "}};
  // Joined under the type and not under the id of the row. Its 7 hours win over the one hour that
  // the row has.
  reminders->join("mystery_tower", [](const LocalNotificationDef&) { return 7 * HOUR * 1000; });
  for (const auto& each : cases) {
    reminder.type = each.type;
    reminder.schedule_time = each.time;
    reminders->onAppDeactivate();
    EXPECT_EQ(planned(), each.planned) << each.type;
    reminders->onAppActivate();
  }
}

TEST_F(Reminders, BringTheirPresentOnce) {
  reminders->onAppDeactivate();
  // The plan as the phone has it before anything came. Writing it back later makes the phone bring
  // the same reminder once more.
  const std::string books = *system->data.read("notifications.json");
  // One hour short of the 120 at which it's due, so there is no present yet. The 121 hours below
  // are one past it.
  closeFor(119 * HOUR);
  EXPECT_TRUE(user->getMessages().empty());
  reminders->onAppDeactivate();
  closeFor(121 * HOUR);
  ASSERT_EQ(user->getMessages().size(), 1U);
  const UserMessageVO message = user->getMessages().begin()->second;
  EXPECT_EQ(message.giftType, "coins");
  EXPECT_EQ(message.data["amount"].integer(), 25);
  EXPECT_EQ(message.type, "notification");
  EXPECT_EQ(reminders->source(), "come_back_rewards");
  // The phone had no time to note that we have it.
  for (const bool opensGame : {false, true}) {
    // The files may be changed only between stop() and start(), when no run holds them or writes
    // them anew.
    end();
    stop();
    system->data.write("notifications.json", books);
    start();
    begin(opensGame);
    EXPECT_EQ(user->getMessages().size(), 1U) << "the disk had it";
  }
  user->removeMessage(message.id);
  // Once the player has taken the message away, coming back to the game must not bring it again.
  reminders->onAppActivate();
  EXPECT_TRUE(user->getMessages().empty());

  const Value coins = Value::object({{"amount", 5}});
  reminders->sendRewardToUserMessages("coins", coins);
  // Messages are kept by id. Equal contents at an equal time still need two ids, or the second
  // present would replace the first.
  reminders->sendRewardToUserMessages("coins", coins);
  EXPECT_EQ(user->getMessages().size(), 2U) << "two at the same moment";
  // The payload is JSON inside a string. Type 99 at the top adds a message, type 1 further inside
  // adds none, so 2 + 1 = 3.
  for (const char* sent :
       {R"({"data": "{\"type\": 99}"})", R"({"aps": {"alert": {"data": "{\"type\": 1}"}}})"})
    Service::current->callGame("onNotification",
                               {NotificationEvent::REMOTE_NOTIFICATION, rt::parseJson(sent)});
  EXPECT_EQ(user->getMessages().size(), 3U) << "the first of these is a present of the server";
}

// By no date: a clock may be wrong, and some phones tell twice and without one.
TEST_F(Reminders, KnowWhichPresentIsWhich) {
  keepOnly({"come_back_rewards"});
  constexpr double YEAR = 365 * 24 * HOUR;
  // The clock of the phone is wrong by a year, first ahead and then behind, and each absence of
  // 121 hours still brings one present.
  for (const double wrong : {YEAR, -YEAR}) {
    clock.shiftDeviceTime(wrong);
    reminders->onAppDeactivate();
    closeFor(121 * HOUR);
  }
  EXPECT_EQ(user->getMessages().size(), 2U);
  reminders->onAppDeactivate();
  end();
  stop();
  Value books = system->data.readJson("notifications.json");
  // Shares its content with books, so the changes made through it are in what is written below.
  Value planned = books["planned"];
  ASSERT_EQ(planned.size(), 1U);
  // Without its date and listed twice, this is still one reminder: 2 presents from before and 1
  // from here make 3.
  Value(planned[0]).remove("fireDate");
  planned.push(planned[0].clone());
  system->data.write("notifications.json", rt::writeJson(books));
  start();
  begin();
  EXPECT_EQ(user->getMessages().size(), 3U);
}

TEST_F(Reminders, AreOffForChildrenAndForWhoWantsNone) {
  // The toggle answers with the new state, so true means that reminders are now off.
  EXPECT_TRUE(reminders->disabledToggle());
  reminders->onAppDeactivate();
  EXPECT_EQ(planned(), "");
  closeFor(1);
  user->setUserAge(30);
  EXPECT_TRUE(reminders->disabled()) << "the choice is kept";
  EXPECT_FALSE(reminders->disabledToggle());
  // Age switches them off without touching the choice: at 30 again they are planned with no
  // further toggle.
  user->setUserAge(12);
  EXPECT_TRUE(reminders->disabled());
  user->setUserAge(30);
  reminders->onAppDeactivate();
  EXPECT_NE(planned(), "");

  OrvoMobile::registerForNotifications();
  EXPECT_EQ(OrvoMobile::notificationsPermissionStatus(), NotificationsPermissionStatus::ALLOWED);
  // Either call clears the plan at once. After true, leaving the game plans nothing more; false
  // comes second to show that it lifts this again.
  for (const bool isLeaving : {true, false}) {
    questions.forgetReminders(isLeaving);
    EXPECT_EQ(planned(), "");
    reminders->onAppActivate();
    reminders->onAppDeactivate();
    EXPECT_EQ(planned().empty(), isLeaving) << "the account goes, or stays after all";
  }
}

}  // namespace
}  // namespace match
