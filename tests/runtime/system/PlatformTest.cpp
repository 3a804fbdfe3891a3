/*
 * Checks which addresses may be opened, how a second start passes its arguments on, and how calls
 * travel between a game and its native modules. Launch and NativeModules hold back what they have
 * to tell until update() is called. So the tests look at a text that listeners have written to,
 * once before the updates and once after.
 */
#include <gtest/gtest.h>

#include <memory>

#include "runtime/system/Launch.h"
#include "runtime/system/Links.h"
#include "runtime/system/NativeModules.h"
#include "support/TestFolder.h"

using namespace rt;

namespace {

TEST(Links, OpensOnlyWebAddressesAndNamedSchemes) {
  Links links;
  std::string opened;
  links.setOpener([&](const std::string& address) {
    opened = address;
    return true;
  });
  struct Case {
    std::string address;
    bool opens;
  };
  for (const Case& test : std::vector<Case>{
           {"https://example.org/a?b=1;reboot", true},
           {"HTTP://example.org", true},
           {"ourapp://level/3", true},
           {"otherapp://level/3", false},
           {"file:///etc/passwd", false},
           {"javascript:alert(1)", false},
           {"--help", false},
           {"https", false},
           {"https://example.org/ --new", false},
           {"https://example.org/\n", false},
           {"", false},
       }) {
    // Emptied for each case, so that a refused address shows that the opener wasn't even called.
    opened.clear();
    EXPECT_EQ(links.open(test.address, {"ourapp", ""}), test.opens) << test.address;
    EXPECT_EQ(opened, test.opens ? test.address : "");
  }
}

TEST(Launch, ASecondStartHandsItsArgumentsToTheFirst) {
  TestFolder place;
  // Two objects for one path, as two processes would have them.
  AppFolder folder(place / "data"), sameFolder(place / "data");
  Launch first(folder);
  std::string heard;
  Object listener;
  first.on(Launch::INVOKED, listener, [&](Event& event) {
    for (const Value& argument : event.data().items()) heard += argument.text() + ' ';
    heard += "| ";
  });
  ASSERT_TRUE(first.begin({"--level", "3"}));
  EXPECT_EQ(heard, "");
  first.update();
  EXPECT_FALSE(Launch(sameFolder).begin({"ourapp://gift"}));
  // The handover may take some frames to be noticed. The wanted text also proves that it is told
  // once, however many updates follow.
  for (int frame = 0; frame < 60; ++frame) first.update();
  EXPECT_EQ(heard, "--level 3 | ourapp://gift | ");
}

TEST(NativeModules, CallBackLaterAndOnceAndAnswerNeutrallyWhenMissing) {
  struct Sharing : NativeModule {
    Value call(std::string_view function, const Value::List& arguments) override {
      if (function == "ask") return callGame("answer", arguments);
      // Both calls return at once; of the two, "second" is never heard.
      arguments[0].call({"first"});
      arguments[0].call({"second"});
      sendStatus("DONE", "7");
      return 5;
    }
  };
  NativeModules modules;
  modules.add("our.sharing", "Share", [] { return std::make_unique<Sharing>(); });
  Ref<NativeContext> sharing = modules.create("our.sharing", "Share");
  Ref<NativeContext> missing = modules.create("our.sharing", "Other");
  std::string heard;
  Object listener;
  sharing->on(NativeContext::STATUS, listener, [&](Event& event) {
    heard += event.data()["level"].text() + event.data()["code"].text() + ' ';
  });
  sharing->setReceiver([](std::string_view method, const Value::List& arguments) {
    return Value(std::string(method) + arguments[0].text());
  });
  Value callback = Value::Function([&](const Value::List& arguments) {
    heard += arguments[0].text() + ' ';
    return Value();
  });
  EXPECT_EQ(sharing->call("share", {callback}), 5);
  EXPECT_EQ(sharing->call("ask", {"!"}), "answer!");
  EXPECT_FALSE(missing->isAvailable());
  // A module nobody has added still gets a context, whose call answers with an absent value and
  // leaves the callback alone.
  EXPECT_TRUE(missing->call("share", {callback}).isAbsent());
  EXPECT_EQ(heard, "");
  modules.update();
  modules.update();
  // The status comes ahead of the callback's answer, although it was sent after it.
  EXPECT_EQ(heard, "DONE7 first ");

  // A listener that fails doesn't take the answers of the others with it.
  heard.clear();
  const Value failing = Value::Function([](const Value::List&) -> Value { throw std::runtime_error("oh"); });
  sharing->call("share", {failing});
  sharing->call("share", {callback});
  // The exception reaches whoever calls update(). After one more update both statuses and the
  // other callback's answer have been heard, each once.
  EXPECT_THROW(modules.update(), std::runtime_error);
  modules.update();
  EXPECT_EQ(heard, "DONE7 DONE7 first ");
}

}  // namespace
