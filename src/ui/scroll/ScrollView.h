#pragma once

#include <algorithm>
#include <functional>

#include "runtime/controls/Press.h"
#include "runtime/stage/Container.h"

namespace match {

struct Size {
  double width = 0, height = 0;
  bool operator==(const Size&) const = default;
};

struct EdgeInsets {
  double top = 0, left = 0, bottom = 0, right = 0;
  bool operator==(const EdgeInsets&) const = default;
};

// What a scroll view tells about itself; none of it bubbles.
struct ScrollViewEvent {
  using Name = std::string_view;
  static constexpr Name SCROLLED = "scrolled";
  static constexpr Name WILL_BEGIN_DRAGGING = "willBeginDragging";
  // With `willDecelerate`.
  static constexpr Name ENDED_DRAGGING = "endedDragging";
  static constexpr Name WILL_BEGIN_DECELERATING = "willBeginDecelerating";
  static constexpr Name ENDED_DECELERATING = "endedDecelerating";
};

// A window over something large, such as the map: a finger drags it, throws it, and beyond the edges it gives
// way and comes back. Whatever is to be seen goes into `containerView`. Unlike rt::ScrollContainer it doesn't
// measure its content, which may come and go while it glides.
//
// The offset is the point of the content that shows in the upper left corner. Speeds count in points a
// millisecond.
class ScrollView : public rt::Container, public rt::Presser {
 public:
  // How fast the content goes on after something has held it up.
  static constexpr double SCROLL_RESUME_VELOCITY = 0.5;

  explicit ScrollView(const rt::Rect& frame);

  rt::Rect getFrame() const { return {x(), y(), _size.width, _size.height}; }
  void setFrame(const rt::Rect& frame);
  // What is seen of the content. Writing it asks for no limits and tells nobody.
  rt::Rect getBounds_() const;
  void setBounds_(const rt::Rect& bounds);
  rt::Point getContentOffset() const { return {-_content->x(), -_content->y()}; }
  // Anywhere, in whole points.
  virtual void setContentOffset(rt::Point offset);
  // Stops a glide first. There are no animated ones.
  void setContentOffsetAnimated(rt::Point offset, bool animated);
  Size getContentSize() const { return _contentSize; }
  void setContentSize(Size size);
  // Room around the content.
  EdgeInsets getContentInset() const { return _inset; }
  void setContentInset(const EdgeInsets& inset);
  // Keeps the offset between these, whatever the content's size is.
  void setArtificialBoundsX(bool enabled = true, double bottom = -1, double top = -1);
  void setArtificialBoundsY(bool enabled = true, double bottom = -1, double top = -1);
  rt::Container& containerView() const { return *_content; }

  // A finger is down; it has moved the content; the content glides by itself.
  bool tracking() const { return _tracking; }
  bool dragging() const { return _dragging; }
  bool decelerating() const { return _decelerating; }
  // Off, a finger moves nothing. A glide goes on.
  bool scrollEnabled() const { return _scrollEnabled; }
  void setScrollEnabled(bool enabled) { _scrollEnabled = enabled; }
  double verticalVelocity() const { return _axes[1].velocity; }
  void setVerticalVelocity(double velocity) { _axes[1].velocity = velocity; }
  // Glides on from where it is, gently, with the speed that it has.
  void resumeScrolling();
  void losePress() override;

  // Whether it gives way beyond its edges, and even where there is nothing more to see.
  bool bounces = true, alwaysBounceHorizontal = false, alwaysBounceVertical = false;
  // A drag that goes nearly straight goes quite straight.
  bool directionalLockEnabled = false;
  // A slower throw is enough.
  bool pagingEnabled = false;
  // Hears the vertical offset after each step of a drag or a glide.
  std::function<void(double y)> analyzeCurrentOffset;

 protected:
  void onTouch(rt::Event& event);
  void onDispose() override;

 private:
  // One direction: where it may go, and how it moves.
  struct Axis {
    bool isLimited = false;
    double bottom = -1, top = -1;
    double velocity = 0, previous = 0;
    bool isLocked = false;
  };
  struct Range {
    double min, max;
    double nearest(double place) const { return std::clamp(place, min, max); }
  };

  Range range(int axis) const;
  bool canScroll(int axis) const;
  bool isInside(rt::Point offset, double tolerance = 0) const;
  double speedSquared() const;
  void stand();
  void adjustContentOffsetIfNecessary();

  void touchBegan(const rt::Touch& touch);
  void touchMoved(const rt::Touch& touch);
  void catchUp(const rt::Touch& touch);
  void touchEnded(const rt::Touch& touch);
  void lockDirection();
  void releaseLock(rt::Point way);
  void drag(double milliseconds);

  void startTimer(bool notify);
  void onEnterFrame(rt::Event& event);
  void smoothScroll(double seconds);
  double glide(int axis, double place, double milliseconds);
  double smoothBounce(int axis, double place, double milliseconds);
  void stopScrolling(bool notify, bool pin);

  rt::Ref<rt::Container> _content = rt::make<rt::Container>();
  Size _size, _contentSize;
  EdgeInsets _inset;
  Axis _axes[2];  // across, down
  bool _scrollEnabled = true;

  int _trackedTouch = -1;
  bool _tracking = false, _dragging = false, _decelerating = false;
  bool _triggered = false;  // the finger has moved far enough, or the content is still on its way
  bool _wasOff = false;     // when the finger came down
  rt::Point _start, _last;  // on the stage
  rt::Point _startOffset;
  double _lastTime = 0;
  bool _keepsLock = false;
  double _farthest = 0;
  rt::Point _reached;  // where the glide is, in parts of a point
};

}  // namespace match
