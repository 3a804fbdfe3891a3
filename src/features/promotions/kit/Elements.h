#pragma once

#include "features/promotions/kit/Image.h"
#include "features/promotions/popups/Assets.h"
#include "runtime/controls/Button.h"

namespace match::popup {

// Words on paper of one colour, on a picture, or on nothing.
class Text : public DynamicContent {
 public:
  using DynamicContent::DynamicContent;
  void init() override;
  void setText(const std::string& text) { _words->setText(text); }

 private:
  rt::Ref<promotions::Text> _words;
};

// Has a picture for each of its states, at least the first, or a shape with a text. The others join when they
// have come.
class Button : public DynamicContent {
 public:
  using DynamicContent::DynamicContent;
  void init() override;

 private:
  enum Face { NORMAL, OVER, HIT };
  class Press;
  void load(Face face, const char* key);
  void draw(const rt::Value& look);
  void show(const std::string& state);

  rt::Ref<rt::Button> _press;
  rt::Ref<rt::DisplayObject> _faces[3];
};

// Counts down while it's seen, in its description, so that whoever shows that again goes on where it was.
class Timer : public DynamicContent {
 public:
  using DynamicContent::DynamicContent;
  void init() override;
  // In seconds.
  int getTimeLeft() const;

 protected:
  void onDispose() override;

 private:
  void addTexts();
  rt::Ref<Text> addText(const char* key);
  void start();
  void stop();
  void tick();
  void showTime(int time);
  double now() const;

  rt::Ref<Text> _shared, _hour, _minute, _second;
  rt::Timers::Id _ticks = 0;
  bool _isRunning = false;
};

}  // namespace match::popup
