#include "sounds/synth/Render.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "sounds/synth/Filters.h"
#include "sounds/synth/Meter.h"
#include "sounds/synth/Space.h"
#include "sounds/synth/Voice.h"

namespace sounds {

namespace {

constexpr float effectPeak = -3;  // room for a few at once
constexpr float musicPeak = -1.5f;

// What rings past the end of a loop is heard at its beginning.
void wrap(Stereo& sound, std::size_t length) {
  for (std::vector<float>* channel : {&sound.left, &sound.right}) {
    std::vector<float>& x = *channel;
    for (std::size_t i = length; i < x.size(); ++i) x[i % length] += x[i];
    x.resize(length);
  }
}

// Takes away rumble and any shift of the wave; a loop is run through twice for a seamless start.
void clean(Stereo& sound, bool loop) {
  for (std::vector<float>* channel : {&sound.left, &sound.right}) {
    Biquad cut = Biquad::highPass(32, 0.7f);
    if (loop) {
      for (const float x : *channel) cut.next(x);
    }
    for (float& x : *channel) x = cut.next(x);
  }
}

// Lowers the few strokes that stand out, softly enough not to be heard: the gain at each moment is the mean
// of what its neighbourhood can bear.
void tame(Stereo& sound, float ceiling, bool loop) {
  constexpr std::ptrdiff_t reach = sampleRate / 25;
  const auto frames = static_cast<std::ptrdiff_t>(sound.size());
  const auto bearable = [&](std::ptrdiff_t i) {
    if (!loop && (i < 0 || i >= frames)) return 1.f;
    const auto at = static_cast<std::size_t>((i % frames + frames) % frames);
    return std::min(1.f, ceiling / std::max({std::abs(sound.left[at]), std::abs(sound.right[at]), 1e-6f}));
  };
  std::deque<std::pair<std::ptrdiff_t, float>> lowest;  // of the last `reach` frames, rising
  std::deque<float> window;
  std::vector<float> gains;
  double sum = 0;
  for (std::ptrdiff_t i = -reach; i < frames + reach; ++i) {
    const float gain = bearable(i);
    while (!lowest.empty() && lowest.back().second >= gain) lowest.pop_back();
    lowest.emplace_back(i, gain);
    if (lowest.front().first <= i - reach) lowest.pop_front();
    window.push_back(lowest.front().second);
    sum += window.back();
    if (window.size() > static_cast<std::size_t>(reach)) sum -= window.front(), window.pop_front();
    if (i >= reach - 1) gains.push_back(static_cast<float>(sum / static_cast<double>(reach)));
  }
  for (std::size_t i = 0; i < sound.size(); ++i) {
    sound.left[i] *= gains[i];
    sound.right[i] *= gains[i];
  }
}

// Cuts the silence after the last audible moment and closes softly.
void trim(Stereo& sound) {
  float peak = 0;
  for (std::size_t i = 0; i < sound.size(); ++i) {
    peak = std::max({peak, std::abs(sound.left[i]), std::abs(sound.right[i])});
  }
  std::size_t end = sound.size();
  while (end > 1 && std::max(std::abs(sound.left[end - 1]), std::abs(sound.right[end - 1])) < peak * 0.002f)
    --end;
  sound.resize(end);
  const std::size_t fade = std::min<std::size_t>(end, sampleRate / 50);
  for (std::size_t i = 0; i < fade; ++i) {
    const float level = static_cast<float>(i) / static_cast<float>(fade);
    sound.left[end - 1 - i] *= level;
    sound.right[end - 1 - i] *= level;
  }
}

}  // namespace

Stereo render(const Clip& clip) {
  Stereo sound;
  std::uint32_t seed = 1;
  for (const Event& event : clip.events) play(*event.instrument, event.note, seed += 40, sound);
  const bool loop = clip.loop > 0;
  if (loop) wrap(sound, static_cast<std::size_t>(std::lround(clip.loop * sampleRate)));
  if (clip.echo > 0) addEcho(sound, clip.echo, clip.echoShare, loop);
  if (clip.room > 0) addRoom(sound, clip.room, clip.roomShare, loop);
  if (!clip.wide) {
    for (std::size_t i = 0; i < sound.size(); ++i) {
      sound.left[i] = sound.right[i] = 0.5f * (sound.left[i] + sound.right[i]);
    }
  }
  clean(sound, loop);
  if (!loop) trim(sound);
  const Measure m = measure(sound);
  sound.scale(std::pow(10.f, (clip.loudness - (clip.music ? m.whole : m.loudest)) / 20));
  tame(sound, std::pow(10.f, (clip.music ? musicPeak : effectPeak) / 20), loop);
  return sound;
}

std::string faultOf(const Clip& clip, const Stereo& sound) {
  const Measure m = measure(sound);
  if (m.peak > -0.5f) return "clips";
  if (m.loudest < -60) return "is silent";
  if (m.offset > 0.002f) return "isn't centred on zero";
  if (clip.loop > 0) return m.seam > 12 ? "jumps where the loop begins again" : "";
  if (m.start > 0.05f) return "starts with a click";
  if (m.end > 0.01f) return "breaks off with a click";
  return "";
}

}  // namespace sounds
