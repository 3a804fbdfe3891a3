/*
 * Holds the player's two switches and stores them at each call of a setter. The build's MUTE_AUDIO
 * is laid over them only when they are read, so it silences the game without touching what is
 * stored.
 */
#pragma once

#include <span>

#include "app/AbstractPersistableObject.h"
#include "config/BuildConfig.h"

namespace match {

// The player's switches for music and sounds, kept as soon as one is thrown.
class GameSetting : public AbstractPersistableObject<GameSetting> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.config.GameSetting";
  static std::span<const Field<GameSetting>> fields();

  explicit GameSetting(const BuildConfig& build) : _build(build) {}

  bool musicOn() const { return _musicOn && !_build.MUTE_AUDIO; }
  bool soundOn() const { return _soundOn && !_build.MUTE_AUDIO; }
  void setMusicOn(bool on) { set(_musicOn, on); }
  void setSoundOn(bool on) { set(_soundOn, on); }

 private:
  void set(bool& field, bool on) {
    field = on;
    store();
  }

  // Only referred to, so the build's config has to outlive this object.
  const BuildConfig& _build;
  bool _musicOn = true;
  bool _soundOn = true;
};

inline std::span<const Field<GameSetting>> GameSetting::fields() {
  static constexpr Field<GameSetting> all[] = {field<&GameSetting::_musicOn>("_musicOn"),
                                               field<&GameSetting::_soundOn>("_soundOn")};
  // The array is static, so the span stays valid after the return.
  return all;
}

}  // namespace match
