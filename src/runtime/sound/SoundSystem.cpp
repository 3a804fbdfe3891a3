/*
 * Keeps the game's own account of what sounds and how far it has come, and tells a speaker to
 * follow. Progress is reckoned from the clock and not from the device, so sounds also end on time
 * in silence. Groups hold clips by key and a common volume, and make channels that the system
 * lists while they are playing or paused. `update` has to be called regularly: it restarts sounds
 * on a new device, reads lengths ahead, starts what is due and ends what is over.
 */
#include "runtime/sound/SoundSystem.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <future>
#include <memory>
#include <utility>

#include "runtime/sound/Speaker.h"

namespace rt {
namespace {

// Readings of the clock are sums of fractions.
constexpr double hair = 1e-9;

// The group whose volume holds for sounds that are in none.
constexpr std::string_view ungrouped = "";

// A volume that is not a number fails the comparison too and becomes 0.
double capped(double volume) {
  return volume > 0 ? std::min(volume, 1.0) : 0;
}

}  // namespace

SoundChannel::SoundChannel(SoundSystem& system, Ref<SoundClip> clip, double fromSeconds, double volume,
                           bool loops)
    : _system(system),
      _clip(std::move(clip)),
      _id(++system._lastId),
      _volume(volume),
      _loops(loops),
      _passed(std::max(fromSeconds, 0.0)),
      _since(system._clock.seconds()) {}

// `_passed` is what had been played at the last start, and `_since` the clock's time then. With 3
// and 10, a clock at 12 gives 5 seconds. For a loop it grows on beyond the length.
double SoundChannel::passed() const {
  return _isPaused || _isStopped ? _passed : _passed + _system._clock.seconds() - _since;
}

// A clip without a length is over from the start, even if it loops, which also keeps `sound` from
// dividing by 0.
bool SoundChannel::isOver() const {
  double length = _clip ? _clip->seconds() : 0;
  return length <= 0 || (!_loops && passed() + hair >= length);
}

void SoundChannel::countRounds() {
  const double length = _clip ? _clip->seconds() : 0;
  if (!_loops || length <= 0) return;
  // After 5 seconds of a clip of 2, two rounds are done. If several went by since the last update,
  // there is still one event.
  const auto rounds = static_cast<int64_t>((passed() + hair) / length);
  if (std::exchange(_rounds, rounds) < rounds) dispatchEventWith(ROUND);
}

double SoundChannel::position() const {
  double length = _clip ? _clip->seconds() : 0;
  if (length <= 0) return 0;
  return 1000 * (_loops ? std::fmod(passed(), length) : std::min(passed(), length));
}

// Both are capped before they are multiplied, so a channel at 2 in a group at 0.5 gives 0.5 and
// not 1.
double SoundChannel::loudness() const {
  const SoundGroup& group = _group ? *_group : _system.group(ungrouped);
  return group._isMuted ? 0 : capped(_volume) * capped(group._volume);
}

void SoundChannel::setVolume(double volume) {
  _volume = volume;
  if (!_isStopped && _system._speaker) _system._speaker->setVolume(_id, loudness());
}

void SoundChannel::pause() {
  if (_isPaused || _isStopped) return;
  // Must come before the flag is set, since `passed` stops counting as soon as it is.
  _passed = passed();
  _isPaused = true;
  hush();
}

void SoundChannel::resume() {
  if (!_isPaused || _isStopped) return;
  _isPaused = false;
  // Otherwise the length of the pause would count as played.
  _since = _system._clock.seconds();
  sound(_passed);
}

void SoundChannel::stop() {
  if (_isStopped) return;
  // The system's list may hold the last reference, and `remove` takes it away.
  Ref<SoundChannel> keep(this);
  _passed = passed();
  _isStopped = true;
  hush();
  _system.remove(*this);
}

void SoundChannel::onDispose() {
  stop();
  EventDispatcher::onDispose();
}

void SoundChannel::sound(double passed) {
  Speaker* speaker = isOver() ? nullptr : _system.speaker();
  // A loop that has come to 7 seconds in a clip of 3 is started at second 1.
  if (speaker) speaker->start({_id, _clip->path(), std::fmod(passed, _clip->seconds()), _loops, loudness()});
}

void SoundChannel::hush() {
  // Asks for the speaker that is there, and doesn't open one just to silence it.
  if (_system._speaker) _system._speaker->stop(_id);
}

SoundGroup::SoundGroup(SoundSystem& system) : _system(system) {}

bool SoundGroup::has(std::string_view key) const {
  return _clips.find(key) != _clips.end();
}

void SoundGroup::add(std::string_view key, Ref<SoundClip> clip) {
  if (!clip) return;
  // Put down for `readLengths`, so that the length is mostly known before the first playing.
  _system._fresh.push_back(clip->path());
  _clips[std::string(key)] = std::move(clip);
}

// While the key is playing and may not overlap, the call is ignored, or with `restart` the old
// channels are stopped first. An unknown key does nothing.
void SoundGroup::play(std::string_view key, const Way& way) {
  auto clip = _clips.find(key);
  if (clip == _clips.end()) return;
  if (!way.overlap && isPlaying(key)) {
    if (!way.restart) return;
    for (const auto& channel : playing(key)) channel->stop();
  }
  Ref<SoundChannel> channel = make<SoundChannel>(_system, clip->second, 0, way.volume, way.loop);
  channel->_group = this;
  channel->_key = key;
  if (!channel->isOver()) _system.begin(std::move(channel));
}

void SoundGroup::playLater(std::string_view key, double seconds, const Way& way) {
  // The key is looked up when the time has come, so its clip can still be added until then. A
  // negative delay means the next update.
  _system._due.push_back({this, std::string(key), _system._clock.seconds() + std::max(seconds, 0.0), way});
}

// An empty key finds the whole group. The result is a list of its own, so callers can stop
// channels while they go through it.
std::vector<Ref<SoundChannel>> SoundGroup::playing(std::string_view key) const {
  std::vector<Ref<SoundChannel>> found;
  for (const auto& channel : _system._channels) {
    if (channel->_group == this && (key.empty() || channel->_key == key)) found.push_back(channel);
  }
  return found;
}

bool SoundGroup::isPlaying(std::string_view key) const {
  return std::any_of(_system._channels.begin(), _system._channels.end(), [&](const auto& channel) {
    return channel->_group == this && channel->_key == key && channel->isPlaying();
  });
}

void SoundGroup::stopAll() {
  for (const auto& channel : playing()) channel->stop();
}

void SoundGroup::pauseAll() {
  for (const auto& channel : playing()) channel->pause();
}

void SoundGroup::resumeAll() {
  for (const auto& channel : playing()) channel->resume();
}

void SoundGroup::setMuted(bool muted) {
  _isMuted = muted;
  tellVolume();
}

void SoundGroup::setVolume(double volume) {
  _volume = volume;
  tellVolume();
}

void SoundGroup::tellVolume() {
  // Sets the same volume again, which makes the channel work out its loudness with the group's new
  // state.
  for (const auto& channel : playing()) channel->setVolume(channel->volume());
}

struct SoundSystem::Reading {
  // A future from `std::async` waits for its thread when it is destroyed, so a reading that is
  // thrown away early holds up whoever does it.
  explicit Reading(std::vector<std::string> paths)
      : end(std::async(std::launch::async, [paths = std::move(paths)] {
          for (const std::string& path : paths) SoundClip::secondsOf(path);
        })) {}
  bool isDone() const { return end.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }

  std::future<void> end;
};

SoundSystem::SoundSystem(Clock& clock) : SoundSystem(clock, nullptr) {}

// A speaker that was handed in is kept for good; the machine's own is opened when needed and
// dropped while the clock is held.
SoundSystem::SoundSystem(Clock& clock, std::unique_ptr<Speaker> speaker)
    : _clock(clock), _speaker(std::move(speaker)), _isMachines(!_speaker) {}

SoundSystem::~SoundSystem() {
  while (!_channels.empty()) _channels.back()->stop();
}

Speaker* SoundSystem::speaker() {
  if (!_speaker && !_clock.isHeld()) _speaker = Speaker::open();
  return _speaker.get();
}

SoundGroup& SoundSystem::group(std::string_view name) {
  auto known = _groups.find(name);
  if (known == _groups.end()) known = _groups.emplace(name, make<SoundGroup>(*this)).first;
  return *known->second;
}

bool SoundSystem::isPlaying(std::string_view key) const {
  return std::any_of(_groups.begin(), _groups.end(),
                     [key](const auto& group) { return group.second->isPlaying(key); });
}

// Even a clip that is missing or can't be played is listed, so the next update ends it with
// `COMPLETE`.
Ref<SoundChannel> SoundSystem::play(Ref<SoundClip> clip, double fromMilliseconds, double volume, bool loops) {
  Ref<SoundChannel> channel =
      make<SoundChannel>(*this, std::move(clip), fromMilliseconds / 1000, volume, loops);
  begin(channel);
  return channel;
}

void SoundSystem::pauseUngrouped() {
  // Sounds in no group that start during the pause run on silently. The group doesn't list such
  // channels, so the loop has to reach them itself.
  group(ungrouped).setVolume(0);
  for (const auto& channel : _channels)
    if (!channel->_group) channel->pause();
}

void SoundSystem::resumeUngrouped() {
  group(ungrouped).setVolume(1);
  for (const auto& channel : _channels) {
    if (channel->_group) continue;
    // For those that began in silence and were not paused. The group's volume must be back at 1 by
    // now, because the loudness is worked out from it.
    channel->setVolume(channel->_volume);
    channel->resume();
  }
}

void SoundSystem::begin(Ref<SoundChannel> channel) {
  _channels.push_back(channel);
  // Finding out its length may have taken a moment, which isn't to be missing from its beginning.
  channel->_since = _clock.seconds();
  channel->sound(channel->_passed);
}

void SoundSystem::remove(const SoundChannel& channel) {
  _channels.erase(std::remove(_channels.begin(), _channels.end(), &channel), _channels.end());
}

void SoundSystem::followSpeaker() {
  if (_isMachines && _clock.isHeld()) _speaker = nullptr;
  if (!_speaker || _speaker->restarts() == _restarts) return;
  _restarts = _speaker->restarts();
  for (const auto& channel : _channels) {
    // Goes on from where the clock says the sound would be. Paused ones are left to `resume`.
    if (!channel->_isPaused) channel->sound(channel->passed());
  }
}

// A few at a time and beside the game: neither the start nor a sound's first playing waits for its file.
void SoundSystem::readLengths() {
  constexpr size_t atATime = 16;
  if (_fresh.empty() || (_reading && !_reading->isDone())) return;
  // The newest come first: 40 fresh paths are read as the last 16, then 16 more, then 8. A new
  // batch waits until the one before is done.
  const auto first = _fresh.end() - static_cast<std::ptrdiff_t>(std::min(_fresh.size(), atATime));
  _reading = std::make_unique<Reading>(std::vector<std::string>(first, _fresh.end()));
  _fresh.erase(first, _fresh.end());
}

void SoundSystem::update() {
  followSpeaker();
  readLengths();

  double now = _clock.seconds() + hair;
  // What is due is taken out of the list before it is played, earliest first. Both steps are
  // stable, so sounds for the same moment start in the order they were asked for.
  auto later =
      std::stable_partition(_due.begin(), _due.end(), [&](const Due& due) { return due.time <= now; });
  std::vector<Due> due(std::make_move_iterator(_due.begin()), std::make_move_iterator(later));
  _due.erase(_due.begin(), later);
  std::stable_sort(due.begin(), due.end(), [](const Due& a, const Due& b) { return a.time < b.time; });
  for (const Due& sound : due) sound.group->play(sound.key, sound.way);

  // Goes through a copy, because `remove` and the listeners can change the list. A listener may
  // also have stopped a later channel, hence the check that follows.
  for (const auto& channel : std::vector<Ref<SoundChannel>>(_channels)) {
    if (channel->_isStopped || channel->_isPaused) continue;
    if (!channel->isOver()) {
      channel->countRounds();
      continue;
    }
    // What is still on its way to the ear rings out by itself.
    channel->_passed = channel->passed();
    // Set before the event, so that a listener that calls `stop` changes nothing and the speaker
    // isn't told to cut the sound off.
    channel->_isStopped = true;
    remove(*channel);
    channel->dispatchEventWith(SoundChannel::COMPLETE);
  }
}

}  // namespace rt
