// The parts of the debug console, each by itself.

#include <gtest/gtest.h>

#include <cmath>

#include "dev/kvo/DisplayListUtils.h"
#include "dev/kvo/EasterEggTrigger.h"
#include "dev/kvo/Format.h"
#include "dev/kvo/Shortcuts.h"
#include "dev/kvo/Transform.h"
#include "runtime/controls/Scene.h"

namespace match::kvo {
namespace {

// Each row of cases holds a format, its values and the expected text. For %d a fraction is dropped
// ("12.9" gives 12) and large numbers wrap at 32 bits: 4294967301 is 2^32 + 5 and gives 5. Padding
// zeros go before a minus sign (00-42) but after 0x (0x00ff). Missing values count as empty or
// zero. Forms such as %-5s and %.f stay in the text as they are, and a doubled percent sign is no
// escape: in %%s the first sign stays and %s takes its value.
TEST(DebugFormat, WritesAsInC) {
  const rt::Value count = rt::Value::object({{"count", 7}, {"a", 1}});
  const struct {
    const char* format;
    rt::Value::List values;
    const char* text;
  } cases[] = {
      {"%s-%s", {"a", "b"}, "a-b"},
      {"%5s|%12s|%3s", {"ab", "ab", ""}, "   ab|          ab|   "},
      {"%05d %05d %d %d", {42, -42, "12.9", 4294967301.0}, "00042 00-42 12 5"},
      {"%.2f %8.3f %05.1f %f", {3.14159, 2.5, 3.14159, 1.5}, "3.14    2.500 003.1 1.5"},
      {"%x %X %04x %x %o %5o", {255, 255, 255, -1, 8, 8}, "0xff 0xFF 0x00ff 0x-1 010 010"},
      {"%s|%d|%f|%.2f|%x|%o", {}, "|0||0.00|0x0|00"},
      {"%F %i %u%a", {1, 2, 3}, "F i u"},
      {"%%s %-5s %.f %123d %", {"x"}, "%x %-5s %.f %123d %"},
      {"%(count)03d left, %(count)s and %s", {count}, "007 left, 7 and "},
      {"%(a)s %s", {count}, "%(a)s "},
      {"%s %s %s", {true, rt::Value::list({1, 2}), nullptr}, "true 1,2 "},
  };
  for (const auto& each : cases) EXPECT_EQ(vsprintf(each.format, each.values), each.text) << each.format;
}

TEST(DebugDisplayList, DescribesWhatLiesOnTheStage) {
  Scene scene;
  const auto hero = rt::make<rt::Quad>(100.7, 50.2);
  hero->setName("hero");
  hero->setPosition(10.456, 20);
  scene.stage->addChild(hero);
  // Positions keep two decimals (10.456 gives 10.46) while sizes lose their fraction (100.7 gives
  // 100); a scale of 1 and a rotation of 0 are left out.
  EXPECT_EQ(DisplayListUtils::describe(*hero), "(10.46  20) (10.46  20) 100x 50 Quad (hero)");
  hero->setScale(2);
  EXPECT_NE(DisplayListUtils::describe(*hero).find(" scale(2.00, 2.00) Quad"), std::string::npos);
  hero->setScale(1);
  hero->setRotation(M_PI / 2);
  // A quarter turn swaps the sides of the box, so the height is now the old width of 100.
  EXPECT_NE(DisplayListUtils::describe(*hero).find("x100 rot(90) Quad"), std::string::npos);
  std::string seen;
  DisplayListUtils::visit(*scene.stage, [&](rt::DisplayObject& object, int index, int depth) {
    seen += object.name() + std::to_string(index) + std::to_string(depth) + " ";
  });
  // The stage comes first, nameless, at index 0 and depth 0; its child hero follows at index 0 and
  // depth 1.
  EXPECT_EQ(seen, "00 hero01 ");
}

TEST(DebugShortcuts, RunByTheirKeys) {
  Scene scene;
  const auto registry = rt::make<Shortcuts>(*scene.stage);
  std::string heard;
  const auto say = [&](const char* word) {
    return rt::Value(rt::Value::Function([&heard, word](const rt::Value::List&) {
      heard += word;
      return rt::Value(word);
    }));
  };
  const auto press = [&](const char* key, bool ctrl) {
    rt::KeyEvent event(key, ctrl);
    scene.stage->key(event);
  };
  Shortcuts::add({"Debug draw", "^g"});
  Shortcuts::add({"^d", say("old ")});
  Shortcuts::add({"^d", say("dump ")});
  Shortcuts::add({"X", say("nothing ")});
  Shortcuts::add({rt::Value::object({{"hotKey", "q"}, {"callback", say("quit ")}})});
  Shortcuts::add({"Speed", "SPEED", rt::Value::list({1, 2, 4}), rt::Value::list({"slow", "fast", "wild"})});
  // Six were added and four remain: the second ^d took the place of the first, and the one with
  // the key X wasn't kept.
  ASSERT_EQ(registry->shortcuts().size(), 4u);
  press("G", false);
  EXPECT_EQ(registry->getShortcut("Debug draw")->optionLabel(), "Off");
  press("G", true);
  EXPECT_EQ(registry->getShortcut("^g")->optionLabel(), "On");
  press("D", true), press("Q", true), press("Q", false);
  EXPECT_EQ(heard, "dump quit quit ");
  // Four steps from 1 go 2, 4, 1, 2: after the last value it begins again with the first.
  for (int i = 0; i < 4; ++i) registry->getShortcut("SPEED")->execute();
  EXPECT_EQ(Shortcuts::getValue("Speed"), rt::Value(2));
  EXPECT_THROW(rt::make<Shortcuts>(*scene.stage), std::logic_error);
}

TEST(DebugTrigger, WantsAFingerThatRests) {
  Scene scene;
  rt::Timers timers(scene.clock);
  const auto trigger = rt::make<EasterEggTrigger>(*scene.stage, timers);
  trigger->delay = 1;
  int count = 0;
  trigger->on("triggered", *trigger, [&](rt::Event&) { ++count; });
  // The update has to come before the finger is lifted, so that the timer sees the advanced clock
  // while the touch lasts. The count is set back on the way out, so every call reports its own
  // triggers.
  const auto hold = [&](rt::Point at, double seconds, bool moves) {
    scene.stage->touch(rt::TouchPhase::began, at);
    if (moves) scene.stage->touch(rt::TouchPhase::moved, at + rt::Point{1, 1});
    scene.clock.advance(seconds);
    timers.update();
    scene.stage->touch(rt::TouchPhase::ended, at);
    return std::exchange(count, 0);
  };
  EXPECT_EQ(hold({50, 500}, 0.99, false), 0);
  EXPECT_EQ(hold({50, 500}, 1.01, true), 0);
  EXPECT_EQ(hold({100, 500}, 1.01, false), 0) << "too far from the edge";
  EXPECT_EQ(hold({50, 500}, 5, false), 1);
}

}  // namespace
}  // namespace match::kvo
