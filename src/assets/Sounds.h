#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "assets/DynamicEmbeddedAssets.h"
#include "config/GameSetting.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"
#include "runtime/sound/SoundSystem.h"

namespace match {

// Everything that the game lets us hear, by key: effects, voices and music. It hears the board and the map on
// the game's bus and chooses their music; whoever has a sound of its own plays it here:
//
//   Sounds::playSound(Sounds::SOUND_POPUP_OPEN);
//
// Nothing here ever fails: a key without a sound is silence, and so is everything before `start`.
class Sounds {
 public:
  using Key = std::string_view;
#define SOUND(constant, key, clip) static constexpr Key constant = key;
#define VOICE(constant, key, clip) static constexpr Key constant = key;
#define MUSIC(constant, key, clip) static constexpr Key constant = key;
#include "assets/Sounds.def"
  // A level from 1 to 4 follows.
  static constexpr Key STREAK_METER_FILL = "sfx_meter_fill_";

  struct Services {
    rt::SoundSystem& system;
    const DynamicEmbeddedAssets& assets;
    GameSetting& setting;
    rt::EventDispatcher& bus;
    // Where the presses of all buttons arrive.
    rt::EventDispatcher& stage;
    rt::Timers& timers;
    // Hears which switches the player has thrown.
    std::function<void(std::string_view event, const rt::Value& data)> track;
  };
  static void start(Services services);
  static void end();
  // Screens call it when they begin: it fetches what is missing, and applies the player's switches.
  static void init();

  // `multiple` lets it sound over itself; else `interruptable` begins it anew.
  static void playSound(Key key, double delay = 0, bool multiple = true, bool interruptable = false,
                        double volume = 1);
  // The cheers for long chains cut off all other voices, and nobody talks over them.
  static void playVO(Key key, double delay = 0, bool multiple = true, bool interruptable = false);
  // Over and over; not on devices that are too weak for it.
  static void playMusic(Key key, double volume = 1);
  // Of the map that the player is on.
  static Key mainMusicResume();
  // What plays once others give the music back.
  static inline std::string resumeMusic{MUSIC_TITLE_MUSIC};

  static bool isMusicOn();
  static bool isSoundOn();
  // `userTrigger` is off where the game throws the switch, for an ad.
  static void toggleMusic(bool userTrigger = true);
  static void toggleSound(bool userTrigger = true);

  // Only between `start` and `end`.
  static rt::SoundGroup& soundManager();
  static rt::SoundGroup& voManager();
  static rt::SoundGroup& musicManager();
  // The key under which a file's sound is known; "" for none. Figures name files.
  static Key keyOfClip(std::string_view clip);

 private:
  struct Ears;
  static rt::Ref<Ears> _ears;
};

}  // namespace match
