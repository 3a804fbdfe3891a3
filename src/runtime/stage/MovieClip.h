#pragma once

#include <vector>

#include "runtime/motion/FrameClock.h"
#include "runtime/stage/Image.h"

namespace rt {

// Shows one texture after another while it is on a frame clock. Sends "complete" when its last frame has had
// its time, in every round.
class MovieClip : public Image, public Animated {
 public:
  // `rate` is frames a second.
  explicit MovieClip(std::vector<Ref<Texture>> frames = {}, double rate = 12);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  void play();
  void pause() { _isPlaying = false; }
  // Back to the first frame.
  void stop();
  bool isPlaying() const { return _isPlaying; }
  bool isLooping() const { return _isLooping; }
  void setLooping(bool looping) { _isLooping = looping; }
  double rate() const { return _rate; }
  void setRate(double rate);
  int frameCount() const { return static_cast<int>(_frames.size()); }
  int currentFrame() const { return _frame; }
  void setCurrentFrame(int frame);
  void setFrames(std::vector<Ref<Texture>> frames);

  void advance(double seconds) override;

 private:
  void show(int frame);

  std::vector<Ref<Texture>> _frames;
  double _rate, _time = 0;  // the time within the round
  int _frame = 0;
  bool _isPlaying = true, _isLooping = true;
};

}  // namespace rt
