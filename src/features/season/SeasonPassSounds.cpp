/*
 * Turns a key into sound in one of four ways: a voice line, a piece that takes the music's place,
 * the map's music, or an effect from the table with its own delay and volume. Two of these stop
 * the music that is running. _piece holds the replacing piece from playOnce until giveMusicBack,
 * which runs when the piece completes or when somebody calls it, and which announces CONTINUED on
 * the bus.
 */
#include "features/season/SeasonPassSounds.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "assets/Sounds.h"
#include "ui/UiKit.h"

namespace match {
namespace {

constexpr double MUSIC_VOLUME = 0.25;

constexpr struct {
  Sounds::Key key;
  double delay, volume;
} EFFECTS[] = {{Sounds::SOUND_POPUP_LEVEL_FAILED, 0.15, 1},
               {Sounds::SOUND_POPUP_OPEN, 0.15, 0.5},
               {Sounds::TUTORIAL_INTRO_BONJOUR, 0.15, 1},
               {Sounds::TUTORIAL_INTRO_VOICE, 0.15, 0.5},
               {Sounds::SOUND_BOOSTER_RECEIVE, 0.2, 0.5},
               {Sounds::MATCHBONUS_ICE_CREAM_RAINBOW, 0.1, 0.5},
               {Sounds::MATCHBONUS_DOUBLE_RAINBOW, 0.1, 0.5},
               {Sounds::SOUND_LEVEL_WIN, 0.15, 0.5},
               {Sounds::SFX_EVERLASTMEDAL_USED, 1, 0.5},
               {Sounds::SFX_GOLDEN_VAULT, 0.15, 0.5},
               {Sounds::SOUND_KEY, 0.15, 0.5}};

}  // namespace

void SeasonPassSounds::play(std::string_view key) {
  if (key == Sounds::VOICE_MURKOTH_2 || key == Sounds::VOICE_MURKOTH_3)
    return Sounds::playVO(key, 0.15, false, false);
  if (key == Sounds::MORE_COIN_PURCHASED || key == Sounds::STINGER_EVERLASTMEDAL_FOUND) return playOnce(key);
  if (key == Sounds::MUSIC_GRULOK_MAP) {
    // Without this the track that is still running would sound together with the map's.
    Sounds::musicManager().stopAll();
    return Sounds::playMusic(key, MUSIC_VOLUME);
  }
  const auto effect =
      std::find_if(std::begin(EFFECTS), std::end(EFFECTS), [&](const auto& each) { return each.key == key; });
  if (effect != std::end(EFFECTS)) Sounds::playSound(key, effect->delay, false, false, effect->volume);
}

void SeasonPassSounds::playOnce(std::string_view key) {
  rt::Engine& engine = UiKit::instance().engine;
  if (_piece) _piece->stop();
  Sounds::musicManager().stopAll();
  // With music switched off the piece still runs, at volume 0, so its end still leads to
  // giveMusicBack.
  _piece = engine.sounds->play(DynamicEmbeddedAssets(engine.system.content).sound(key), 0,
                               Sounds::isMusicOn() ? MUSIC_VOLUME : 0);
  _piece->on<&SeasonPassSounds::giveMusicBack>(rt::SoundChannel::COMPLETE, *this);
}

void SeasonPassSounds::giveMusicBack() {
  // _piece is emptied before stop() runs, so nothing that stop() sets off finds it still there.
  // Without a piece only the event below goes out.
  if (_piece) std::exchange(_piece, nullptr)->stop();
  UiKit::instance().bus.dispatchEventWith(NotificationType::CONTINUED);
}

}  // namespace match
