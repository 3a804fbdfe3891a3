#include "app/device/Helpshift.h"

#include <memory>

#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "runtime/system/Device.h"
#include "support/Device.h"

namespace match {
namespace {

// There is no plugIn() here, so every call has to manage without a native side.
TEST_F(Device, WithoutAPhoneEverythingHasANeutralAnswer) {
  EXPECT_EQ(rt::writeJson(OrvoMobile::deviceInfo()), "{}");
  EXPECT_FALSE(OrvoMobile::isTablet());
  EXPECT_FALSE(OrvoMobile::appInstalled("velloran"));
  EXPECT_FALSE(NotchUtil::isNotchedDevice());
  OrvoMobile::showNativePopup("", "", {"OK"});
  // Without a phone the bytes are still written, and a folder that doesn't exist is told by an
  // exception.
  OrvoMobile::writeBytes("saved", folder / "file");
  EXPECT_EQ(system.data.read("file"), "saved");
  EXPECT_THROW(OrvoMobile::writeBytes("", folder / "none/file"), std::runtime_error);
  EXPECT_THROW(DisplayCutoutMode(3), std::invalid_argument);
}

TEST_F(Device, LinksReachLateListenersToo) {
  plugIn();
  std::string heard;
  Phone::current->callGame("onOpenURL", {"a"});
  Phone::current->callGame("onOpenURL", {"b"});
  OrvoMobile::addEventListener(OrvoMobile::EVENT_OPEN_URL, owner,
                               [&](rt::Event& event) { heard += event.data().text(); });
  // Both links came before anybody listened. They are kept and handed to the first listener in the
  // order they came; later ones go straight through.
  EXPECT_EQ(heard, "ab");
  Phone::current->callGame("onOpenURL", {"c"});
  EXPECT_EQ(heard, "abc");
}

TEST_F(Device, DialogsAnswerByTheirButton) {
  plugIn();
  Value pressed;
  // Nobody has asked: told in the log, no more.
  const Value answer = R"({"CallbackId": 59, "Data": "{\"response\": 1}"})";
  Phone::current->callGame("onCallbackReceived", {answer});
  Phone::asked.clear();
  OrvoMobile::showNativePopup("Full", "Make room?", {"No", "Yes"},
                              [&](const Value& button) { pressed = button; });
  EXPECT_EQ(Phone::asked, R"(showNativePopup["Full","Make room?","No","Yes",null] )");
  // The same answer again, but now a callback waits for it and gets the number in "response".
  Phone::current->callGame("onCallbackReceived", {answer});
  EXPECT_EQ(pressed.integer(), 1);
  // An answer that can't be read is thrown back at the native caller.
  EXPECT_THROW(Phone::current->callGame("onCallbackReceived", {"no json"}), std::invalid_argument);
}

TEST_F(Device, ErrorsOfTheNativeSideSayWhatAndWhere) {
  plugIn();
  const Value error = rt::parseJson(R"({"message": "vibrate", "error": {"message": "no motor",
                                       "stacktrace": ["a", "b"], "cause": "battery"}})");
  // A status of -1 together with an error makes the next call of that name throw.
  Phone::answers.set("vibrate", Value::object({{"status", -1}, {"error", error}}));
  try {
    OrvoMobile::vibrate();
    ADD_FAILURE();
  } catch (const NativeError& raised) {
    // Built from the outer message, the inner message and the cause. The stack trace below lists
    // the inner frames and then the cause, each on its own line.
    EXPECT_STREQ(raised.what(), "vibrate - no motor - battery");
    EXPECT_EQ(raised.getStackTrace(), "a\nb\nbattery\n");
  }
  // Later, when the native side's own call has returned.
  std::string heard;
  NativeLibrary::all().on(ANEUncaughtErrorEvent::UNCAUGHT_ERROR, owner, [&](rt::Event& event) {
    heard = static_cast<ANEUncaughtErrorEvent&>(event).error.what();
  });
  Phone::current->callGame("reportUncaughtException", {Value::object({{"log", error}, {"source", "motor"}})});
  // Nothing is heard until pass() has run, so a listener can't throw into the native call that
  // reported the error.
  EXPECT_EQ(heard, "");
  pass();
  EXPECT_EQ(heard, "motor - vibrate - no motor - battery");
}

TEST_F(Device, ValuesAreKeptForTheNativeSideUntilItLetsGo) {
  plugIn();
  EXPECT_EQ(Phone::current->callGame("__retainObject", {"x"}).integer(), 1);
  // The same lookup can also be reached by name through appMethodHandler, which gets the arguments
  // as a list.
  EXPECT_EQ(Phone::current->callGame("appMethodHandler", {"__getObject", Value::list({1})}).text(), "x");
  // Status messages only take effect in pass(): RELEASE lets go of value 1, and TICKET makes the
  // game claim t7 from the phone.
  Phone::current->sendStatus("RELEASE", "1");
  Phone::current->sendStatus("TICKET", "t7");
  pass();
  EXPECT_TRUE(Phone::current->callGame("__getObject", {1}).isAbsent());
  // Numbers aren't used again, so a late question for 1 can't get somebody else's value.
  EXPECT_EQ(Phone::current->callGame("__retainObject", {"y"}).integer(), 2);
  EXPECT_EQ(Phone::asked, R"(claimTicket["t7"] )");
}

TEST_F(Device, PlatformsAndTheirNotches) {
  rt::Ref<rt::Stage> stage = rt::make<rt::Stage>(clock);
  // The height matters: a general notch of 0.05 makes 1000 * 0.05 = 50, against the 30 the phone
  // reports.
  stage->resize(640, 1000);
  plugIn();
  OrvoMobile::init(stage.get());
  ModelManager::instance()
      .getModel(ModelManager::NOTCH_CONFIG)
      ->setObjects(rt::parseJson(R"({"notchAdjustDevices": ["P1"], "generalNotch": 0.05})"));
  Phone::answers.set("getSafeAreaInset", result(Value::object({{"top", 30}})));
  struct Case {
    const char *maker, *vendor, *model, *platform;
    // Only an iOS device named in the config gets 50. P1 on Android and P2 on iOS keep the phone's
    // own 30.
    int top;
  };
  // The vendor is static, so it is kept here and put back after the loop.
  const std::string vendor = GameConfig::VENDOR;
  for (const Case& each :
       {Case{"Android Linux", "GOOGLE", "P1", "android", 30},
        Case{"Android Linux", "AMAZON", "P1", "amazon", 30}, Case{"Adobe iOS", "APPLE", "P1", "ios", 50},
        Case{"Adobe iOS", "APPLE", "P2", "ios", 30}, Case{"Linux", "", "P1", "", 30}}) {
    SCOPED_TRACE(each.maker);
    system.device.set("maker", each.maker);
    GameConfig::VENDOR = each.vendor;
    // Asked again in each row, so the platform and the model must not be remembered from the row
    // before.
    Phone::answers.set("getDeviceInfo",
                       result(Value::object({{"deviceModel", each.model}, {"osVersion", "android10.1"}})));
    PlatformUtil::updateAreaInsets();
    EXPECT_EQ(PlatformUtil::platform(), each.platform);
    EXPECT_EQ(PlatformUtil::safeAreaInset.top, each.top);
  }
  GameConfig::VENDOR = vendor;
  EXPECT_EQ(DeviceInfo::androidDominateVersion(), "10");
}

// What the phone says of its question is one thing, what the player has chosen since another.
TEST_F(Device, NotificationsAreAllowedOnceAndForAll) {
  plugIn();
  constexpr std::string_view FILE = "com.orvo.orvomobile.notif.perm";
  using Status = NotificationsPermissionStatus;
  // One row is one question to the player: what the file held before, what the phone says then,
  // which event the game sends, what is written, and the status afterwards. A first refusal writes
  // "0" and leaves the matter open; after "0" it becomes "1", denied; after "1", when the phone
  // may not ask again, it becomes "3", blocked. The last row was allowed, but notifications have
  // since been switched off, so the status is denied although "2" is kept.
  const struct {
    const char* kept;
    int told;
    bool mayAskAgain, isAllowed;
    const char *event, *after;
    int now;
  } cases[] = {
      {"", Status::DENIED, false, false, "ON_DENIED", "0", Status::NOT_DETERMINED},
      {"0", Status::DENIED, true, false, "ON_DENIED", "1", Status::DENIED},
      {"1", Status::DENIED, false, false, "ON_DENIED", "3", Status::BLOCKED_FOR_APP},
      {"no number", Status::ALLOWED, false, true, "ON_SUCCESS", "2", Status::ALLOWED},
      {"2", Status::ALLOWED, true, false, "ON_SUCCESS", "2", Status::DENIED},
  };
  std::string heard;
  for (const auto event : {RegisterNotificationsEvent::ON_SUCCESS, RegisterNotificationsEvent::ON_DENIED})
    OrvoMobile::addEventListener(event, owner, [&](rt::Event& sent) { heard = sent.type(); });
  // The phone writes the file by itself, and the fixture's doesn't.
  const auto answer = [&](const auto& each) {
    Phone::answers.set("shouldShowRequestPermissionRationale", result(each.mayAskAgain));
    Phone::answers.set("notificationsAllowed", result(each.isAllowed));
    const std::string data = rt::writeJson(Value::object({{"status", each.told}}));
    Phone::current->callGame(
        "onEventReceived",
        {rt::writeJson(Value::object({{"Event", "PERMISSION_REQ_FINALIZED"}, {"Data", data}}))});
  };
  for (const auto& each : cases) {
    // An empty entry stands for no file, which is not the same as an empty one.
    system.data.remove(FILE);
    if (*each.kept) system.data.write(FILE, each.kept);
    Phone::asked.clear();
    OrvoMobile::registerForNotifications();
    answer(each);
    EXPECT_EQ(heard, each.event) << each.kept;
    // The recorded arguments are JSON, so the text has to be looked for with its quotes.
    const std::string written = "\"" + std::string(each.after) + "\"";
    EXPECT_NE(Phone::asked.find("writeBytes[" + written), std::string::npos) << each.kept << Phone::asked;
    // Does the phone's part of the writing, so that the status below is read from the new value.
    system.data.write(FILE, each.after);
    EXPECT_EQ(OrvoMobile::notificationsPermissionStatus(), each.now) << each.kept;
  }
}

TEST_F(Device, ANotificationThatOpenedTheGameReachesLateListeners) {
  plugIn();
  Phone::current->callGame("onNotification",
                           {"LOCAL_NOTIFICATION", R"({"openApp": 1, "userInfo": {"id": "a"}})"});
  // No "openApp" here, so this one didn't open the game and isn't kept for later listeners.
  Phone::current->callGame("onNotification", {"LOCAL_NOTIFICATION", Value::object({{"userInfo", "missed"}})});
  Phone::current->callGame("onOpenURL", {"a link"});
  std::string heard;
  OrvoMobile::addEventListener(NotificationEvent::LOCAL_NOTIFICATION, owner,
                               [&](rt::Event& event) { heard += rt::writeJson(event.data()); });
  // The link isn't heard either, and the 1 of "openApp" arrives as true.
  EXPECT_EQ(heard, R"({"openApp":true,"userInfo":{"id":"a"}})");
  EXPECT_EQ(OrvoMobile::openingNotifications().size(), 1U);
}

TEST_F(Device, NotificationsHaveChannelsAndALook) {
  plugIn();
  Phone::asked.clear();
  OrvoMobile::createNotificationChannel({"gifts", "Gifts"});
  // An empty id never reaches the phone, so only the creation is recorded.
  OrvoMobile::deleteNotificationChannel("");
  EXPECT_EQ(Phone::asked,
            R"(createNotificationChannel["{\"channelId\":\"gifts\",\"channelName\":\"Gifts\"}"] )");
  EXPECT_TRUE(OrvoMobile::getNotificationChannels().empty());
  Phone::answers.set("getNotificationChannels", result(R"([{"channelId": "a", "channelName": "A"}])"));
  EXPECT_EQ(OrvoMobile::getNotificationChannels().at(0).name, "A");
  // A channel without a name is refused as a whole, not skipped.
  Phone::answers.set("getNotificationChannels", result(R"([{"channelId": "a", "channelName": ""}])"));
  EXPECT_THROW(OrvoMobile::getNotificationChannels(), std::invalid_argument);

  CustomizationParams look;
  look.addCollapsedParam(CustomParamText("title", "Hello", "#ff0000"));
  look.setCollapsedLayout("small");
  // There is one layout for each form, so the second call replaces the first, and the JSON below
  // holds "large" alone.
  look.setCollapsedLayout("large");
  Value notification = Value::object();
  // The parameters are put into the notification as JSON text, not as an object.
  look.attachToNotification(notification);
  EXPECT_EQ(notification["customizationParams"].text(),
            R"({"collapsed":[{"type":2,"id":"title","value":"Hello","color":"#ff0000"},)"
            R"({"type":0,"id":"layout","value":"large"}],"expanded":[]})");
}

// Gives the message of a refused call, or "none" if it went through. Only runtime errors are
// caught; others still fail the test.
std::string refusalOf(const std::function<void()>& call) {
  try {
    call();
  } catch (const std::runtime_error& error) {
    return error.what();
  }
  return "none";
}

TEST_F(Device, SupportCanBeAskedOnceItsKitHasStarted) {
  const auto show = [] { Helpshift::show(support::ConversationWindow()); };
  EXPECT_EQ(refusalOf(show), "Helpshift is not initialized");
  EXPECT_EQ(refusalOf(&Helpshift::initSDK), "Helpshift is not available");
  // Ending what never started must do nothing.
  Helpshift::end();
  Phone::answers.set("isAvailable", result(true));
  system.modules.add(Helpshift::EXTENSION, "com.quintara.helpshift.HelpshiftLib",
                     [] { return std::make_unique<Phone>(); });
  EXPECT_TRUE(Helpshift::isAvailable());
  // Being available isn't enough: only initSDK() opens the way for show().
  EXPECT_EQ(refusalOf(show), "Helpshift is not initialized");
  Helpshift::initSDK();

  Phone::asked.clear();
  show();
  EXPECT_EQ(Phone::asked, R"(showConversation[{"allowContactUs":true,"customData":{"conversationWindow":)"
                          R"({"contactUsBehaviour":0,"tags":[],"metadata":{},"customIssueFields":{}}}}] )");
  // Without a conversation window the player can't make contact from here; adding one below turns
  // allowContactUs to true.
  support::FAQSectionWindow section(7);
  Phone::asked.clear();
  Helpshift::show(section);
  EXPECT_EQ(
      Phone::asked,
      R"(showFAQ["wfaqs",{"allowContactUs":false,"customData":{"faqSectionWindow":{"sectionId":7}}}] )");
  section.conversationWindow.emplace();
  section.conversationWindow->addTag("new");
  // A tag counts once, however often it is added.
  section.conversationWindow->addTag("new");
  section.conversationWindow->addCustomIssueField(support::NumberCustomIssueField("coins", 3));
  // Uses the key of the number above and takes its place. Its value is false unless given, and it
  // is sent as text.
  section.conversationWindow->addCustomIssueField(support::BooleanCustomIssueField("coins"));
  const Value config = section.getConfig();
  EXPECT_TRUE(config["allowContactUs"].boolean());
  const Value conversation = config["customData"]["conversationWindow"];
  EXPECT_EQ(conversation["tags"].size(), 1u);
  EXPECT_EQ(rt::writeJson(conversation["customIssueFields"]),
            R"({"coins":{"type":"b","key":"coins","value":"false"}})");

  std::string heard;
  struct Listener : rt::Object {
    explicit Listener(std::string& heard) : heard(heard) {}
    void onReply(rt::Event& event) {
      heard += static_cast<UserRepliedConversationWithMessageEvent&>(event).message;
    }
    std::string& heard;
  } listener(heard);
  // The method is a template argument and the listener serves as its owner.
  Helpshift::addEventListener<&Listener::onReply>(UserRepliedConversationWithMessageEvent::TYPE, listener);
  Phone::current->callGame(
      "onHelpshiftEventReceived",
      {Value::object({{"type", UserRepliedConversationWithMessageEvent::TYPE}, {"message", "Hi"}})});
  // An unknown type is passed over without an error.
  Phone::current->callGame("onHelpshiftEventReceived", {Value::object({{"type", "another"}})});
  EXPECT_EQ(heard, "Hi");
}

}  // namespace
}  // namespace match
