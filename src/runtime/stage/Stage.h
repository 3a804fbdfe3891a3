#pragma once

#include "runtime/core/Clock.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Touch.h"

namespace rt {

// A key that went down, heard by the stage as "keyDown". What usually follows it, such as leaving the app
// with the back key, stays out when a listener refuses it.
class KeyEvent : public Event {
 public:
  explicit KeyEvent(std::string key, bool ctrl = false, bool shift = false)
      : Event("keyDown"), _key(std::move(key)), _ctrl(ctrl), _shift(shift) {}

  // "Back", "Enter", "Escape", "Up", "A" …
  const std::string& key() const { return _key; }
  bool isCtrl() const { return _ctrl; }
  bool isShift() const { return _shift; }
  void preventDefault() { _prevented = true; }
  bool isDefaultPrevented() const { return _prevented; }

 private:
  std::string _key;
  bool _ctrl, _shift, _prevented = false;
};

// The root of everything that is seen. It measures in points of its own, whatever the screen's size: the
// short side has 640 of them, or the long side 960 where the screen is wider than 2 to 3. Sends "resize" with
// the new width and height, "enterFrame" to whoever listens on the stage, the touches, "keyDown" (see
// KeyEvent), "textInput" with what the keys write, and "rightClick".
class Stage : public Container {
 public:
  explicit Stage(Clock& clock);
  ~Stage() override;
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  double stageWidth() const { return _size.x; }
  double stageHeight() const { return _size.y; }
  // The size in points for a screen of so many pixels.
  static Point sizeFor(double width, double height);
  // Half as large, there are twice as many points each way: for tools, which need more room than a game.
  double pointSize() const { return _pointSize; }
  void setPointSize(double size);
  // Pixels a point.
  double contentScale() const { return _size.x > 0 ? _pixels.x / _size.x : 1; }

  // A second root, drawn last and measured in pixels. Presses on what it holds never reach the stage.
  Container& front() const { return *_front; }

  // False while the player is elsewhere. Whoever works at each "enterFrame" can ask.
  bool isActive() const { return _isActive; }
  void setActive(bool active);

  // From the window. All places are in pixels. A new size is told at once, or when the player comes back.
  void resize(int width, int height);
  // One finger counts, the first on something that listens: while it is down, others do nothing. But one that
  // only rests somewhere, as the thumb that holds the phone does, gives way to the next.
  void touch(TouchPhase phase, Point pixel, int finger = 0);
  // The system took the finger away, or the stage has got another size.
  void cancelTouch();
  // The pointer left the window.
  void endHover();
  // Whatever lies under the pointer says at each touch that it can be pressed; the pointer is a hand then.
  void showHand() { _hasHand = true; }
  bool hasHand() const { return _hasHand; }
  // False when a listener refused what usually follows.
  bool key(KeyEvent& event);

  void enterFrame(double seconds);
  // False when the picture is the same as at the last call.
  bool drawFrame(Painter& painter);

 protected:
  Stage* ownStage() const override { return const_cast<Stage*>(this); }
  void onDispose() override;

 private:
  class Front;

  void fit();
  bool givesWay() const;
  void aim(Touch& touch, Point pixel);
  void send(Touch& touch);
  void leave(Touch& touch, const std::vector<Weak<DisplayObject>>& path);

  Clock& _clock;
  Point _size, _pixels;
  double _pointSize = 1;
  Ref<Container> _front;
  Ref<Touch> _touch;  // while a finger is down
  Ref<Touch> _hover;
  int _finger = 0;
  int _lastId = 0;
  Point _touchStart;
  double _touchBegan = 0;
  bool _touchIsFresh = false, _touchIsHeard = false, _touchHasMoved = false;
  bool _hasHand = false, _isActive = true;
};

}  // namespace rt
