#pragma once

#include <functional>

#include "runtime/controls/PopupLayer.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/Container.h"

namespace rt {

// The life of a popup, from its opening to its end and as often as it is wanted: it goes onto the layer,
// builds its content, moves in, and after a while moves out, leaves the layer and lets its content go.
//
// Whoever closes it, and however often, it ends once, in this order: off the layer, `onLeave`, release, the
// action or else `onExitCallback`, `onClosed`, the closed callback. One that is taken off the layer ends in
// the same way, and so does one that can't be built, but without `onExitCallback`. From its first close on it
// takes no touches, and a finger that lies on it presses nothing any more.
class Popup : public Container {
 public:
  using Call = std::function<void()>;
  // Starts what moves the popup, hands `ended` to the tween that counts and answers that tween. None, or a
  // tween that isn't under way, ends at once; so does one that is killed.
  using Motion = std::function<Tween(Popup& popup, Call ended)>;

  static const Class& type();
  const Class& classInfo() const override { return type(); }

  struct Opening {
    Motion motion = {};
    Call opened = {};  // when it has moved in
    Call closed = {};  // when it couldn't be built
    PopupLayer::Place place = {};
  };
  // False when it is open already, or couldn't be built.
  bool open(PopupLayer& layer, const Opening& opening);
  bool open(PopupLayer& layer) { return open(layer, Opening()); }
  struct Closing {
    Motion motion = {};
    Call action = {};
    Call closed = {};
  };
  // False when it isn't open, or closes already.
  bool close(const Closing& closing);
  bool close() { return close(Closing()); }

  bool isOpen() const { return _state != State::away; }
  // While it moves in or out.
  bool isOpening() const { return _state == State::opening; }
  bool isClosing() const { return _state == State::closing; }
  PopupLayer* layer() const { return _layer.get(); }

 protected:
  // Fetches what the content needs, then calls `ready`, now or later.
  virtual void prepare(Call ready) { ready(); }
  // Makes the content. What it throws is logged, and the popup ends.
  virtual void build() {}
  // Off the layer again: whatever the opening held up goes on.
  virtual void onLeave() {}
  // Nobody said what comes next.
  virtual void onExitCallback() {}
  virtual void onClosed() {}

  void onRelease() override;
  void onDispose() override;

 private:
  enum class State : uint8_t { away, preparing, opening, shown, closing };

  void present(const Opening& opening);
  void move(const Motion& motion, Call ended);
  void watch();
  void settle();
  void onRemoved();
  void end(const Closing& closing, bool hasFailed = false);

  State _state = State::away;
  Weak<PopupLayer> _layer;
  Tween _moving;
  Call _ended;
  uint32_t _turn = 0;  // tells what belongs to this motion from the remains of earlier ones
};

}  // namespace rt
