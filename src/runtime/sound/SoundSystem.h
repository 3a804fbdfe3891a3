#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/sound/SoundClip.h"

namespace rt {

class SoundGroup;
class SoundSystem;
class Speaker;

// One playing of a clip. It keeps time by the game's clock whether or not anybody can hear it: on a machine
// without a sound card, and in a test that runs faster than time, a sound still lasts as long as it lasts.
class SoundChannel : public EventDispatcher {
 public:
  // The clip has come to its end. A stopped one doesn't send it.
  static constexpr const char* COMPLETE = "soundComplete";
  // One that loops has begun again, without a gap.
  static constexpr const char* ROUND = "soundRound";

  // A paused one plays: it will go on.
  bool isPlaying() const { return !_isStopped && !isOver(); }
  // In milliseconds from the clip's beginning; a stopped channel remembers where it was.
  double position() const;
  double volume() const { return _volume; }
  void setVolume(double volume);
  void pause();
  void resume();
  void stop();

 protected:
  void onDispose() override;

 private:
  friend class SoundGroup;
  friend class SoundSystem;
  template <class T, class... Args>
  friend auto make(Args&&... args);
  SoundChannel(SoundSystem& system, Ref<SoundClip> clip, double fromSeconds, double volume, bool loops);

  // Seconds since the clip's beginning, over all its rounds.
  double passed() const;
  bool isOver() const;
  void countRounds();
  double loudness() const;
  void sound(double passed);
  void hush();

  SoundSystem& _system;
  Ref<SoundClip> _clip;
  SoundGroup* _group = nullptr;
  std::string _key;
  uint64_t _id;
  double _volume;
  bool _loops;
  // What had passed when it last began to run, and when that was.
  double _passed;
  double _since;
  int64_t _rounds = 0;
  bool _isPaused = false;
  bool _isStopped = false;
};

// Sounds that are switched, paused and turned down together, such as effects, voices and music. Each is known
// by a key; a key that the group doesn't hold is silence, never an error.
class SoundGroup : public Object {
 public:
  struct Way {
    double volume = 1;
    bool loop = false;
    // For a key that plays already: overlap adds another one, else restart begins it again, else nothing
    // happens.
    bool overlap = true;
    bool restart = false;
  };

  // Replaces the clip that the key had; what plays goes on.
  void add(std::string_view key, Ref<SoundClip> clip);
  bool has(std::string_view key) const;

  void play(std::string_view key, const Way& way);
  void play(std::string_view key) { play(key, Way()); }
  // In a later frame, also after 0 seconds. It outlives whoever asked for it, and `stopAll` doesn't reach it.
  void playLater(std::string_view key, double seconds, const Way& way);
  void playLater(std::string_view key, double seconds) { playLater(key, seconds, Way()); }

  // A muted or paused sound plays.
  bool isPlaying(std::string_view key) const;
  void stopAll();
  // Holds what plays now; sounds that start later are heard.
  void pauseAll();
  void resumeAll();

  bool isMuted() const { return _isMuted; }
  void setMuted(bool muted);
  double volume() const { return _volume; }
  void setVolume(double volume);

 private:
  friend class SoundChannel;
  friend class SoundSystem;
  template <class T, class... Args>
  friend auto make(Args&&... args);
  explicit SoundGroup(SoundSystem& system);

  std::vector<Ref<SoundChannel>> playing(std::string_view key = {}) const;
  void tellVolume();

  SoundSystem& _system;
  std::map<std::string, Ref<SoundClip>, std::less<>> _clips;
  double _volume = 1;
  bool _isMuted = false;
};

// Everything that can be heard: named groups, made when first asked for, and channels outside of them.
// Nothing gets louder than a clip is, whatever volumes are asked for.
class SoundSystem {
 public:
  // The machine's speaker is opened for the first sound. While the clock is moved by hand it stays shut:
  // nobody can listen at that pace.
  explicit SoundSystem(Clock& clock);
  SoundSystem(Clock& clock, std::unique_ptr<Speaker> speaker);
  ~SoundSystem();

  SoundGroup& group(std::string_view name);
  // In any group.
  bool isPlaying(std::string_view key) const;
  // Plays once or for ever, outside of all groups. No clip, or a broken one, is at its end in the next frame.
  Ref<SoundChannel> play(Ref<SoundClip> clip, double fromMilliseconds = 0, double volume = 1,
                         bool loops = false);
  // For those, as a group does for its own.
  void pauseUngrouped();
  void resumeUngrouped();

  // Starts what is due and ends what is over; once a frame.
  void update();

 private:
  friend class SoundChannel;
  friend class SoundGroup;
  struct Reading;
  struct Due {
    SoundGroup* group;
    std::string key;
    double time;
    SoundGroup::Way way;
  };

  // Opens it at need.
  Speaker* speaker();
  void begin(Ref<SoundChannel> channel);
  void remove(const SoundChannel& channel);
  void followSpeaker();
  void readLengths();

  Clock& _clock;
  std::unique_ptr<Speaker> _speaker;
  bool _isMachines;
  int _restarts = 0;
  uint64_t _lastId = 0;
  std::vector<Ref<SoundChannel>> _channels;
  std::vector<Due> _due;
  // Files whose lengths nobody knows yet, and the thread that reads some of them.
  std::vector<std::string> _fresh;
  std::unique_ptr<Reading> _reading;
  std::map<std::string, Ref<SoundGroup>, std::less<>> _groups;
};

}  // namespace rt
