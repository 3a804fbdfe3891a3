/*
 * Runs the wrappers of the Android services first with no native module registered and then with a
 * recording one. The wrappers find their module through NativePlatform::current and the system's
 * module list, so those are set before the calls and each wrapper is ended before they are
 * cleared.
 */
#include "app/device/GoogleServices.h"

#include <memory>

#include <gtest/gtest.h>

#include "app/device/ExtensionShell.h"
#include "runtime/core/Json.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::Value;

// The system makes the module through a factory, so the test reaches it by statics: current is the
// last one made, made counts them, and asked gathers their calls.
struct Module : rt::NativeModule {
  static inline Module* current = nullptr;
  static inline std::string asked;
  static inline int made = 0;

  Module() { current = this, ++made; }
  Value call(std::string_view function, const Value::List& arguments) override {
    // Answers inside the call, through the callback that comes as the second argument.
    if (function == "signIn") arguments.at(1).call({Value(GoogleServices::ERROR_CANCELLED)});
    if (function != "setAppObject" && function != "signIn")
      asked += std::string(function) + rt::writeJson(arguments);
    return function == "isSignedIn" ? Value(true) : Value();
  }
  using NativeModule::callGame;
};

TEST(GoogleServices, DoNothingWithoutAPhoneAndAllThatTheyAreToldWithOne) {
  const rt::TestFolder folder;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::System system{"test", {folder.path(), folder.path()}};
  int failures = 0;
  const auto play = [&] {
    // Adds the codes up, so a second answer to the same sign-in would show as a wrong sum.
    GoogleServices::signIn({}, [&](const Value& error) { failures += error.integer(); });
    GoogleServices::incrementAchievement("wins", 3);
    return GoogleServices::isSignedIn();
  };
  NativePlatform::current = {&system, &timers};
  EXPECT_FALSE(play());
  // Ends the services that began without a module, so the next play() can find the one registered
  // below.
  GoogleServices::end();
  const auto make = [] { return std::make_unique<Module>(); };
  system.modules.add("com.orvo.googleservices", "com.orvo.googleservices.GoogleServices", make);
  EXPECT_TRUE(play());
  timers.update();
  system.update();
  EXPECT_EQ(failures, GoogleServices::ERROR_CANCELLED);
  EXPECT_EQ(Module::asked, R"(incrementAchievement["wins",3]isSignedIn[])");
  struct Listener : rt::Object {
    void onClosed() { ++count; }
    int count = 0;
  };
  const auto listener = rt::make<Listener>();
  GoogleServices::addEventListener<&Listener::onClosed>(GoogleServices::EVENT_POPUP_CLOSED, *listener);
  Module::current->callGame("onGoogleActivityFinished", {GoogleServices::EVENT_POPUP_CLOSED});
  EXPECT_EQ(listener->count, 1);

  Module::made = 0;
  system.modules.add("com.quintara.qnfirebase", "com.quintara.qnfirebase.QNFirebase", make);
  // These wrappers share one module, so three calls from two classes must make it just once.
  QNFirebase::init();
  QNFirebase::getANEInfo();
  AndroidSupport::init();
  EXPECT_EQ(Module::made, 1);
  QNFirebase::end();
  AndroidSupport::end();
  GoogleServices::end();
  // It points at the local system and timers, which are about to go.
  NativePlatform::current = {};
}

}  // namespace
}  // namespace match
