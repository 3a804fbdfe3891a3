/*
 * Reads a particle config from XML and checks how many particles fly, where, and in what colour. A
 * start opens a source for some seconds at a point, and advance sends out, moves and ends the
 * particles. Places are checked by drawing into a Painter and counting the recorded sheets around
 * a point, so the tests see what would reach the screen.
 */
#include "runtime/effects/ParticleSystem.h"

#include <gtest/gtest.h>

#include <cmath>

#include "runtime/system/window/Window.h"

using namespace rt;

namespace {

// Four particles a burst of 0.04 s, each standing still for half a second.
const char* dust = R"(<dust>
  <emitterType value="0"/><maxParticles value="50"/><particleLifespan value="0.5"/>
  <startParticleSize value="10"/><finishParticleSize value="10"/>
  <startColor red="2" green="0.5" blue="-1" alpha="1"/><finishColor red="2" green="0.5" blue="-1" alpha="1"/>
  <blendFuncSource value="770"/><blendFuncDestination value="1"/>
</dust>)";

struct ParticlesTest : testing::Test {
  // Members are built from top to bottom: the stage needs the clock, the window the stage, and the
  // system the config and the texture.
  Clock clock;
  Ref<Stage> stage = make<Stage>(clock);
  Window window{*stage, {}};
  XmlElement config = *parseXml(dust);
  Ref<Texture> texture = Texture::fromColor(4, 4, 0xFFFFFF);
  Ref<ParticleSystem> system = make<ParticleSystem>(&config, texture);
  int completions = 0;

  ParticlesTest() {
    system->on("complete", *system, [this](Event&) { ++completions; });
  }
  // How many particles are drawn around a point.
  int drawnAt(double x, double y) {
    Painter painter;
    painter.begin(1000, 1000);
    system->drawInto(painter);
    painter.end();
    int count = 0;
    for (int i = 0; i < painter.recording().sheetCount; ++i) {
      const auto& corners = painter.recording().sheets[static_cast<size_t>(i)].corners;
      // Corners 0 and 3 lie opposite each other, so their mean is the centre. The comparison adds
      // 1 or 0.
      count += std::abs((corners[0].x + corners[3].x) / 2 - x) < 1 &&
               std::abs((corners[0].y + corners[3].y) / 2 - y) < 1;
    }
    return count;
  }
};

TEST_F(ParticlesTest, AFileWithoutALimitStillEnds) {
  system->settings().maxParticles = 2147483647;
  for (const double rate : {0.0, 1e300}) {
    // At 1e300 a second, even 0.1 s asks for more particles than an int can count.
    system->settings().emissionRate = rate;
    system->start(1);
    system->advance(0.1);
    EXPECT_LE(system->particleCount(), 10000) << rate;
  }
}

TEST_F(ParticlesTest, EveryStartSendsFromItsOwnPoint) {
  // This position must not be added to the points given to start.
  system->setPosition(20, 0);
  system->start(0.04, {100, 100});
  system->start(0.04, {300, 50});
  system->advance(0.1);
  EXPECT_EQ(drawnAt(100, 100), 4);
  EXPECT_EQ(drawnAt(300, 50), 4);
  // At 100 particles a second, 0.01 s gives a single one. The earlier eight, about 0.4 s old after
  // the loop, still fly, so nothing is complete yet.
  system->start(0.01, {500, 500});
  for (int i = 0; i < 3; ++i) system->advance(0.1);
  EXPECT_EQ(drawnAt(100, 100), 4);
  EXPECT_EQ(drawnAt(500, 500), 1);
  EXPECT_EQ(completions, 0);
  for (int i = 0; i < 5; ++i) system->advance(0.1);
  EXPECT_EQ(system->particleCount(), 0);
  // Three starts overlapped, and together they complete once.
  EXPECT_EQ(completions, 1);

  // More pieces break at once than the maximum has particles for: none stays without any.
  system->settings().maxParticles = 6;
  // Each burst now asks for 10 particles, 30 in all, but 6 are allowed, which leaves 2 for each
  // point.
  system->settings().emissionRate = 1000;
  for (double x : {100, 200, 300}) system->start(0.01, {x, 100});
  system->advance(0.1);
  for (double x : {100, 200, 300}) EXPECT_EQ(drawnAt(x, 100), 2) << x;
}

TEST_F(ParticlesTest, SettingsCountAtOnceAndStayWithinReason) {
  EXPECT_EQ(system->blendMode(), BlendMode::add);
  // A limit below one counts as one.
  system->settings().maxParticles = -3;
  system->settings().emissionRate = 10000;
  system->start();
  system->advance(0.1);
  EXPECT_EQ(system->particleCount(), 1);
  system->settings().maxParticles = 20;
  system->advance(0.1);
  EXPECT_EQ(system->particleCount(), 20);
  Painter painter;
  painter.begin(100, 100);
  system->setBlendMode(BlendMode::normal);
  system->drawInto(painter);
  painter.end();
  // Colours are held within 0 and 1: red 2 becomes FF, green 0.5 becomes 80 and blue -1 becomes
  // 00.
  uint32_t ink = painter.recording().sheets[0].corners[0].ink;
  EXPECT_EQ(ink & 0xFFFFFF, 0x0080FFu) << std::hex << ink;  // red lowest
  // The particles haven't lived out their time, but this stop drops them and tells no completion.
  system->stop(true);
  system->advance(0.1);
  EXPECT_EQ(system->particleCount(), 0);
  EXPECT_EQ(completions, 0);
}

TEST_F(ParticlesTest, FliesUnderGravityAndCircles) {
  ParticleSettings& settings = system->settings();
  settings.lifespan.value = 10;
  settings.maxParticles = 1;
  settings.speed.value = 100;
  settings.gravity = {0, 100};
  // So short a start earns less than one whole particle, and still one must fly.
  system->start(0.001);
  for (int i = 0; i < 100; ++i) system->advance(0.01);
  // Adding gravity to the speed before each of the 100 moves gives 50.5 down; the exact curve
  // gives 50.
  EXPECT_EQ(drawnAt(100, 50.5), 1);

  system->stop(true);
  settings.orbits = true;
  settings.startRadius.value = settings.endRadius.value = 50;
  settings.turn.value = -M_PI / 2;
  system->setPosition(100, 100);
  system->start(0.001);
  system->advance(1);
  // A quarter turn backwards at radius 50 ends at 100 - 50 * sin(-pi / 2) = 150.
  EXPECT_EQ(drawnAt(100, 150), 1);
}

}  // namespace
