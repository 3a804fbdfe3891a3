#pragma once

#include <string>
#include <vector>

#include "runtime/core/Class.h"
#include "runtime/stage/Container.h"

namespace rt {

// Says where the children of a control go. One layout may serve many controls. It sends "change" when it
// becomes another.
class Layout : public EventDispatcher {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  struct Result {
    Point content;  // the room that all children take
    Point view;     // what of it should be seen, where nobody wrote a size
  };
  // `room` is the written size of the control, no number where the content decides. A child is placed by its
  // pivot and by the size that it reports.
  virtual Result arrange(Container& children, Point room) = 0;

 protected:
  void changed() { dispatchEventWith("change"); }
};

// How a row or a column lies in a room that is larger. Layouts in data name it "left", "top", "center",
// "middle", "right", "bottom" or "justify".
enum class Align : uint8_t { start, centre, end, justify };

// One child after the other, in their order. Invisible ones keep their place.
class LineLayout : public Layout {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  double gap() const { return _gap; }
  void setGap(double gap) { set(_gap, gap); }
  // On all four sides.
  double padding() const { return _top; }
  void setPadding(double padding);
  double paddingTop() const { return _top; }
  double paddingRight() const { return _right; }
  double paddingBottom() const { return _bottom; }
  double paddingLeft() const { return _left; }
  void setPaddingTop(double padding) { set(_top, padding); }
  void setPaddingRight(double padding) { set(_right, padding); }
  void setPaddingBottom(double padding) { set(_bottom, padding); }
  void setPaddingLeft(double padding) { set(_left, padding); }
  // Across the line, `justify` gives every child the whole room.
  Align horizontalAlign() const { return _horizontal; }
  Align verticalAlign() const { return _vertical; }
  void setHorizontalAlign(Align align) { set(_horizontal, align); }
  void setVerticalAlign(Align align) { set(_vertical, align); }
  std::string horizontalAlignName() const;
  std::string verticalAlignName() const;
  void setHorizontalAlignName(const std::string& name);
  void setVerticalAlignName(const std::string& name);
  // Shares the length of the room equally among the children.
  bool isShared() const { return _isShared; }
  void setShared(bool shared) { set(_isShared, shared); }
  // So many children are seen at once where nobody wrote a size; 0 shows all.
  int requestedRowCount() const { return _requested; }
  void setRequestedRowCount(int count) { set(_requested, count); }

  Result arrange(Container& children, Point room) override;

 protected:
  explicit LineLayout(bool isVertical) : _isVertical(isVertical) {}

 private:
  template <class T>
  void set(T& member, T value) {
    if (member == value) return;
    member = value;
    changed();
  }

  const bool _isVertical;
  bool _isShared = false;
  Align _horizontal = Align::start, _vertical = Align::start;
  int _requested = 0;
  double _gap = 0, _top = 0, _right = 0, _bottom = 0, _left = 0;
};

class VerticalLayout : public LineLayout {
 public:
  VerticalLayout() : LineLayout(true) {}
  static const Class& type();
  const Class& classInfo() const override { return type(); }
};

class HorizontalLayout : public LineLayout {
 public:
  HorizontalLayout() : LineLayout(false) {}
  static const Class& type();
  const Class& classInfo() const override { return type(); }
};

// The size that an object takes in its parent. Some keep a size of their own beside their scale.
Point takenSize(const DisplayObject& object);

}  // namespace rt
