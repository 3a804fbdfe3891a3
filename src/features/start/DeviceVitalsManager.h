#pragma once

#include <functional>
#include <limits>

#include "gs/persist/Persistence.h"
#include "runtime/core/Clock.h"
#include "runtime/system/Device.h"

namespace match {

// Measures how well the device copes: frames a second and memory over stretches that callers open and close.
// From the frames it moves the quality of the level or of the map a step up or down, and keeps both for the
// next run.
class DeviceVitalsManager final : public rt::Object, public gs::Persistable {
 public:
  // Quality stays as it is.
  static inline bool DISABLE_CHANGE = false;
  // Whether the frame took so long because somebody has waited; nobody does without it.
  std::function<bool()> hasRested;

  // `frames` sends "enterFrame" with the seconds that have passed.
  DeviceVitalsManager(rt::EventDispatcher& frames, const rt::Device& device, const rt::Clock& clock,
                      gs::Persistence* persistence);

  // It may have measured before there was a place to keep things.
  void keepIn(gs::Persistence& persistence) { _persistence = &persistence; }
  // Takes the quality that is in force.
  void init();

  // Beginning again begins anew. The lowest and the highest count from the start of the app.
  struct Frames {
    double average, minimum;
  };
  void beginFPSTracking();
  Frames endFPSTracking();
  // In megabytes.
  struct Memory {
    double average, maximum;
  };
  void beginMemoryTracking();
  Memory endMemoryTracking();
  double getDiskSpace() const { return _device.freeSpace() / 1e6; }

  void setGameStartTime();
  void setGameEndTime();
  int getRoundTime() const { return static_cast<int>(_roundEnd - _roundStart); }

  // The last average.
  double fps() const { return _fps; }
  void setFps(double fps) { _fps = fps; }

  // `adjustType` is one of GameConfig's GRAPHIC_SETTING_GAME and GRAPHIC_SETTING_MAP.
  void adjustGraphicSettings(double fps, std::string_view adjustType = {});

  std::string_view persistableName() const override {
    return "com.vessoria.match.controller.DeviceVitalsManager";
  }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  // Adds up over half a second.
  struct Window {
    double seconds = 0;
    int frames = 0;
  };

  void onFrame(rt::Event& event);
  void onMemoryFrame(rt::Event& event);

  rt::EventDispatcher& _frames;
  const rt::Device& _device;
  const rt::Clock& _clock;
  gs::Persistence* _persistence;
  bool _isRegistered = false, _countsFrames = false, _countsMemory = false;
  Window _stretch, _window, _memoryWindow;
  double _fps = 0, _lowestRate, _memorySum = 0, _highestMemory = 0;
  int _memorySamples = 0;
  int _gameSetting = 0, _mapSetting = 0;
  int64_t _roundStart = 0, _roundEnd = 0;
};

}  // namespace match
