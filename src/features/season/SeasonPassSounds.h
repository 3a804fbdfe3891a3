#pragma once

#include <string_view>

#include "runtime/sound/SoundSystem.h"

namespace match {

// What the season sounds like: its effects, each with its own moment and volume, its music, and two pieces
// that take the music's place until they have ended.
class SeasonPassSounds : public rt::Object {
 public:
  // One of the keys of Sounds. What isn't in the season's list is silence.
  void play(std::string_view key);
  // The map's music goes on.
  void giveMusicBack();

 private:
  void playOnce(std::string_view key);

  rt::Ref<rt::SoundChannel> _piece;
};

}  // namespace match
