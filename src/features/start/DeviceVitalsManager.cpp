/*
 * Turns the stage's frame events into averages and extremes, and steps the graphic quality by a
 * rate that the caller hands in. Each frame adds to a long stretch, which gives the average when
 * tracking ends, and to a short window, which gives the lowest rate. Memory is sampled on the same
 * events, about twice a second. Measuring changes no quality by itself: `adjustGraphicSettings`
 * does, and passes the new step to GameConfig and to the persistence, if there is one.
 */
#include "features/start/DeviceVitalsManager.h"

#include "config/GameConfig.h"
#include "config/TimeFormat.h"

namespace match {
namespace {

constexpr double WINDOW = 0.5;
constexpr double BYTES_IN_A_MEGABYTE = 1 << 20;

// A step at a time. The web has a quality of its own, which stays.
int nextSetting(int setting, double fps, int upgrade, int downgrade) {
  if (fps >= upgrade && setting < GameConfig::GRAPHIC_SETTING_HIGH) return setting + 1;
  const bool mayFall =
      setting > GameConfig::GRAPHIC_SETTING_LOW && setting != GameConfig::GRAPHIC_SETTING_WEB;
  return fps < downgrade && mayFall ? setting - 1 : setting;
}

}  // namespace

DeviceVitalsManager::DeviceVitalsManager(rt::EventDispatcher& frames, const rt::Device& device,
                                         const rt::Clock& clock, gs::Persistence* persistence)
    : _frames(frames),
      _device(device),
      _clock(clock),
      _persistence(persistence),
      _lowestRate(GameConfig::DOWNGRADE_FPS_MINIMUM) {
  init();
}

// To be called again when GameConfig's quality was changed elsewhere, or the next step would count
// from the old one.
void DeviceVitalsManager::init() {
  _stretch = {};
  _gameSetting = GameConfig::CURRENT_GRAPHICAL_SETTING;
  _mapSetting = GameConfig::CURRENT_GRAPHICAL_SETTING_MAP;
}

void DeviceVitalsManager::beginFPSTracking() {
  _stretch = {};
  _countsFrames = true;
  _frames.on<&DeviceVitalsManager::onFrame>("enterFrame", *this);
}

void DeviceVitalsManager::onFrame(rt::Event& event) {
  // A frame after a rest is left out of both sums, or one long wait would pass for a slow device.
  if (hasRested && hasRested()) return;
  for (Window* each : {&_stretch, &_window}) {
    each->seconds += event.data().number();
    ++each->frames;
  }
  if (_window.seconds <= WINDOW) return;
  // Frames of 0.06 seconds close the window at the ninth, with 0.54 seconds, and give 9 / 0.54,
  // about 16.7. As the lowest rate begins at DOWNGRADE_FPS_MINIMUM, a device that stays above that
  // reports the minimum itself.
  _lowestRate = std::min(_lowestRate, _window.frames / _window.seconds);
  _window = {};
}

DeviceVitalsManager::Frames DeviceVitalsManager::endFPSTracking() {
  // Without an open stretch the average is a stand-by figure, and `_fps` keeps its last value.
  if (!std::exchange(_countsFrames, false)) return {double(GameConfig::DOWNGRADE_FPS_MINIMUM), _lowestRate};
  _frames.off<&DeviceVitalsManager::onFrame>("enterFrame", *this);
  _fps = _stretch.seconds > 0 ? _stretch.frames / _stretch.seconds : 0;
  _stretch = {};
  return {_fps, _lowestRate};
}

void DeviceVitalsManager::beginMemoryTracking() {
  _memoryWindow = {};
  _memorySum = _memorySamples = 0;
  _countsMemory = true;
  _frames.on<&DeviceVitalsManager::onMemoryFrame>("enterFrame", *this);
}

void DeviceVitalsManager::onMemoryFrame(rt::Event& event) {
  _memoryWindow.seconds += event.data().number();
  if (_memoryWindow.seconds <= WINDOW) return;
  _memoryWindow = {};
  const double used = _device.memoryUsed() / BYTES_IN_A_MEGABYTE;
  _highestMemory = std::max(_highestMemory, used);
  _memorySum += used;
  ++_memorySamples;
}

DeviceVitalsManager::Memory DeviceVitalsManager::endMemoryTracking() {
  if (std::exchange(_countsMemory, false))
    _frames.off<&DeviceVitalsManager::onMemoryFrame>("enterFrame", *this);
  // A stretch too short for a single sample has an average of 0.
  const double average = _memorySamples > 0 ? _memorySum / _memorySamples : 0;
  _memorySum = _memorySamples = 0;
  return {average, _highestMemory};
}

void DeviceVitalsManager::setGameStartTime() {
  _roundStart = TimeFormat::timestamp(_clock);
}

void DeviceVitalsManager::setGameEndTime() {
  _roundEnd = TimeFormat::timestamp(_clock);
}

void DeviceVitalsManager::adjustGraphicSettings(double fps, std::string_view adjustType) {
  // Nothing is registered either while this is set, so a kept quality doesn't come back by this
  // call.
  if (DISABLE_CHANGE) return;
  // What was kept comes back here, not at the start, for only some devices adjust.
  if (_persistence && !std::exchange(_isRegistered, true)) _persistence->registerSource(*this);
  // Any other type, the empty default too, means the level. The setting is read after registering,
  // so that the step counts from a quality that `recover` has brought back.
  const bool isMap = adjustType == GameConfig::GRAPHIC_SETTING_MAP;
  int& setting = isMap ? _mapSetting : _gameSetting;
  const int next =
      isMap ? nextSetting(setting, fps, GameConfig::UPGRADE_FPS_MINIMUM_MAP,
                          GameConfig::DOWNGRADE_FPS_MINIMUM_MAP)
            : nextSetting(setting, fps, GameConfig::UPGRADE_FPS_MINIMUM, GameConfig::DOWNGRADE_FPS_MINIMUM);
  if (next == setting) return;
  setting = next;
  isMap ? GameConfig::initGraphicSettingForMap(next) : GameConfig::initForKey(next);
  if (_persistence) _persistence->persist(*this);
}

rt::Value DeviceVitalsManager::persist(std::string_view) {
  return rt::Value::object({{"currGraphicSettings", _gameSetting}, {"currGraphicSettingsMap", _mapSetting}});
}

void DeviceVitalsManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // A 0 counts as nothing kept and leaves the quality in force.
  if (const int kept = blob["currGraphicSettings"].integer()) {
    _gameSetting = kept;
    if (kept != GameConfig::CURRENT_GRAPHICAL_SETTING) GameConfig::initForKey(kept);
  }
  if (const int kept = blob["currGraphicSettingsMap"].integer()) {
    _mapSetting = kept;
    if (kept != GameConfig::CURRENT_GRAPHICAL_SETTING_MAP) GameConfig::initGraphicSettingForMap(kept);
  }
}

}  // namespace match
