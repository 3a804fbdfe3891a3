#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Geometry.h"
#include "runtime/core/Object.h"
#include "runtime/motion/Ease.h"

namespace rt {

class Timeline;
class TweenEngine;
struct Motion;

// No frame moves anything on by more than this, however long it took: whoever runs the frames, or moves
// things by "enterFrame", cuts the passed time.
inline constexpr double longestStep = 0.1;

// Steers a tween or a delayed call that was made. Copies steer the same one; once that has ended they do
// nothing.
class Tween {
 public:
  Tween() = default;

  // Ends it where it stands, without completion.
  void kill();
  void pause();
  void resume();
  // Plays it backwards from where it stands. Its completion doesn't come then.
  void reverse();
  // Until it has ended, waiting and paused times included.
  bool isActive() const;
  explicit operator bool() const { return isActive(); }

 private:
  friend class TweenEngine;
  friend class TweenMaker;
  friend class Tweens;
  Tween(Motion& motion);
  Motion* motion() const;

  Motion* _motion = nullptr;
  uint64_t _serial = 0;
};

// Says what a tween is to do. It begins when this goes, at the end of the line; on a disposed target it does
// nothing.
class TweenMaker {
 public:
  using Call = std::function<void()>;
  using Getter = std::function<double()>;
  using Setter = std::function<void(double)>;

  TweenMaker(const TweenMaker&) = delete;
  TweenMaker& operator=(const TweenMaker&) = delete;
  ~TweenMaker() noexcept(false);

  // A property of the target's class, by name. "scale" is both axes. The start is read when the motion
  // begins, after its delay.
  TweenMaker& to(std::string_view property, double end);
  // To what the property has now, plus a change.
  TweenMaker& by(std::string_view property, double change);
  // Any number. The name tells which other tweens of the target move the same.
  TweenMaker& to(std::string_view name, Getter get, Setter set, double end);
  // Written once, when the tween ends: show or hide something then.
  TweenMaker& atEnd(std::string_view property, double value);
  // x and y along a smooth curve through these points, the last one being the end.
  TweenMaker& through(std::vector<Point> points);
  // x and y along an arc that is bent towards `control`.
  TweenMaker& bent(Point control, Point end);

  TweenMaker& ease(Ease ease);
  TweenMaker& ease(EaseFunction ease);
  // An unknown name leaves the ease as it is.
  TweenMaker& ease(std::string_view name);
  TweenMaker& delay(double seconds);
  // Again so many times, -1 for ever, with a wait between.
  TweenMaker& repeat(int times, double wait = 0);
  // Every second run goes back.
  TweenMaker& yoyo();
  // Leaves other tweens of the same properties alone.
  TweenMaker& besideOthers();
  // Stays at its end, ready for `Tween::reverse`, until it is killed or its target goes.
  TweenMaker& keep();

  // When it begins to move, before the start values are read.
  TweenMaker& onStart(Call call);
  // After each step.
  TweenMaker& onUpdate(Call call);
  TweenMaker& then(Call call);
  // Ends with this object too, not only with its target.
  TweenMaker& owner(Object& owner);
  TweenMaker& name(std::string name);

  operator Tween() const;

 private:
  friend class Timeline;
  friend class Tweens;
  explicit TweenMaker(Motion* motion) : _motion(motion) {}

  TweenMaker& add(std::string_view property, double value, bool relative, bool last);

  Motion* _motion;
};

// Moves numbers in time. There are two makes that work as one: what a pause of the game holds, and what goes
// on during it. Both take properties over from each other and end in one order.
//
//   Tweens plain, pausable(&plain);
//   pausable.after(0.5, *this, [this] { openPopup(); });
//   pausable.tween(*heart, 0.25).to("scale", 1.2).ease(Ease::backOut).then([this] { close(); });
//
// A tween that begins to move takes the properties that it shares with running tweens of its target over from
// them; one that is left with none ends without completion. So does one whose target or owner is released or
// disposed. But tweens that are due in the same update all complete, in the order in which they were made,
// whatever the first of them does to the targets of the others; only a named owner that has gone, or a kill,
// keeps a completion away. What a completion starts gets the time that was left over, so that chains neither
// stutter nor drift.
class Tweens {
 public:
  using Call = std::function<void()>;

  explicit Tweens(Ease usualEase = Ease::quadOut);
  // The other make.
  explicit Tweens(Tweens* sibling);
  Tweens(const Tweens&) = delete;
  Tweens& operator=(const Tweens&) = delete;
  ~Tweens();

  // With 0 seconds and no delay the values are set at once; the completion comes at the next update.
  TweenMaker tween(Object& target, double seconds);
  // Even for 0 seconds the call comes at the next update.
  Tween after(double seconds, Object& owner, Call call);
  // First after a full period, at most once an update.
  Tween every(double seconds, Object& owner, Call call);
  // Steps in sequence or side by side; it waits for its `play`.
  Ref<Timeline> timeline(Object& owner);

  // A count: as many resumes as pauses. What is made during a pause waits for its end.
  void pause();
  void resume();
  bool isPaused() const;

  // Without completion: this make alone, which also ends its pause, or both.
  void killAll();
  void killEverything();
  // These reach both makes.
  void killTweensOf(const Object& target);
  void killOwnedBy(const Object& owner);
  void killNamed(std::string_view name);
  // True while something moves it; not during a delay.
  bool isTweening(const Object& target) const;

  // Once a frame, for both makes.
  void update(double seconds);
  // More time for this make alone, which is so much ahead of the other then.
  void advance(double seconds);

 private:
  std::shared_ptr<TweenEngine> _engine;
  int _make;
};

}  // namespace rt
