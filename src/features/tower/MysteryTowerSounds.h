#pragma once

#include "assets/DynamicEmbeddedAssets.h"
#include "assets/Sounds.h"
#include "runtime/sound/SoundSystem.h"

namespace match {

class MysteryTowerManager;

// What the tower lets us hear. While somebody climbs, its music grows with the height: a track plays to its
// end, and then the floor chooses the next one. It goes on where a snake has cut it off.
class MysteryTowerSounds final : public rt::Object {
 public:
  struct Services {
    rt::SoundSystem& system;
    DynamicEmbeddedAssets assets;
    const MysteryTowerManager& tower;
  };
  explicit MysteryTowerSounds(Services services) : _services(std::move(services)) {}

  static void play(Sounds::Key key);
  // Solenne is glad of what she has found.
  static void playHappy();
  // At the tower's foot, until a climb begins.
  static void playIntro();

  void startMusic();
  void stopMusic();
  // The climb is over: the next one begins with the beginning, and the map has its music back.
  void leave();

 protected:
  void onDispose() override;

 private:
  void playTrack();
  void chooseTrack();

  Services _services;
  Sounds::Key _track;
  rt::Ref<rt::SoundChannel> _channel;
  double _position = 0;  // in milliseconds, where the music goes on
};

}  // namespace match
