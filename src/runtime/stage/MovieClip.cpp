/*
 * Turns passed time into a frame number and shows that frame's texture. The time within the round
 * leads: advance() adds to it, wraps or ends it and derives the frame, while setCurrentFrame()
 * goes the other way and sets the time from the frame. The rate must be set before the frames, as
 * that conversion uses it.
 */
#include "runtime/stage/MovieClip.h"

#include <algorithm>
#include <cmath>

namespace rt {

const Class& MovieClip::type() {
  static const Class& type =
      Class::define<MovieClip>("rt.MovieClip", Image::type())
          .constructor<std::vector<Ref<Texture>>, double>()
          .property<&MovieClip::rate, &MovieClip::setRate>("fps")
          .property<&MovieClip::isLooping, &MovieClip::setLooping>("loop")
          .property<&MovieClip::frameCount>("numFrames")
          .property<&MovieClip::currentFrame, &MovieClip::setCurrentFrame>("currentFrame");
  return type;
}
RT_CLASS(MovieClip)

MovieClip::MovieClip(std::vector<Ref<Texture>> frames, double rate) : _rate(std::max(rate, 0.0)) {
  setFrames(std::move(frames));
}

void MovieClip::setFrames(std::vector<Ref<Texture>> frames) {
  _frames = std::move(frames);
  stop();
  play();
}

void MovieClip::play() {
  // From the start again, when it had ended.
  if (!_isLooping && _rate > 0 && _time >= frameCount() / _rate) _time = 0;
  _isPlaying = true;
}

void MovieClip::stop() {
  _isPlaying = false;
  setCurrentFrame(0);
}

void MovieClip::setRate(double rate) {
  rate = std::max(rate, 0.0);
  // Keeps the frame in place: frame 6 lies at 0.5 seconds at rate 12, and at 0.25 at rate 24.
  if (rate > 0 && _rate > 0) _time *= _rate / rate;
  _rate = rate;
}

void MovieClip::setCurrentFrame(int frame) {
  frame = std::clamp(frame, 0, std::max(0, frameCount() - 1));
  _time = _rate > 0 ? frame / _rate : 0;
  show(frame);
}

void MovieClip::show(int frame) {
  _frame = frame;
  if (frame < frameCount()) setTexture(_frames[static_cast<size_t>(frame)]);
}

void MovieClip::advance(double seconds) {
  if (!_isPlaying || _frames.empty() || _rate <= 0) return;
  const double round = frameCount() / _rate;
  _time += seconds;
  const bool isOver = _time >= round - 1e-9;
  if (isOver && _isLooping) _time = std::max(0.0, std::fmod(_time, round));
  // The time rests at the very end, by which play() knows that it must start over.
  if (isOver && !_isLooping) _time = round, _isPlaying = false;
  // Rounding must not hold a frame back that is just due.
  show(std::min(static_cast<int>(_time * _rate + 1e-6), frameCount() - 1));
  // Sent last, so that a listener may call play() or setFrames() without this step undoing it.
  if (isOver) dispatchEventWith("complete");
}

}  // namespace rt
