/*
 * Builds one note of an instrument and adds it to the mix. play() has sing() make a separate voice
 * for each layer, from an oscillator or, for strings, from pluck(), then shaped by filters and an
 * envelope; mix() places the voices in a stereo buffer of the note's own. The body's resonances
 * and the pan act on that buffer as a whole, before it joins `out` at the note's time. Oscillators
 * and filters carry state from frame to frame, so the frames must be made in order.
 */
#include "sounds/synth/Voice.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sounds/synth/Filters.h"

namespace sounds {

namespace {

constexpr float silence = 6.9f;  // e^-6.9 is 60 dB down
constexpr float turn = 2 * std::numbers::pi_v<float>;
constexpr int filterStep = 16;  // frames between two looks at a moving cutoff

float semitones(float n) {
  return std::exp2(n / 12);
}

// Seconds that a layer sounds, its last breath included.
float durationOf(const Layer& layer, float decay, float length) {
  const float rings = layer.attack + layer.hold + decay * 1.1f;
  if (layer.release <= 0) return rings;
  const float held = length + layer.release * 1.1f;
  return layer.sustain > 0 ? held : std::min(rings, held);
}

// Refers to its layer, which must outlive it. The release multiplies whatever level is reached, so
// a note let go in its attack or decay goes on without a jump.
class Envelope {
 public:
  Envelope(const Layer& layer, float decay, float length) : _layer(layer), _decay(decay), _length(length) {}

  float at(float t) const {
    float level = 1;
    if (t < _layer.attack) {
      const float x = t / _layer.attack;
      level = x * x * (3 - 2 * x);
    } else if (t > _layer.attack + _layer.hold) {
      const float fall = std::exp(-silence * (t - _layer.attack - _layer.hold) / _decay);
      level = _layer.sustain + (1 - _layer.sustain) * fall;
    }
    if (_layer.release > 0 && t > _length) level *= std::exp(-silence * (t - _length) / _layer.release);
    return level;
  }

 private:
  const Layer& _layer;
  float _decay;
  float _length;
};

// Takes the corner off the jump of a saw or pulse, which would fold back as a harsh whine.
float smoothStep(float phase, float step) {
  // Touches just the frames within one step of the jump. At phase 0 it gives -1, so a saw there is
  // 2 * 0 - 1 + 1 = 0, half way through its jump.
  if (phase < step) {
    const float x = phase / step;
    return x + x - x * x - 1;
  }
  if (phase > 1 - step) {
    const float x = (phase - 1) / step;
    return x * x + x + x + 1;
  }
  return 0;
}

// Phases are counted in turns from 0 to 1 and carried on, so a change of pitch bends the wave
// without a break.
class Oscillator {
 public:
  Oscillator(const Layer& layer, std::uint32_t seed) : _layer(layer), _noise(seed) {}

  float next(float hertz, float t) {
    const float step = hertz / sampleRate;
    float value = 0;
    switch (_layer.wave) {
      case Wave::sine:
        value = std::sin(turn * _phase);
        break;
      case Wave::triangle:
        value = _phase < 0.25f ? 4 * _phase : _phase < 0.75f ? 2 - 4 * _phase : 4 * _phase - 4;
        break;
      case Wave::saw:
        value = 2 * _phase - 1 - smoothStep(_phase, step);
        break;
      case Wave::pulse: {
        float other = _phase + 1 - _layer.width;
        if (other >= 1) other -= 1;
        value = (_phase < _layer.width ? 1.f : -1.f) + smoothStep(_phase, step) - smoothStep(other, step);
        // Takes out the mean: a width of 0.25 is up a quarter and down three, so its middle of
        // -0.5 goes to zero.
        value -= 2 * _layer.width - 1;
        break;
      }
      case Wave::bell: {
        const float index = _layer.modIndex * std::exp(-silence * t / _layer.modDecay);
        value = std::sin(turn * _phase + index * std::sin(turn * _modPhase));
        _modPhase += step * _layer.modRatio;
        _modPhase -= std::floor(_modPhase);
        break;
      }
      case Wave::noise:
        value = _noise.next();
        break;
      case Wave::string:
        break;  // a string is a model of its own, see pluck()
    }
    _phase += step;
    _phase -= std::floor(_phase);
    return value;
  }

 private:
  const Layer& _layer;
  Noise _noise;
  float _phase = 0;
  float _modPhase = 0;
};

// A plucked string: a burst of noise that travels along the string and loses its edge on every way back.
std::vector<float> pluck(const Layer& layer, float hertz, float decay, std::size_t frames) {
  const float period = sampleRate / hertz;
  const float damping = 0.5f * (1 - 0.85f * layer.bright);
  // The way round must last one period: the line holds whole frames, the damping filter delays by
  // about `damping`, the all-pass by `rest`. A period of 100.5 with bright 0.5 gives 100 + 0.2875
  // + 0.2125. Leaving out the last two would put high strings out of tune.
  const float whole = std::floor(period - damping - 0.2f);
  const float rest = period - damping - whole;
  const float allpass = (1 - rest) / (1 + rest);
  // A string goes round hertz * decay times within its decay, which adds up to 10^-3, or 60 dB.
  const float keep = std::pow(10.f, -3 / (hertz * decay));

  const auto size = std::max<std::size_t>(2, static_cast<std::size_t>(whole));
  std::vector<float> line(size);
  Noise noise(77);
  const float soft = 0.15f + 0.8f * layer.bright;
  float held = 0;
  for (int warm = 0; warm < 8; ++warm) held += soft * (noise.next() - held);
  for (float& x : line) {
    held += soft * (noise.next() - held);
    x = held;
  }
  // A pluck at a share of the length silences the harmonics that have a knot there.
  std::vector<float> burst = line;
  // A pick of 0.5 takes away the even harmonics, which repeat after half the line.
  const auto knot = static_cast<std::size_t>(layer.pick * static_cast<float>(size));
  float loudest = 1e-6f;
  for (std::size_t i = 0; i < size; ++i) {
    line[i] = burst[i] - burst[(i + size - knot) % size];
    loudest = std::max(loudest, std::abs(line[i]));
  }

  std::vector<float> out(frames);
  std::size_t at = 0;
  float lastIn = 0, lastDamped = 0, lastOut = 0;
  for (float& y : out) {
    const float x = line[at];
    y = x / loudest;
    const float damped = keep * ((1 - damping) * x + damping * lastIn);
    lastIn = x;
    lastOut = allpass * (damped - lastOut) + lastDamped;
    lastDamped = damped;
    line[at] = lastOut;
    at = (at + 1) % size;
  }
  return out;
}

// What noise loses in a narrow band, so that its level says how loud it is wherever the band lies.
float bandGain(float hertz, float focus) {
  // Narrower or lower bands let less noise through and are raised more: four times the pitch
  // halves the gain.
  return std::sqrt(sampleRate * focus / (3.14f * hertz));
}

// tune() and next() test the same fields, so a filter the layer doesn't ask for is neither set nor
// fed. State runs on between tunings.
struct Filters {
  StateFilter low, high, band, tuned;
  float bandLevel = 1, tunedLevel = 1;

  void tune(const Layer& layer, float share, float hertz) {
    if (layer.low.set()) low.tune(layer.low.at(share), layer.focus);
    if (layer.high.set()) high.tune(layer.high.at(share), layer.focus);
    if (layer.band.set()) {
      band.tune(layer.band.at(share), layer.focus);
      bandLevel = bandGain(layer.band.at(share), layer.focus);
    }
    if (layer.tuned > 0) {
      tuned.tune(hertz, layer.tuned);
      tunedLevel = bandGain(hertz, layer.tuned);
    }
  }

  float next(const Layer& layer, float x) {
    if (layer.tuned > 0) tuned.feed(x), x = tuned.band() * tunedLevel;
    if (layer.band.set()) band.feed(x), x = band.band() * bandLevel;
    if (layer.low.set()) low.feed(x), x = low.low();
    if (layer.high.set()) high.feed(x), x = high.high();
    return x;
  }
};

std::vector<float> sing(const Layer& layer, const Note& note, float decay, float cents, std::uint32_t seed) {
  const float from = layer.hertz > 0 ? layer.hertz : note.from * layer.ratio;
  const float to = layer.hertz > 0 ? layer.hertz : note.to * layer.ratio;
  const float seconds = durationOf(layer, decay, note.length);
  const auto frames = static_cast<std::size_t>(seconds * sampleRate);
  if (std::max(from, to) > sampleRate * 0.42f && layer.wave != Wave::noise) return {};

  std::vector<float> out;
  // A string keeps its first pitch: glide, slide and vibrato reach only its filters.
  if (layer.wave == Wave::string) out = pluck(layer, from * semitones(cents / 100), decay, frames);
  out.resize(frames);

  // A string fades in its own loop, so the envelope's decay is made too long to matter.
  const Envelope envelope(layer, layer.wave == Wave::string ? 1e9f : decay, note.length);
  const float sweepTime = layer.release > 0 ? note.length : layer.attack + layer.hold + decay * 0.6f;
  Oscillator oscillator(layer, seed);
  Filters filters;
  float hertz = from;
  for (std::size_t i = 0; i < frames; ++i) {
    const float t = static_cast<float>(i) / sampleRate;
    if (i % filterStep == 0) {
      const float share = std::min(1.f, t / std::max(sweepTime, 0.001f));
      const float glide = std::min(1.f, t / std::max(note.length, 0.001f));
      float bend = cents / 100;
      // At `slideTime` e^-3 is left, 5%: an octave's slide is then 0.6 semitones off.
      if (layer.slide != 0) bend += layer.slide * std::exp(-3 * t / layer.slideTime);
      if (layer.vibrato > 0) {
        bend += layer.vibrato * std::min(1.f, t * 4) * std::sin(turn * layer.vibratoRate * t);
      }
      // Glides by ratio, as the ear hears pitch: halfway from 220 to 440 is 311.
      hertz = from * std::pow(to / from, glide * glide * (3 - 2 * glide)) * semitones(bend);
      filters.tune(layer, share, hertz);
    }
    const float x = layer.wave == Wave::string ? out[i] : oscillator.next(hertz, t);
    float level = envelope.at(t);
    if (layer.tremolo > 0)
      level *= 1 - layer.tremolo * (0.5f - 0.5f * std::cos(turn * layer.tremoloRate * t));
    out[i] = filters.next(layer, x) * level;
  }
  // Whatever still sounds at the end leaves within five milliseconds.
  const std::size_t fade = std::min<std::size_t>(frames, sampleRate / 200);
  for (std::size_t i = 0; i < fade; ++i)
    out[frames - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
  return out;
}

void mix(const std::vector<float>& voice, std::size_t at, float gain, float pan, Stereo& out) {
  if (out.size() < at + voice.size()) out.resize(at + voice.size());
  // Equal power, scaled so that the centre leaves both sides at 1 and a far side reaches 1.41.
  const float angle = (std::clamp(pan, -1.f, 1.f) + 1) * std::numbers::pi_v<float> / 4;
  const float left = gain * std::cos(angle) * std::numbers::sqrt2_v<float>;
  const float right = gain * std::sin(angle) * std::numbers::sqrt2_v<float>;
  for (std::size_t i = 0; i < voice.size(); ++i) {
    out.left[at + i] += left * voice[i];
    out.right[at + i] += right * voice[i];
  }
}

}  // namespace

float Sweep::at(float share) const {
  // Even steps by ratio: halfway through "400>3000" is about 1095. Both ends must be above zero.
  return from * std::pow(to / from, share);
}

void play(const Instrument& instrument, const Note& note, std::uint32_t seed, Stereo& out) {
  // With a track of 0.5, a note two octaves above 261.6 rings half as long. Layers with a pitch of
  // their own are exempt.
  const float tracked = std::pow(std::max(note.from, 30.f) / 261.6f, -instrument.track);
  Stereo sound;
  for (const Layer& layer : instrument.layers) {
    const float decay = layer.decay * (layer.hertz > 0 ? 1 : tracked);
    const auto at = static_cast<std::size_t>(layer.delay * sampleRate);
    if (layer.spread > 0) {
      // Two copies, each half the spread off pitch and with a seed of its own, so that noise
      // differs between the sides.
      mix(sing(layer, note, decay, layer.spread / 2, seed), at, layer.level * 0.7f, -0.7f, sound);
      mix(sing(layer, note, decay, -layer.spread / 2, seed + 1), at, layer.level * 0.7f, 0.7f, sound);
    } else {
      mix(sing(layer, note, decay, 0, seed), at, layer.level, 0, sound);
    }
    // Two seeds per layer, spread or not; render() moves on by 40 per note, enough for 20 layers.
    seed += 2;
  }
  for (const Resonance& r : instrument.body) {
    Biquad left = Biquad::peak(r.hertz, r.gain, r.focus), right = left;
    for (float& x : sound.left) x = left.next(x);
    for (float& x : sound.right) x = right.next(x);
  }
  const float pan = std::clamp(instrument.pan + note.pan, -1.f, 1.f);
  const float angle = (pan + 1) * std::numbers::pi_v<float> / 4;
  // A balance, not a move: the sides are scaled, and nothing crosses over.
  for (float& x : sound.left) x *= std::cos(angle) * std::numbers::sqrt2_v<float>;
  for (float& x : sound.right) x *= std::sin(angle) * std::numbers::sqrt2_v<float>;
  out.add(sound, static_cast<std::size_t>(std::max(0.f, note.time) * sampleRate),
          note.level * std::pow(10.f, instrument.gain / 20));
}

}  // namespace sounds
