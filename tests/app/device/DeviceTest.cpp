#include <gtest/gtest.h>

#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::Value;

// A phone that answers as the test says and notes what it is asked.
struct Phone : rt::NativeModule {
  static inline Phone* current = nullptr;
  static inline Value answers;
  static inline std::string asked;

  Phone() { current = this; }
  Value call(std::string_view function, const Value::List& arguments) override {
    if (function != "setAppObject") asked += std::string(function) + rt::writeJson(arguments) + " ";
    return answers[function];
  }
  using NativeModule::callGame;
  using NativeModule::sendStatus;
};

Value result(Value value) {
  return Value::object({{"status", 0}, {"result", std::move(value)}});
}

struct Device : testing::Test {
  Device() {
    clock.hold();
    NativePlatform::current = {&system, &timers};
    Phone::answers = Value::object();
    Phone::asked.clear();
  }
  ~Device() override {
    OrvoMobile::end();
    NativePlatform::current = {};
  }
  void plugIn() {
    system.modules.add("com.orvo.mobile", "com.orvo.mobile.OrvoMobile",
                       [] { return std::make_unique<Phone>(); });
    OrvoMobile::init();
  }
  void pass() {
    clock.advance(0.1);
    timers.update();
    system.update();
  }

  rt::TestFolder folder;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::System system{"test", {folder.path(), folder.path()}};
  rt::EventDispatcher owner;
};

TEST_F(Device, WithoutAPhoneEverythingHasANeutralAnswer) {
  EXPECT_EQ(rt::writeJson(OrvoMobile::deviceInfo()), "{}");
  EXPECT_FALSE(OrvoMobile::isTablet());
  EXPECT_FALSE(OrvoMobile::appInstalled("velloran"));
  EXPECT_FALSE(NotchUtil::isNotchedDevice());
  OrvoMobile::showNativePopup("", "", {"OK"});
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
  Phone::current->callGame("onCallbackReceived", {answer});
  EXPECT_EQ(pressed.integer(), 1);
  EXPECT_THROW(Phone::current->callGame("onCallbackReceived", {"no json"}), std::invalid_argument);
}

TEST_F(Device, ErrorsOfTheNativeSideSayWhatAndWhere) {
  plugIn();
  const Value error = rt::parseJson(R"({"message": "vibrate", "error": {"message": "no motor",
                                       "stacktrace": ["a", "b"], "cause": "battery"}})");
  Phone::answers.set("vibrate", Value::object({{"status", -1}, {"error", error}}));
  try {
    OrvoMobile::vibrate();
    ADD_FAILURE();
  } catch (const NativeError& raised) {
    EXPECT_STREQ(raised.what(), "vibrate - no motor - battery");
    EXPECT_EQ(raised.getStackTrace(), "a\nb\nbattery\n");
  }
  // Later, when the native side's own call has returned.
  std::string heard;
  NativeLibrary::all().on(ANEUncaughtErrorEvent::UNCAUGHT_ERROR, owner, [&](rt::Event& event) {
    heard = static_cast<ANEUncaughtErrorEvent&>(event).error.what();
  });
  Phone::current->callGame("reportUncaughtException", {Value::object({{"log", error}, {"source", "motor"}})});
  EXPECT_EQ(heard, "");
  pass();
  EXPECT_EQ(heard, "motor - vibrate - no motor - battery");
}

TEST_F(Device, ValuesAreKeptForTheNativeSideUntilItLetsGo) {
  plugIn();
  EXPECT_EQ(Phone::current->callGame("__retainObject", {"x"}).integer(), 1);
  EXPECT_EQ(Phone::current->callGame("appMethodHandler", {"__getObject", Value::list({1})}).text(), "x");
  Phone::current->sendStatus("RELEASE", "1");
  Phone::current->sendStatus("TICKET", "t7");
  pass();
  EXPECT_TRUE(Phone::current->callGame("__getObject", {1}).isAbsent());
  EXPECT_EQ(Phone::current->callGame("__retainObject", {"y"}).integer(), 2);
  EXPECT_EQ(Phone::asked, R"(claimTicket["t7"] )");
}

TEST_F(Device, PlatformsAndTheirNotches) {
  rt::Ref<rt::Stage> stage = rt::make<rt::Stage>(clock);
  stage->resize(640, 1000);
  plugIn();
  OrvoMobile::init(stage.get());
  ModelManager::instance()
      .getModel(ModelManager::NOTCH_CONFIG)
      ->setObjects(rt::parseJson(R"({"notchAdjustDevices": ["P1"], "generalNotch": 0.05})"));
  Phone::answers.set("getSafeAreaInset", result(Value::object({{"top", 30}})));
  struct Case {
    const char *maker, *vendor, *model, *platform;
    int top;
  };
  const std::string vendor = GameConfig::VENDOR;
  for (const Case& each :
       {Case{"Android Linux", "GOOGLE", "P1", "android", 30},
        Case{"Android Linux", "AMAZON", "P1", "amazon", 30}, Case{"Adobe iOS", "APPLE", "P1", "ios", 50},
        Case{"Adobe iOS", "APPLE", "P2", "ios", 30}, Case{"Linux", "", "P1", "", 30}}) {
    SCOPED_TRACE(each.maker);
    system.device.set("maker", each.maker);
    GameConfig::VENDOR = each.vendor;
    Phone::answers.set("getDeviceInfo",
                       result(Value::object({{"deviceModel", each.model}, {"osVersion", "android10.1"}})));
    PlatformUtil::updateAreaInsets();
    EXPECT_EQ(PlatformUtil::platform(), each.platform);
    EXPECT_EQ(PlatformUtil::safeAreaInset.top, each.top);
  }
  GameConfig::VENDOR = vendor;
  EXPECT_EQ(DeviceInfo::androidDominateVersion(), "10");
}

}  // namespace
}  // namespace match
