/*
 * Plays the tower's effects and voices, and the music of a climb. The music runs on one channel:
 * at the end of each round the current floor decides whether the track stays, and a stop keeps the
 * position for the next start.
 */
#include "features/tower/MysteryTowerSounds.h"

#include <algorithm>
#include <utility>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "features/tower/MysteryTowerManager.h"
#include "ui/UiKit.h"

namespace match {
namespace {

constexpr double MUSIC_VOLUME = 0.25, VOLUME = 0.5;

// Heard a little later than asked for, in seconds, so that they don't cover each other.
constexpr struct {
  Sounds::Key key;
  double delay;
} LATE[] = {{Sounds::SFX_DOOR_REWARD, 0.15}, {Sounds::SFX_SNAKE_BOARDS, 0.3}, {Sounds::SFX_SNAKE_FLEES, 0.5}};

// Floors up to 10 have the first track, 11 to 30 the second, and 31 and above the third.
Sounds::Key trackOf(int floor) {
  if (floor <= 10) return Sounds::GAME_MUSIC_MYSTERY_TOWER_INTENSITY_1;
  return floor <= 30 ? Sounds::GAME_MUSIC_MYSTERY_TOWER_INTENSITY_2
                     : Sounds::GAME_MUSIC_MYSTERY_TOWER_INTENSITY_3;
}

}  // namespace

void MysteryTowerSounds::play(Sounds::Key key) {
  const auto* late =
      std::find_if(std::begin(LATE), std::end(LATE), [key](const auto& each) { return each.key == key; });
  Sounds::playSound(key, late == std::end(LATE) ? 0 : late->delay, false, false, VOLUME);
}

void MysteryTowerSounds::playHappy() {
  // If the random number is at least 0 and below 1, this draws 1 to 9: four even numbers against
  // five odd ones.
  const int drawn = 1 + static_cast<int>(9 * MathUtil::random(false));
  Sounds::playVO(drawn % 2 == 0 ? Sounds::SOLENNE_1 : Sounds::SOLENNE_3);
}

void MysteryTowerSounds::playIntro() {
  Sounds::musicManager().stopAll();
  Sounds::playMusic(Sounds::STINGER_MYSTERY_TOWER_INTRO, MUSIC_VOLUME);
}

void MysteryTowerSounds::startMusic() {
  if (!Sounds::isMusicOn()) return;
  // Otherwise the old channel would play on beneath the new one.
  if (_channel) _channel->stop();
  Sounds::musicManager().stopAll();
  playTrack();
}

// It goes on by itself, since the next frame would come too late for the beat.
void MysteryTowerSounds::playTrack() {
  _track = trackOf(_services.tower.currentFloor());
  // The kept position is used up here, so a track chosen later starts at its beginning.
  _channel =
      _services.system.play(_services.assets.sound(_track), std::exchange(_position, 0), MUSIC_VOLUME, true);
  _channel->on<&MysteryTowerSounds::chooseTrack>(rt::SoundChannel::ROUND, *this);
}

void MysteryTowerSounds::chooseTrack() {
  if (trackOf(_services.tower.currentFloor()) == _track) return;
  _channel->stop();
  playTrack();
}

void MysteryTowerSounds::stopMusic() {
  if (_channel) {
    // Read before the channel is let go. Without a channel the earlier position stays.
    _position = _channel->position();
    std::exchange(_channel, nullptr)->stop();
  }
  Sounds::musicManager().stopAll();
}

void MysteryTowerSounds::leave() {
  stopMusic();
  // Must follow stopMusic, which has just stored a position.
  _position = 0;
  UiKit::instance().bus.dispatchEventWith(NotificationType::CONTINUED);
}

void MysteryTowerSounds::onDispose() {
  if (_channel) _channel->stop();
  rt::Object::onDispose();
}

}  // namespace match
