/*
 * Hands out 16-bit samples from a file through libsndfile, or from a sound already in memory.
 * `read` fills the caller's buffer by calling `readOn` and goes back to the start for loops, while
 * `_next` keeps the frame that comes next. A rate of 0 marks a sound that can't be played.
 */
#include "runtime/sound/Decoder.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace rt {

Decoder::Decoder(const std::string& path) {
  SF_INFO facts{};
  SNDFILE* file = sf_open(path.c_str(), SFM_READ, &facts);
  // Kept before the checks, so that the destructor also closes a file that is turned down.
  _file = file;
  // The speaker takes one or two channels.
  if (!file || facts.frames <= 0 || facts.samplerate <= 0 || facts.channels < 1 || facts.channels > 2) return;
  _rate = facts.samplerate;
  _channels = facts.channels;
  _frames = facts.frames;
}

// The data counts the samples of both channels: 88200 of them in stereo are 44100 frames.
Decoder::Decoder(std::shared_ptr<const Samples> samples)
    : _samples(std::move(samples)),
      _rate(_samples->rate),
      _channels(_samples->channels),
      _frames(static_cast<int64_t>(_samples->data.size()) / std::max(_channels, 1)) {}

Decoder::~Decoder() {
  if (_file) sf_close(static_cast<SNDFILE*>(_file));
}

void Decoder::seek(double seconds) {
  if (!_rate) return;
  auto frame = static_cast<int64_t>(std::max(seconds, 0.0) * _rate);
  // Twelve seconds into a loop of ten is second 2; without a loop it is the end. So `setLoop` has
  // to come before `seek`.
  rewind(_loops ? frame % _frames : std::min(frame, _frames));
}

void Decoder::rewind(int64_t frame) {
  if (_file) sf_seek(static_cast<SNDFILE*>(_file), frame, SEEK_SET);
  _next = frame;
}

size_t Decoder::read(int16_t* out, size_t frames) {
  size_t filled = 0;
  bool isStuck = !_rate;
  while (filled < frames && !isStuck) {
    // A short loop can go round several times in one call: 1000 frames from a loop of 300 come as
    // 300, 300, 300 and 100.
    size_t got = readOn(out + filled * static_cast<size_t>(_channels), frames - filled);
    filled += got;
    if (got > 0) continue;
    // A file that is cut short may hold nothing at all.
    isStuck = !_loops || _next == 0;
    if (!isStuck) rewind(0);
  }
  return filled;
}

size_t Decoder::readOn(int16_t* out, size_t frames) {
  frames = std::min(frames, static_cast<size_t>(_frames - _next));
  size_t count = frames * static_cast<size_t>(_channels);
  if (_samples) {
    std::memcpy(out, _samples->data.data() + _next * _channels, count * sizeof(int16_t));
  } else {
    _scratch.resize(count);
    sf_count_t got =
        sf_readf_float(static_cast<SNDFILE*>(_file), _scratch.data(), static_cast<sf_count_t>(frames));
    frames = got > 0 ? static_cast<size_t>(got) : 0;
    count = frames * static_cast<size_t>(_channels);
    // Decoded music can reach a little above full volume, where whole numbers would wrap into a crack.
    std::transform(
        _scratch.begin(), _scratch.begin() + static_cast<std::ptrdiff_t>(count), out,
        [](float sample) { return static_cast<int16_t>(std::lrint(std::clamp(sample, -1.f, 1.f) * 32767)); });
  }
  // Moves on by what was really decoded, which can be less than was asked for.
  _next += static_cast<int64_t>(frames);
  return frames;
}

}  // namespace rt
