/*
 * Measures a finished stereo sound in two ways. A walk over the raw frames gathers peak, offset,
 * edges and the energy split by two filters; a second walk weighs the sound for the ear and sums
 * it into 50 ms blocks. Sliding means over those blocks then give both loudness figures, the
 * loudest moment from short windows and the whole from longer, gated ones.
 */
#include "sounds/synth/Meter.h"

#include <algorithm>
#include <cmath>

#include "sounds/synth/Filters.h"

namespace sounds {

namespace {

float decibels(double power) {
  // The floor keeps the logarithm away from zero; 1e-12 is itself -120 dB, so the scale has no
  // jump there.
  return power > 1e-12 ? static_cast<float>(10 * std::log10(power)) : -120;
}

// Energy of each 50 ms as the ear weighs it: less bass, a little more treble.
std::vector<double> weighted(const Stereo& sound) {
  const std::size_t block = sampleRate / 20;
  std::vector<double> energy(sound.size() / block + 1);
  for (const std::vector<float>* channel : {&sound.left, &sound.right}) {
    Biquad shelf = Biquad::shelf(1682, 4, 0.707f), cut = Biquad::highPass(38, 0.5f);
    for (std::size_t i = 0; i < channel->size(); ++i) {
      const double x = cut.next(shelf.next((*channel)[i]));
      energy[i / block] += x * x / static_cast<double>(block);
    }
  }
  return energy;
}

// Windows move on by one block: 10 blocks and a length of 8 give 10 + 1 - 8 = 3 means. With too
// few blocks there is a single window, still divided by the full length.
std::vector<double> windows(const std::vector<double>& blocks, std::size_t length) {
  std::vector<double> means;
  for (std::size_t i = 0; i < std::max<std::size_t>(1, blocks.size() + 1 - std::min(length, blocks.size()));
       ++i) {
    double sum = 0;
    for (std::size_t j = i; j < std::min(i + length, blocks.size()); ++j) sum += blocks[j];
    means.push_back(sum / static_cast<double>(length));
  }
  return means;
}

float gated(const std::vector<double>& blocks) {
  const std::vector<double> means = windows(blocks, 8);
  float floor = -70;
  // The first pass drops near silence; the second keeps what lies within 10 dB of the first
  // result, so pauses don't pull the level down.
  for (int pass = 0; pass < 2; ++pass) {
    double sum = 0;
    int count = 0;
    for (const double mean : means) {
      if (decibels(mean) - 0.69f > floor) sum += mean, ++count;
    }
    if (count == 0) return -70;
    const float level = decibels(sum / count) - 0.69f;
    if (pass == 1) return level;
    floor = level - 10;
  }
  return floor;
}

}  // namespace

Measure measure(const Stereo& sound) {
  Measure m;
  const std::size_t frames = sound.size();
  m.seconds = static_cast<float>(frames) / sampleRate;
  if (frames < 2) return m;
  float peak = 0;
  double sum = 0, all = 0, rate = 0, sharp = 0, above = 0;
  for (const std::vector<float>* channel : {&sound.left, &sound.right}) {
    const std::vector<float>& x = *channel;
    Biquad high = Biquad::highPass(6000, 0.707f), phone = Biquad::highPass(300, 0.707f);
    double channelSum = 0;
    for (std::size_t i = 0; i < frames; ++i) {
      peak = std::max(peak, std::abs(x[i]));
      channelSum += x[i];
      all += x[i] * x[i];
      const double h = high.next(x[i]);
      sharp += h * h;
      const double p = phone.next(x[i]);
      above += p * p;
      if (i == 0) continue;
      const double step = x[i] - x[i - 1];
      rate += step * step;
    }
    // Taken per channel, so that opposite shifts left and right can't cancel.
    sum = std::max(sum, std::abs(channelSum));
    m.start = std::max(m.start, std::abs(x.front()));
    m.end = std::max(m.end, std::abs(x.back()));
    m.seam = std::max(m.seam, std::abs(x.front() - x.back()));
  }
  const double steps = std::sqrt(rate / (2 * static_cast<double>(frames)));
  m.peak = decibels(peak * peak);
  m.offset = static_cast<float>(sum / static_cast<double>(frames));
  m.seam = steps > 0 ? static_cast<float>(m.seam / steps) : 0;
  // For a sine, the usual step over the usual height is about its turn per frame in radians, which
  // the sample rate makes hertz.
  m.centre = static_cast<float>(std::sqrt(rate / std::max(all, 1e-12)) * sampleRate / 6.2832);
  m.sharp = static_cast<float>(sharp / std::max(all, 1e-12));
  m.deep = 1 - static_cast<float>(above / std::max(all, 1e-12));
  const std::vector<double> blocks = weighted(sound);
  const std::vector<double> means = windows(blocks, 4);
  m.loudest = decibels(*std::max_element(means.begin(), means.end())) - 0.69f;
  m.whole = gated(blocks);
  return m;
}

}  // namespace sounds
