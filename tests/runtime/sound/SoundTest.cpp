/*
 * Plays short generated sounds against a clock that is moved by hand, so that minutes pass at once
 * and every end falls on a known moment. The fixture's SoundSystem has no speaker and is asked
 * what it believes to be playing. Other tests hand a FakeSpeaker to a system of their own and
 * compare the voices it was given, with their places and volumes. Time counts only once the clock
 * has been advanced and the system updated, in that order. The last test reads real WAV and Vorbis
 * files through Decoder, without any clock.
 */
#include <gtest/gtest.h>
#include <sndfile.h>

#include <cmath>
#include <fstream>
#include <map>
#include <memory>

#include "runtime/core/Log.h"
#include "runtime/sound/Decoder.h"
#include "runtime/sound/SoundSystem.h"
#include "runtime/sound/Speaker.h"
#include "support/TestFolder.h"

using namespace rt;

namespace {

constexpr int rate = 44100;

// The pitch rises with i * i, so one place in the sound can be told from another and a wrong
// offset shows. There is one channel, so samples and frames are the same number: 0.5 seconds are
// 22050.
void writeTone(const std::string& path, double seconds, int format) {
  SF_INFO facts{};
  facts.samplerate = rate;
  facts.channels = 1;
  facts.format = format;
  std::vector<short> samples(static_cast<size_t>(seconds * rate));
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = static_cast<short>(8000 * std::sin(static_cast<double>(i * i) * 1e-5));
  SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &facts);
  sf_write_short(file, samples.data(), static_cast<sf_count_t>(samples.size()));
  sf_close(file);
}

// Tells what would be heard: "file@second volume", in the order of starting.
struct FakeSpeaker : Speaker {
  // The count belongs to the test, which can raise it after the system has taken over the speaker.
  explicit FakeSpeaker(int& restarts) : lost(restarts) {}
  void start(const Voice& voice) override { voices[voice.id] = voice; }
  // A volume for an id that isn't playing would create an empty voice, which heard() then shows.
  void setVolume(Id id, double volume) override { voices[id].volume = volume; }
  void stop(Id id) override { voices.erase(id); }
  int restarts() const override { return lost; }

  // Voices come in the order of their ids, so one that starts again under its old id returns to
  // its old place. Seconds are rounded to hundredths to hide the errors of summing up.
  std::string heard() const {
    std::string text;
    for (const auto& [id, voice] : voices) {
      text += join(voice.path.substr(voice.path.rfind('/') + 1), '@',
                   std::round(voice.fromSeconds * 100) / 100, ' ', voice.volume, "; ");
    }
    return text;
  }
  std::map<Id, Voice> voices;
  int& lost;
};

struct SoundTest : testing::Test {
  SoundTest() {
    // From here on time moves only through wait().
    clock.hold();
    writeTone(place / "short", 0.5, SF_FORMAT_WAV | SF_FORMAT_PCM_16);
    writeTone(place / "long", 2, SF_FORMAT_WAV | SF_FORMAT_PCM_16);
    std::ofstream(place / "broken") << "no sound at all";
    for (const char* name : {"short", "long", "broken", "none"})
      effects().add(name, SoundClip::load(place / name));
  }
  SoundGroup& effects() { return sounds.group("sounds"); }
  // Ends, rounds and delayed starts are noticed in update(), which is why even wait(0) has an
  // effect.
  void wait(double seconds) {
    clock.advance(seconds);
    sounds.update();
  }
  std::string playing() {
    std::string names;
    for (const char* name : {"short", "long", "broken", "none"}) {
      if (effects().isPlaying(name)) names += std::string(name) + ' ';
    }
    return names;
  }

  // The order matters: sounds refers to clock, so it is made after it and destroyed before it.
  TestFolder place;
  Clock clock;
  SoundSystem sounds{clock};
};

TEST_F(SoundTest, LastsAsLongWithoutASpeaker) {
  for (const char* name : {"short", "long", "broken", "none", ""}) effects().play(name);
  EXPECT_EQ(playing(), "short long ");
  // This leaves 0.1 seconds of the short sound and 1.6 of the long one, which the pause has to
  // preserve.
  wait(0.4);
  effects().setMuted(true);
  effects().pauseAll();
  wait(10);
  EXPECT_EQ(playing(), "short long ");
  // Started during the pause, this second one runs at once and is over after 0.5 seconds; had it
  // been paused too, it would still be playing at the check after resumeAll().
  effects().play("short");
  wait(0.6);
  effects().resumeAll();
  wait(0.2);
  EXPECT_EQ(playing(), "long ");
  wait(1.4);
  EXPECT_EQ(playing(), "");

  effects().play("short", {.loop = true});
  wait(1000);
  EXPECT_EQ(playing(), "short ");
  effects().stopAll();
  EXPECT_EQ(playing(), "");
}

TEST_F(SoundTest, ADelayedSoundOutlivesAStopAndJudgesWhenItsTimeHasCome) {
  effects().playLater("short", 0);
  effects().playLater("long", 1);
  EXPECT_EQ(playing(), "");
  effects().stopAll();
  // No time passes, but the update starts the sound whose delay was 0. The stop before it had
  // nothing to end.
  wait(0);
  EXPECT_EQ(playing(), "short ");
  wait(0.9);
  EXPECT_EQ(playing(), "");
  wait(0.1);
  EXPECT_EQ(playing(), "long ");
}

TEST_F(SoundTest, AFreeChannelTellsItsEndUnlessItWasStopped) {
  Ref<SoundClip> clip = SoundClip::load(place / "long");
  Object listener;
  std::string heard;
  auto play = [&](char name, Ref<SoundClip> what, double from) {
    Ref<SoundChannel> channel = sounds.play(std::move(what), from);
    // Listening after play() is early enough even for a sound with nothing to play, since its end
    // is told in the next update.
    channel->on(SoundChannel::COMPLETE, listener, [&heard, name](Event&) { heard += name; });
    return channel;
  };
  Ref<SoundChannel> first = play('a', clip, 0), stopped = play('b', clip, 1500);
  play('c', clip, 1500);
  play('d', clip, 99000);
  play('e', nullptr, 0);
  play('f', SoundClip::load(place / "broken"), 0);
  Ref<SoundChannel> loop = sounds.play(clip, 1800, 1, true);
  loop->on(SoundChannel::ROUND, listener, [&heard](Event&) { heard += '*'; });
  EXPECT_EQ(heard, "");
  // The loop began at 1800 of 2000 milliseconds, so 250 more bring it into its second round.
  wait(0.25);
  EXPECT_EQ(heard, "def*");
  loop->stop();
  EXPECT_NEAR(stopped->position(), 1750, 0.01);
  stopped->stop();
  EXPECT_NEAR(stopped->position(), 1750, 0.01);
  first->pause();
  wait(60);
  EXPECT_EQ(heard, "def*c");
  first->resume();
  // The first channel was paused at 250 milliseconds, so exactly this much was left.
  wait(1.75);
  EXPECT_EQ(heard, "def*ca");
}

TEST_F(SoundTest, TheSpeakerFollowsAlsoToAnotherDevice) {
  int losses = 0;
  auto owned = std::make_unique<FakeSpeaker>(losses);
  // Taken before the move, for owned is empty afterwards.
  FakeSpeaker& speaker = *owned;
  SoundSystem system(clock, std::move(owned));
  SoundGroup& group = system.group("sounds");
  for (const char* name : {"short", "long"}) group.add(name, SoundClip::load(place / name));
  auto pass = [&](double seconds) {
    clock.advance(seconds);
    system.update();
  };

  group.play("long", {.volume = 100});
  group.setVolume(0.25);
  EXPECT_EQ(speaker.heard(), "long@0 0.25; ") << "capped before it is turned down";
  pass(0.3);
  group.play("long", {.volume = 0.5, .overlap = false});
  EXPECT_EQ(speaker.heard(), "long@0 0.25; ") << "neither overlap nor restart";
  // The restart replaces the running voice, at 0.5 * 0.25, while the loop after it overlaps by
  // default.
  group.play("long", {.volume = 0.5, .overlap = false, .restart = true});
  group.play("long", {.loop = true});
  EXPECT_EQ(speaker.heard(), "long@0 0.125; long@0 0.25; ");
  group.setMuted(true);
  EXPECT_EQ(speaker.heard(), "long@0 0; long@0 0; ");
  group.setMuted(false);

  pass(0.5);
  group.pauseAll();
  group.play("short");
  EXPECT_EQ(speaker.heard(), "short@0 0.25; ");
  pass(0.2);
  // Plays a changed device: all voices are gone and the count has risen. The next update has to
  // start them again from where they are by now, but not the paused ones.
  speaker.voices.clear();
  ++losses;
  pass(0);
  EXPECT_EQ(speaker.heard(), "short@0.2 0.25; ");
  group.resumeAll();
  EXPECT_EQ(speaker.heard(), "long@0.5 0.125; long@0.5 0.25; short@0.2 0.25; ");
  // Both long sounds stood at 0.5, so 1.7 more pass the end at 2: one finishes and the loop stands
  // at 0.2.
  pass(1.7);
  speaker.voices.clear();
  ++losses;
  pass(0);
  EXPECT_EQ(speaker.heard(), "long@0.2 0.25; ") << "only the loop is left, in its second round";
}

TEST_F(SoundTest, WhatIsInNoGroupIsHeardOnlyWhileSomebodyListens) {
  int losses = 0;
  auto owned = std::make_unique<FakeSpeaker>(losses);
  const FakeSpeaker& speaker = *owned;
  SoundSystem system(clock, std::move(owned));
  system.play(SoundClip::load(place / "short"));
  system.pauseUngrouped();
  // Started during the pause, it runs with volume 0 and gets its 0.5 on resuming, while the paused
  // one has left the speaker altogether.
  system.play(SoundClip::load(place / "long"), 0, 0.5);
  EXPECT_EQ(speaker.heard(), "long@0 0; ");
  system.resumeUngrouped();
  EXPECT_EQ(speaker.heard(), "short@0 1; long@0 0.5; ");
}

TEST(Decoder, LoopsWithoutAGap) {
  TestFolder place;
  for (int format : {SF_FORMAT_WAV | SF_FORMAT_PCM_16, SF_FORMAT_OGG | SF_FORMAT_VORBIS}) {
    SCOPED_TRACE(format);
    writeTone(place / "tone", 0.7, format);
    Decoder once(place / "tone"), looped(place / "tone");
    size_t length = static_cast<size_t>(once.seconds() * rate + 0.5);
    EXPECT_NEAR(once.seconds(), 0.7, 0.001);
    // Ten samples more than there are, so that the read has to stop at the end by itself.
    std::vector<int16_t> whole(length + 10), rounds(length * 3);
    EXPECT_EQ(once.read(whole.data(), length + 10), length);
    looped.setLoop(true);
    looped.seek(0.4);
    size_t start = static_cast<size_t>(0.4 * rate);
    // In uneven pieces, as the speaker asks for them.
    for (size_t filled = 0; filled < rounds.size();) {
      size_t piece = std::min<size_t>(4096, rounds.size() - filled);
      // A loop has to fill each piece completely. From 0.4 seconds about 13230 samples are left in
      // the round, so the fourth piece already runs over the end.
      ASSERT_EQ(looped.read(rounds.data() + filled, piece), piece);
      filled += piece;
    }
    int different = 0;
    for (size_t i = 0; i < rounds.size(); ++i) different += rounds[i] != whole[(start + i) % length];
    EXPECT_EQ(different, 0);
  }
}

}  // namespace
