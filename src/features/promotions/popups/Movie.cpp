#include "features/promotions/popups/Movie.h"

#include <algorithm>

namespace match::promotions {

void Movie::onCreated() {
  Image::onCreated();
  on<&Movie::onEnterFrame>("enterFrame", *this);
}

void Movie::gotoAndStop(int frame) {
  _isPlaying = false;
  _time = 0;
  _frame = std::clamp(frame, 1, totalFrames());
  setTexture(_content->frames()[static_cast<size_t>(_frame - 1)]);
}

void Movie::gotoAndPlay(int frame) {
  gotoAndStop(frame);
  _isPlaying = true;
}

// It begins anew after its end, until somebody stops it. Whoever waits for the last frame sees it, however
// few pictures there are.
void Movie::onEnterFrame(rt::Event& event) {
  if (!_isPlaying) return;
  const double time = _time + event.data().number() * FRAME_RATE;
  const int due = static_cast<int>(time);
  if (due > 0) gotoAndPlay(_frame < totalFrames() ? std::min(_frame + due, totalFrames()) : 1);
  _time = time - due;
}

}  // namespace match::promotions
