#pragma once

#include <functional>
#include <span>

#include "app/Record.h"
#include "config/BuildConfig.h"

namespace match {

// The player's switches for music and sounds. Whoever keeps them across runs fills the record with what was
// saved and takes `changed`.
class GameSetting {
 public:
  // What its saved form is found under.
  static constexpr std::string_view KEY = "com.vessoria.match.config.GameSetting";
  static std::span<const Field<GameSetting>> fields();

  explicit GameSetting(const BuildConfig& build) : _build(build) {}

  bool musicOn() const { return _musicOn && !_build.MUTE_AUDIO; }
  bool soundOn() const { return _soundOn && !_build.MUTE_AUDIO; }
  void setMusicOn(bool on) { set(_musicOn, on); }
  void setSoundOn(bool on) { set(_soundOn, on); }

  std::function<void()> changed;

 private:
  void set(bool& field, bool on) {
    field = on;
    if (changed) changed();
  }

  const BuildConfig& _build;
  bool _musicOn = true;
  bool _soundOn = true;
};

inline std::span<const Field<GameSetting>> GameSetting::fields() {
  static constexpr Field<GameSetting> all[] = {field<&GameSetting::_musicOn>("_musicOn"),
                                               field<&GameSetting::_soundOn>("_soundOn")};
  return all;
}

}  // namespace match
