#pragma once

#include <string>
#include <vector>

#include "runtime/controls/Control.h"
#include "runtime/controls/Holder.h"
#include "runtime/controls/Layout.h"
#include "runtime/controls/Press.h"
#include "runtime/controls/ScrollAxis.h"

namespace rt {

enum class ScrollPolicy : uint8_t {
  automatic,  // a finger moves it when there is more than can be seen
  on,
  off,  // a finger doesn't, code does
};

// Shows a part of its children, which a finger moves. A drag takes the finger away from the buttons under it.
//
// Events: "scroll" whenever the position becomes another, "scrollStart" when a finger or an animated
// `scrollTo` begins to move it, "scrollComplete" when it has come to rest after that. Code that sets the
// position ends the motion without an event. The positions can be tweened, as "scrollX" and "scrollY".
class ScrollContainer : public Holder<Control>, public Presser {
 public:
  explicit ScrollContainer(Ref<Layout> layout = nullptr);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  Layout* layout() const { return _layout.get(); }
  void setLayout(Ref<Layout> layout);
  void setHorizontalPolicy(ScrollPolicy policy) { _policies[0] = policy; }
  void setVerticalPolicy(ScrollPolicy policy) { _policies[1] = policy; }
  // What is left of the speed after a millisecond: 0.998, or less for a shorter way.
  void setDeceleration(double rate);
  // Whether it gives way beyond its ends.
  void setElastic(bool elastic);
  void setSnapsToPixels(bool snaps) { _snapsToPixels = snaps; }
  // After a drag it comes to rest at a page, the next one at most.
  void setSnapsToPages(bool snaps) { _snapsToPages = snaps; }

  double scrollX() const { return placeOn(0); }
  double scrollY() const { return placeOn(1); }
  // Until the next validation anything goes; then it lies where there is something to see.
  void setScrollX(double x) { put(0, x); }
  void setScrollY(double y) { put(1, y); }
  // The furthest positions, as they were at the last validation.
  double maxScrollX() const { return _axes[0].limit(); }
  double maxScrollY() const { return _axes[1].limit(); }
  void scrollTo(double x, double y, double seconds = 0);
  bool isScrolling() const { return _isScrolling; }
  // Where it is, without an event.
  void stopScrolling();

  // As large as the container unless it is set; pages count from 0.
  double pageWidth() const { return pageOn(0); }
  double pageHeight() const { return pageOn(1); }
  void setPageHeight(double height) { _pages[1] = height; }
  int pageX() const { return pageAt(0, _axes[0].place()); }
  int pageY() const { return pageAt(1, _axes[1].place()); }
  void scrollToPage(int x, int y, double seconds = 0.5);

  void losePress() override;

 protected:
  void onValidate() override;
  void onHeldChanged() override { invalidate("layout"); }
  void onContentResized() override { invalidate("layout"); }
  // Puts the children in their places.
  virtual Layout::Result arrangeContent(Point room);
  virtual void onScrolled() {}
  virtual void onTap(const Touch&) {}
  // The way down, for those who find out the length of their content as they go.
  ScrollAxis& axisDown() { return _axes[1]; }
  const ScrollAxis& axisDown() const { return _axes[1]; }

 private:
  struct Sample {
    double time;
    Point place;
  };

  void onTouch(Event& event);
  void onFrame(Event& event);
  void drag(const Touch& touch);
  void let(Point speed);
  Point speedAt(double time);
  void begin();
  void goOn();
  void finishIfStill();
  void show();
  void put(int axis, double place);
  bool canDrag(int axis) const;
  double placeOn(int axis) const;
  double pageOn(int axis) const;
  int pageAt(int axis, double place) const;
  std::string horizontalPolicyName() const;
  std::string verticalPolicyName() const;
  void setHorizontalPolicyName(const std::string& name);
  void setVerticalPolicyName(const std::string& name);

  Ref<Layout> _layout;
  ScrollAxis _axes[2];
  ScrollPolicy _policies[2] = {ScrollPolicy::automatic, ScrollPolicy::automatic};
  double _pages[2] = {0, 0};
  bool _snapsToPixels = false, _snapsToPages = false;
  bool _isScrolling = false;

  // The finger, in own units.
  bool _isTouched = false, _isTap = false, _isDragged[2] = {false, false};
  Point _touchStart, _dragStart, _finger;
  int _startPages[2] = {0, 0};
  std::vector<Sample> _samples;
  Point _shown;
};

}  // namespace rt
