/*
 * Plays a small puppet and checks where it is drawn and what it tells. The library reads its data
 * and textures through two functions of the fixture, so no real files are needed. A test loads
 * skeleton and atlas, creates an armature and moves it on with advance; its events are gathered as
 * text in one string, which shows their order and number.
 */
#include <gtest/gtest.h>

#include "runtime/core/Json.h"
#include "runtime/effects/SkeletonLibrary.h"

using namespace rt;

namespace {

// The hand is listed before the arm it hangs on, and one bone hangs on nothing that exists, so
// loading may rely neither on the order nor on every parent being there.
const char* puppet = R"({"Puppet": {
  "bones": {"hand": {"on": "arm", "x": 100}, "arm": {"x": 10, "y": 20}, "lost": {"on": "nothing"}},
  "slots": [{"on": "hand", "picture": "open"}],
  "animations": {
    "wave": {"length": 1, "count": 2,
             "bones": {"arm": {"turn": [[0, 0], [1, 90]]}, "hand": {"scale": [[0, 1], [0.5, 2, "jump"]]}},
             "slots": {"open": {"picture": [[0.75, "shut"]]}},
             "cues": [[0, "start"], [0.5, "half"], [1, "end"]]}}}})";

struct ArmatureTest : testing::Test {
  Ref<Texture> sheet = Texture::fromColor(64, 64, 0xFFFFFF);
  // Loading twice must leave this at 2, one read for the skeleton and one for the atlas.
  int reads = 0;
  SkeletonLibrary library{[this](const std::string& name) {
                            ++reads;
                            if (name == "puppet_ske") return parseJson(puppet);
                            if (name == "puppet_tex")
                              return parseJson(R"({"open": [0, 0, 20, 10], "shut": [20, 0, 10, 10]})");
                            return Value();
                          },
                          [this](const std::string& name) { return name == "puppet_tex" ? sheet : nullptr; }};
  std::string told;

  Ref<Armature> create(const char* name) {
    Ref<Armature> armature = library.create(name);
    armature->on("soundEvent", *armature, [this](Event& event) { told += event.data().text() + " "; });
    armature->on("complete", *armature, [this](Event&) { told += "complete "; });
    return armature;
  }
};

TEST_F(ArmatureTest, PlaysAndTells) {
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(library.loadSkeleton("puppet"));
    EXPECT_TRUE(library.loadAtlas("puppet"));
  }
  EXPECT_EQ(reads, 2);
  Ref<Armature> armature = create("Puppet");
  // The arm's joint is at (10, 20) and the hand 100 further right, at (110, 20). The 20 by 10
  // picture is centred there, which puts its corner at (100, 15).
  EXPECT_EQ(armature->bounds(), (Rect{100, 15, 20, 10}));  // it rests, an arm's length from its joint
  armature->play("wave");
  struct {
    Rect bounds;
    // Empty bounds mean that the place isn't compared at that moment.
    const char* told;
  } moments[] = {{{0, 0, 0, 0}, "start "},
                 {{0, 0, 0, 0}, "start half "},
                 {{0, 110, 20, 20}, "start half "},
                 {{0, 0, 0, 0}, "start half end start "}};
  // The third step stops a hair before 1 s, as the next round would begin there. By then the arm
  // has turned 90 degrees, so the hand is at (10, 120), and the 10 by 10 picture is doubled to 20
  // by 20.
  double steps[] = {0.25, 0.25, 0.499999, 0.25};
  for (int i = 0; i < 4; ++i) {
    armature->advance(steps[i]);
    EXPECT_EQ(told, moments[i].told);
    if (moments[i].bounds.isEmpty()) continue;
    EXPECT_NEAR(armature->bounds().x, moments[i].bounds.x, 0.01);
    EXPECT_NEAR(armature->bounds().y, moments[i].bounds.y, 0.01);
    EXPECT_NEAR(armature->bounds().width, moments[i].bounds.width, 0.01);
  }
  // One long step still tells what is left of the second round, then completes; another adds
  // nothing.
  armature->advance(5);
  armature->advance(5);
  EXPECT_EQ(told, "start half end start half end complete ");
}

TEST_F(ArmatureTest, HoldsAPose) {
  library.loadSkeleton("puppet");
  library.loadAtlas("puppet");
  Ref<Armature> armature = create("Puppet");
  armature->play("wave", -1, 1, 0);
  armature->advance(1);
  // This is the pose at 1 s, with the arm fully turned, and no cue is told on the way to it.
  EXPECT_NEAR(armature->bounds().centre().x, 10, 1e-9);
  EXPECT_NEAR(armature->bounds().centre().y, 120, 1e-9);
  EXPECT_EQ(told, "");
}

// Gifts and moves hang on these events.
TEST_F(ArmatureTest, EndsOnTimeWithoutAnyData) {
  EXPECT_FALSE(library.loadSkeleton("ghost"));
  EXPECT_FALSE(library.loadAtlas("ghost"));
  Ref<Armature> armature = create("Ghost");
  // Without a skeleton, the length and the cues given here take the place of the data.
  armature->standIn("intro", 0.5, {{0.25, "giveBonus"}});
  armature->play("intro", 1);
  for (int i = 0; i < 3; ++i) armature->advance(0.1);
  EXPECT_EQ(told, "giveBonus ");
  for (int i = 0; i < 3; ++i) armature->advance(0.1);
  // Nothing describes this animation, yet it has to complete within the 1.1 s that follow.
  armature->play("unheard", 1);
  for (int i = 0; i < 11; ++i) armature->advance(0.1);
  EXPECT_EQ(told, "giveBonus complete complete ");
  // Lengths below zero or beyond reason must still let advance return.
  for (const double length : {-5.0, -1e300, 1e300}) {
    armature->standIn("broken", length);
    armature->play("broken", 0, length);
    armature->advance(0.1);
  }
  Painter painter;
  painter.begin(100, 100);
  armature->drawInto(painter);
  painter.end();
  EXPECT_EQ(painter.recording().sheetCount, 0);
}

}  // namespace
