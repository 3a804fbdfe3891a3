#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/stage/Container.h"

namespace rt {

// Something that lays itself out once a frame, however often it was changed before. `invalidate` says what
// has changed; `onValidate` then runs before the next picture is shown, or at once by `validate`.
//
// A control has a size of its own: the written one holds, else the one that its content needs. Writing it
// leaves the scale alone. It sends "resize" when the size becomes another.
class Control : public Container {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  // What changed: "size", "layout", "data" or whatever a control calls it.
  virtual void invalidate(std::string_view flag = "all");
  bool isInvalid(std::string_view flag) const;
  bool isInvalid() const { return !_flags.empty(); }
  void validate();
  // Everything that is due on the stage, parents first. Once a frame, before the picture.
  static void validateAll(Stage& stage);

  double width() const override { return _size.x; }
  double height() const override { return _size.y; }
  // What is no number lets the content decide again.
  void setWidth(double width) override { write(_written.x, _size.x, width); }
  void setHeight(double height) override { write(_written.y, _size.y, height); }
  // The written size, no number where there is none.
  Point written() const { return _written; }
  bool isEnabled() const { return _isEnabled; }
  // Off, neither it nor what it holds takes touches, but they don't fall through either.
  virtual void setEnabled(bool enabled);

  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  DisplayObject* hitTest(Point point, bool forTouch = true) override;

 protected:
  Control();
  // Brings everything up to date; `isInvalid` tells what changed. It states the size by `setMeasured`.
  virtual void onValidate() {}
  // What the content needs.
  void setMeasured(double width, double height);
  // Somewhere inside, a control has got another size.
  virtual void onContentResized() {}
  // Whether places where it holds nothing take touches too.
  virtual bool isSolid() const { return true; }

 private:
  void write(double& written, double& size, double value);
  void resized();

  std::vector<std::string> _flags, _handled;
  Point _size, _written;
  bool _isQueued = false, _isValidating = false, _isEnabled = true;
};

}  // namespace rt
