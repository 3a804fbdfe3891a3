#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/sound/Decoder.h"
#include "runtime/sound/Speaker.h"

namespace rt {
namespace {

using Id = Speaker::Id;
using Time = std::chrono::steady_clock;

// Three of four may wait while one sounds: a third of a second in which the thread can be late.
constexpr size_t framesInBuffer = 4096;
constexpr size_t buffersInVoice = 4;
constexpr auto feedingPause = std::chrono::milliseconds(25);
constexpr auto fading = std::chrono::milliseconds(60);
constexpr size_t risingFrames = 256;
constexpr auto deviceCheck = std::chrono::seconds(1);
constexpr auto longestRetry = std::chrono::seconds(30);
// More at once is noise, and devices have their limits.
constexpr size_t mostVoices = 48;

void hearNothing(const char*, int, const char*, int, const char*, ...) {}

// On a machine without a sound card each try to open a device would fill the screen with the complaints of
// the libraries below.
void silenceLibraries() {
  setenv("ALSOFT_LOGLEVEL", "0", 0);
  using Handler =
      void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
  using SetHandler = int (*)(Handler);
  const auto setHandler = reinterpret_cast<SetHandler>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler"));
  if (setHandler) setHandler(&hearNothing);
}

// Effects come again and again: short sounds are decoded once.
class ShortSounds {
 public:
  std::unique_ptr<Decoder> decoder(const std::string& path) {
    auto known = _sounds.find(path);
    if (known != _sounds.end()) return std::make_unique<Decoder>(known->second);
    auto decoder = std::make_unique<Decoder>(path);
    if (!decoder->rate() || decoder->seconds() > longestSeconds) return decoder;
    auto samples = std::make_shared<Samples>();
    samples->rate = decoder->rate();
    samples->channels = decoder->channels();
    auto channels = static_cast<size_t>(decoder->channels());
    auto frames = static_cast<size_t>(decoder->seconds() * decoder->rate() + 0.5);
    samples->data.resize(frames * channels);
    samples->data.resize(decoder->read(samples->data.data(), frames) * channels);
    _size += samples->data.size();
    if (_size > mostSamples) {
      _sounds.clear();
      _size = samples->data.size();
    }
    _sounds.emplace(path, samples);
    return std::make_unique<Decoder>(std::move(samples));
  }

 private:
  static constexpr double longestSeconds = 4;
  static constexpr size_t mostSamples = 8 << 20;

  std::map<std::string, std::shared_ptr<const Samples>> _sounds;
  size_t _size = 0;
};

// One sound on the device: a queue of buffers that is kept full. It is always two channels, handed through as
// they are, so that a sound is as loud from any file and no listener's place colours it.
class DeviceVoice {
 public:
  DeviceVoice(const Speaker::Voice& voice, std::unique_ptr<Decoder> decoder)
      : _decoder(std::move(decoder)), _isRising(voice.fromSeconds > 0) {
    _decoder->setLoop(voice.loops);
    _decoder->seek(voice.fromSeconds);
    alGenSources(1, &_source);
    alGenBuffers(buffersInVoice, _buffers);
    alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    setVolume(voice.volume);
    for (ALuint buffer : _buffers) fill(buffer);
    alSourcePlay(_source);
  }
  ~DeviceVoice() {
    alSourceStop(_source);
    alSourcei(_source, AL_BUFFER, 0);
    alDeleteSources(1, &_source);
    alDeleteBuffers(buffersInVoice, _buffers);
  }
  DeviceVoice(const DeviceVoice&) = delete;
  DeviceVoice& operator=(const DeviceVoice&) = delete;

  void setVolume(double volume) {
    if (!_isFading) alSourcef(_source, AL_GAIN, static_cast<float>(volume));
  }
  // A sound that is cut off in mid-wave cracks, so it takes a moment to fall silent.
  void fadeOut() {
    setVolume(0);
    if (!_isFading) _silent = Time::now() + fading;
    _isFading = true;
  }

  // False when it has played to its end.
  bool feed() {
    if (_isFading && Time::now() >= _silent) return false;
    ALint played = 0;
    alGetSourcei(_source, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played) {
      ALuint buffer = 0;
      alSourceUnqueueBuffers(_source, 1, &buffer);
      fill(buffer);
    }
    ALint state = 0, waiting = 0;
    alGetSourcei(_source, AL_SOURCE_STATE, &state);
    alGetSourcei(_source, AL_BUFFERS_QUEUED, &waiting);
    if (state == AL_PLAYING) return true;
    // It ran dry because the thread was late.
    if (waiting > 0) alSourcePlay(_source);
    return waiting > 0;
  }

 private:
  void fill(ALuint buffer) {
    bool isMono = _decoder->channels() == 1;
    _samples.resize(framesInBuffer * 2);
    size_t frames = _decoder->read(_samples.data(), framesInBuffer);
    if (frames == 0) return;
    for (size_t i = isMono ? frames : 0; i-- > 0;) _samples[2 * i] = _samples[2 * i + 1] = _samples[i];
    if (std::exchange(_isRising, false)) rise(std::min(frames, risingFrames));
    alBufferData(buffer, AL_FORMAT_STEREO16, _samples.data(),
                 static_cast<ALsizei>(frames * 2 * sizeof(int16_t)), _decoder->rate());
    alSourceQueueBuffers(_source, 1, &buffer);
  }
  // The same at the beginning of one that starts in mid-wave.
  void rise(size_t frames) {
    for (size_t i = 0; i < frames * 2; ++i) {
      _samples[i] = static_cast<int16_t>(_samples[i] * static_cast<int>(i / 2) / static_cast<int>(frames));
    }
  }

  std::unique_ptr<Decoder> _decoder;
  ALuint _source = 0;
  ALuint _buffers[buffersInVoice] = {};
  std::vector<int16_t> _samples;
  bool _isRising;
  bool _isFading = false;
  Time::time_point _silent;
};

// The speaker of the machine. All that may take long, opening a device or a file and decoding, happens on its
// thread. A device can vanish at any moment: what sounded is then dropped, and `restarts` rises when another
// one is there.
class MachineSpeaker : public Speaker {
 public:
  MachineSpeaker() : _thread([this] { work(); }) {}
  ~MachineSpeaker() override {
    {
      std::lock_guard lock(_gate);
      _isEnding = true;
    }
    _news.notify_one();
    _thread.join();
  }

  void start(const Voice& voice) override { tell({Order::start, voice}); }
  void setVolume(Id id, double volume) override { tell({Order::volume, {id, {}, 0, false, volume}}); }
  void stop(Id id) override { tell({Order::stop, {id, {}, 0, false, 0}}); }
  int restarts() const override { return _restarts; }

 private:
  struct Order {
    enum Kind { start, volume, stop } kind;
    Voice voice;
  };

  void tell(Order order) {
    {
      std::lock_guard lock(_gate);
      _orders.push_back(std::move(order));
    }
    _news.notify_one();
  }

  void work() {
    if (!openDevice()) logInfo("There is no sound device; the game plays silently until one comes");
    while (true) {
      std::vector<Order> orders;
      {
        std::unique_lock lock(_gate);
        auto hasNews = [this] { return _isEnding || !_orders.empty(); };
        _news.wait_for(lock, _voices.empty() ? Time::duration(deviceCheck) : feedingPause, hasNews);
        if (_isEnding) break;
        orders.swap(_orders);
      }
      watchDevice();
      if (!_device) continue;
      for (const Order& order : orders) follow(order);
      for (auto voice = _voices.begin(); voice != _voices.end();) {
        voice = voice->second.feed() ? std::next(voice) : _voices.erase(voice);
      }
    }
    closeDevice();
  }

  void follow(const Order& order) {
    auto voice = _voices.find(order.voice.id);
    if (order.kind != Order::start) {
      if (voice == _voices.end()) return;
      if (order.kind == Order::volume) voice->second.setVolume(order.voice.volume);
      if (order.kind == Order::stop) voice->second.fadeOut();
      return;
    }
    if (voice != _voices.end()) _voices.erase(voice);
    // Music comes but once; a short sound that is left out is soon followed by others.
    if (!order.voice.loops && _voices.size() >= mostVoices) return;
    std::unique_ptr<Decoder> decoder = _shortSounds.decoder(order.voice.path);
    if (decoder->rate()) _voices.try_emplace(order.voice.id, order.voice, std::move(decoder));
  }

  void watchDevice() {
    if (Time::now() < _nextCheck) return;
    if (_device) {
      ALCint isConnected = ALC_TRUE;
      if (alcIsExtensionPresent(_device, "ALC_EXT_disconnect")) {
        alcGetIntegerv(_device, ALC_CONNECTED, 1, &isConnected);
      }
      _nextCheck = Time::now() + deviceCheck;
      if (isConnected) return;
      logInfo("The sound device is gone");
      closeDevice();
    }
    if (openDevice()) ++_restarts;
  }

  bool openDevice() {
    _device = alcOpenDevice(nullptr);
    // A win, its stars and the music together are louder than the device can be: the peaks are rounded off.
    // Echoes, which nothing here uses, would take memory for each voice.
    constexpr ALCint wishes[] = {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, ALC_MAX_AUXILIARY_SENDS, 0, 0};
    _context = _device ? alcCreateContext(_device, wishes) : nullptr;
    if (_context && alcMakeContextCurrent(_context)) {
      _retry = deviceCheck;
      _nextCheck = Time::now() + deviceCheck;
      return true;
    }
    closeDevice();
    _nextCheck = Time::now() + _retry;
    _retry = std::min<Time::duration>(_retry * 2, longestRetry);
    return false;
  }

  void closeDevice() {
    _voices.clear();
    alcMakeContextCurrent(nullptr);
    if (_context) alcDestroyContext(_context);
    if (_device) alcCloseDevice(_device);
    _context = nullptr;
    _device = nullptr;
  }

  std::mutex _gate;
  std::condition_variable _news;
  std::vector<Order> _orders;
  bool _isEnding = false;
  std::atomic<int> _restarts = 0;

  // The thread's own.
  ALCdevice* _device = nullptr;
  ALCcontext* _context = nullptr;
  Time::time_point _nextCheck;
  Time::duration _retry = deviceCheck;
  std::map<Id, DeviceVoice> _voices;
  ShortSounds _shortSounds;

  std::thread _thread;
};

}  // namespace

std::unique_ptr<Speaker> Speaker::open() {
  silenceLibraries();
  return std::make_unique<MachineSpeaker>();
}

}  // namespace rt
