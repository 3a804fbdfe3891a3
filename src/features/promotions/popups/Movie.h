#pragma once

#include "features/promotions/popups/Content.h"
#include "runtime/stage/Image.h"

namespace match::promotions {

// Shows the frames of a file. They count from 1.
class Movie : public rt::Image {
 public:
  // In frames a second, where nobody says otherwise.
  static constexpr double FRAME_RATE = 30;

  explicit Movie(rt::Ref<Content> content) : Image(content->texture()), _content(std::move(content)) {}

  int totalFrames() const { return static_cast<int>(_content->frames().size()); }
  int currentFrame() const { return _frame; }
  bool isPlaying() const { return _isPlaying; }
  void play() { _isPlaying = true; }
  void stop() { _isPlaying = false; }
  // The nearest that there is.
  void gotoAndStop(int frame);
  void gotoAndPlay(int frame);

 protected:
  void onCreated() override;

 private:
  void onEnterFrame(rt::Event& event);

  const rt::Ref<Content> _content;
  int _frame = 1;
  bool _isPlaying = false;
  double _time = 0;
};

}  // namespace match::promotions
