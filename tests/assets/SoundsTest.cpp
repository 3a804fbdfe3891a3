/*
 * Sends the game's events to Sounds and checks which keys then play in its three groups for
 * effects, voices and music. Sounds is static, so the fixture lends it its own sound system,
 * settings and timers through start(), calls init(), and takes them back with end(). Sound time
 * moves only when pass() is called, which makes anything delayed visible. The fixture's playing()
 * turns the state of the groups into text for comparison.
 */
#include <gtest/gtest.h>

#include "AssetsFixture.h"
#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

struct SoundsTest : testing::Test {
  SoundsTest() {
    clock.hold();
    Sounds::start({system, embedded, setting, bus, stage, timers,
                   [this](std::string_view event, const rt::Value& data) {
                     tracked += std::string(event) + ' ' + data["config_id"].text() + ' ' +
                                data["config_val"].text() + '\n';
                   }});
    Sounds::init();
  }
  ~SoundsTest() override {
    // Done while the members that were lent still exist, as they are destroyed after this body.
    Sounds::end();
    GameConfig::MUSIC_ALLOWED = true;
    GameConfig::GRULOK_V2_EVENT_ENABLED = false;
    LevelDef::inGrulokMap = nullptr;
  }

  void pass(double seconds) {
    clock.advance(seconds);
    system.update();
  }
  // The keys that play, in the order of the tables.
  std::string playing() {
    std::string keys;
    // Each row of the table below becomes one call of this with the group that its macro names.
    // The text therefore follows the table and not the order in which sounds began.
    const auto add = [&](rt::SoundGroup& group, std::string_view key) {
      if (group.isPlaying(key)) keys += std::string(key) + ' ';
    };
#define SOUND(constant, key, clip) add(Sounds::soundManager(), key);
#define VOICE(constant, key, clip) add(Sounds::voManager(), key);
#define MUSIC(constant, key, clip) add(Sounds::musicManager(), key);
#define MUSIC_TOO(key, clip) add(Sounds::musicManager(), key);
#include "assets/Sounds.def"
    // Taking the last character from an empty string is undefined, and silence is a normal result
    // here.
    if (!keys.empty()) keys.pop_back();
    return keys;
  }

  rt::Folder content = shippedContent();
  DynamicEmbeddedAssets embedded{content};
  rt::Clock clock;
  rt::SoundSystem system{clock};
  rt::Timers timers{clock};
  BuildConfig build;
  GameSetting setting{build};
  rt::EventDispatcher bus, stage;
  std::string tracked;
};

TEST_F(SoundsTest, TheGameIsHeard) {
  // Matches sound at counts 3, 6 and 9 with the first, second and third sound. The counts between
  // them are silent, and 10 sounds like 9, so the last step holds from there on.
  const struct {
    std::string_view event;
    rt::Value data;
    const char* sound;
  } cases[] = {
      {NotificationType::TAP, {}, "sound_gem_drag"},
      {NotificationType::SWAP, {}, "sound_gem_drag"},
      {NotificationType::SWAP_BACK, {}, "sound_gem_drag_fail"},
      {NotificationType::SWAP_BLOCKED, {}, "sound_gem_drag_fail"},
      {NotificationType::BLOCKS_LAND, {}, "sound_gem_fall"},
      {NotificationType::BLOCKS_FALL, {}, ""},
      {NotificationType::BLOCKS_MATCH, 1, ""},
      {NotificationType::BLOCKS_MATCH, 3, "sound_gem_match_1"},
      {NotificationType::BLOCKS_MATCH, 4, ""},
      {NotificationType::BLOCKS_MATCH, 6, "sound_gem_match_2"},
      {NotificationType::BLOCKS_MATCH, 8, ""},
      {NotificationType::BLOCKS_MATCH, 9, "sound_gem_match_3"},
      {NotificationType::BLOCKS_MATCH, 10, "sound_gem_match_3"},
  };
  // Every level start calls it again; nothing may be heard twice then.
  Sounds::init();
  for (const auto& c : cases) {
    bus.dispatchEventWith(c.event, false, c.data);
    EXPECT_EQ(playing(), c.sound) << c.event;
    // Otherwise the sound of this row would still be playing when the next one is checked.
    Sounds::soundManager().stopAll();
  }
  // The button's sound starts only after time has moved, unlike the sounds of the events above.
  stage.dispatchEventWith("triggered");
  EXPECT_EQ(playing(), "") << "not in the same frame";
  pass(0.01);
  EXPECT_EQ(playing(), "button_press");
}

TEST_F(SoundsTest, TheMusicFollowsTheGame) {
  // No time passes between the event and the look at what plays, so music has to change at once.
  const auto after = [&](std::string_view event) {
    bus.dispatchEventWith(event);
    return playing();
  };
  EXPECT_EQ(after(NotificationType::MAP_ACTIVATED), "title_music");
  EXPECT_EQ(after(NotificationType::START_GAME), "");
  // Which level track is chosen isn't fixed here, so only the start of its key is compared. The
  // same key is then expected from later events: ten repeats must not pick another track, and
  // CONTINUED must bring back this one.
  const std::string level = after(NotificationType::START_GAME_MUSIC);
  EXPECT_TRUE(level.starts_with("music_game_music_")) << level;
  for (int i = 0; i < 10; ++i) EXPECT_EQ(after(NotificationType::START_GAME_MUSIC), level) << "it has begun";
  Sounds::musicManager().stopAll();
  EXPECT_EQ(after(NotificationType::CONTINUED), level);
  EXPECT_EQ(after(NotificationType::FAIL_GAME), "music_popup_level_failed");
  // The level's music doesn't push aside the music of a lost level.
  EXPECT_EQ(after(NotificationType::START_GAME_MUSIC), "music_popup_level_failed");
  EXPECT_EQ(after(NotificationType::COMPLETE_GAME), "music_popup_level_complete");
  pass(600);
  EXPECT_EQ(playing(), "music_popup_level_complete") << "music goes on";
  // After a fresh init() the level's track is forgotten, so CONTINUED falls back to the title
  // music.
  Sounds::init();
  EXPECT_EQ(after(NotificationType::CONTINUED), "title_music");

  GameConfig::GRULOK_V2_EVENT_ENABLED = true;
  // The flag and this function are both set for the event's music, and the fixture's destructor
  // resets both.
  LevelDef::inGrulokMap = [] { return true; };
  EXPECT_EQ(after(NotificationType::MAP_ACTIVATED), "bg_grulok_map");
  EXPECT_EQ(after(NotificationType::START_GAME_MUSIC), "bg_gameplay_music");
  GameConfig::MUSIC_ALLOWED = false;
  EXPECT_EQ(after(NotificationType::COMPLETE_GAME), "") << "weak devices stop the old and start nothing";
}

// A level may begin and end by itself then.
TEST_F(SoundsTest, NothingIsTurnedUpWhileThePlayerIsElsewhere) {
  using Type = NotificationType;
  // Starting from 1, the volume is 0.5 during the bonus, still 0.5 and not 0.25 on completion, and
  // 1 again on the map. Starting from 0 it has to stay 0 throughout, so the old volume must be
  // restored and not a fixed one.
  for (const double volume : {1.0, 0.0}) {
    Sounds::soundManager().setVolume(volume);
    for (const Type::Name event : {Type::START_GAME, Type::GLAZE_BURST, Type::END_GAME_BONUS_START,
                                   Type::COMPLETE_GAME, Type::MAP_ACTIVATED}) {
      bus.dispatchEventWith(event);
      const bool isBonus = event == Type::END_GAME_BONUS_START || event == Type::COMPLETE_GAME;
      EXPECT_EQ(Sounds::soundManager().volume(), isBonus ? volume / 2 : volume) << event;
    }
  }
}

TEST_F(SoundsTest, CheersTalkOverEverybody) {
  // A voice is replaced by one of a higher rank: tier 2 cuts off pomo1, and tier 3 cuts off tier
  // 2. One of a lower rank is dropped while the higher one speaks.
  const auto say = [&](std::string_view key) {
    Sounds::playVO(key);
    pass(0.01);
    return playing();
  };
  EXPECT_EQ(say("pomo1"), "pomo1");
  EXPECT_EQ(say(Sounds::SOUND_VOICE_TIER2), "sound_voice_tier2");
  EXPECT_EQ(say("pomo1"), "sound_voice_tier2") << "dropped, not kept for later";
  EXPECT_EQ(say(Sounds::SOUND_VOICE_TIER3), "sound_voice_tier3");
  Sounds::voManager().stopAll();
  // This key belongs to the voices, so the group for effects doesn't know it. An unknown key is
  // passed over without an exception.
  Sounds::playSound("pomo1");
  Sounds::playSound("no such sound");
  pass(0.01);
  EXPECT_EQ(playing(), "") << "voices aren't effects";
}

TEST_F(SoundsTest, SwitchesAreKeptAndReported) {
  Sounds::toggleMusic();
  // With false the switch still turns sound off but isn't reported, which is why the text below
  // has no line for it.
  Sounds::toggleSound(false);
  EXPECT_FALSE(setting.musicOn());
  EXPECT_FALSE(setting.soundOn());
  // The switch for sound covers the voices too.
  EXPECT_TRUE(Sounds::voManager().isMuted());
  Sounds::toggleSound();
  EXPECT_FALSE(Sounds::voManager().isMuted());
  EXPECT_EQ(rt::writeJson(setting.persist({})), R"({"_musicOn":false,"_soundOn":true})");
  EXPECT_EQ(tracked, "APP_CONFIG game_music false\nAPP_CONFIG game_sound true\n");
  // Unmuted behind the back of the settings, so that init() has to apply the stored switch again.
  Sounds::musicManager().setMuted(false);
  Sounds::init();
  EXPECT_TRUE(Sounds::musicManager().isMuted());
}

TEST_F(SoundsTest, FiguresFindTheirSoundsByFile) {
  // The clip is Pomo_happy1 and its key pomo_happy_1. Looking up the key as if it were a clip
  // gives an empty string.
  EXPECT_EQ(Sounds::keyOfClip("Pomo_happy1"), "pomo_happy_1");
  EXPECT_EQ(Sounds::keyOfClip("booster_receive"), "booster_receive") << "the later of two keys";
  EXPECT_EQ(Sounds::keyOfClip("pomo_happy_1"), "");
}

}  // namespace
}  // namespace match
