/*
 * Gathers controls whose layout is out of date and lays them out in rounds, the outermost first.
 * invalidate notes a flag and queues the control; validateAll empties the queue and calls
 * validate, which hands the flags to onValidate. A size is either written from outside or measured
 * by the layout, and a change of it is passed to the nearest control around.
 */
#include "runtime/controls/Control.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Stage.h"

namespace rt {
namespace {

// Stands for a size that nobody has written. NaN doesn't even equal itself, so it has to be tested
// with isnan.
constexpr double none = std::numeric_limits<double>::quiet_NaN();
// Controls that size each other settle after a few rounds; what never does goes on in the next frame.
constexpr int mostRounds = 8;

std::vector<Weak<Control>>& queue() {
  static std::vector<Weak<Control>> controls;
  return controls;
}

int depthOf(const DisplayObject& object) {
  int depth = 0;
  for (const DisplayObject* at = object.parent(); at; at = at->parent()) ++depth;
  return depth;
}

}  // namespace

const Class& Control::type() {
  static const Class& type = Class::define<Control>("rt.Control", Container::type())
                                 .property<&Control::isEnabled, &Control::setEnabled>("enabled");
  return type;
}
RT_CLASS(Control)

Control::Control() : _written{none, none} {
  Control::invalidate();
}

void Control::invalidate(std::string_view flag) {
  if (isDisposed()) return;
  if (std::find(_flags.begin(), _flags.end(), flag) == _flags.end()) _flags.emplace_back(flag);
  // _isQueued keeps a control in the queue once, however many flags it gathers.
  if (_isQueued) return;
  _isQueued = true;
  queue().emplace_back(this);
}

bool Control::isInvalid(std::string_view flag) const {
  // During a layout the question is about the flags being handled; those that arrive meanwhile
  // belong to the next one.
  const std::vector<std::string>& flags = _isValidating ? _handled : _flags;
  return std::any_of(flags.begin(), flags.end(),
                     [&](const std::string& each) { return each == flag || each == "all"; });
}

void Control::validate() {
  if (_isValidating || _flags.empty() || isDisposed()) return;
  struct Turn {
    explicit Turn(Control& control) : control(&control) {
      control._isValidating = true;
      // Moved out before onValidate runs, so that flags set during the layout land in an empty
      // _flags and outlive the clearing of _handled.
      control._handled = std::exchange(control._flags, {});
    }
    ~Turn() {
      control->_isValidating = false;
      control->_handled.clear();
    }
    // Keeps the control alive through its own layout. As the destructor also runs on an exception,
    // _isValidating can't stay set and block later layouts.
    Ref<Control> control;
  } turn(*this);
  onValidate();
}

void Control::validateAll(Stage& stage) {
  for (int round = 0; round < mostRounds; ++round) {
    std::vector<std::pair<int, Ref<Control>>> due;
    std::vector<Weak<Control>> later;
    for (Weak<Control>& each : queue()) {
      Control* control = each.get();
      if (!control) continue;
      if (!control->_flags.empty() && control->stage() != &stage) {
        // It waits for its own stage with _isQueued still set, so invalidate doesn't add it again.
        later.push_back(std::move(each));
        continue;
      }
      control->_isQueued = false;
      if (!control->_flags.empty()) due.emplace_back(depthOf(*control), control);
    }
    // Replaced before any layout runs, so controls that the layouts invalidate join the new queue
    // and are taken up in the next round.
    queue() = std::move(later);
    if (due.empty()) return;
    // A parent comes before its children, so the sizes it gives them are there when their turn
    // comes.
    std::stable_sort(due.begin(), due.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [depth, control] : due) {
      try {
        control->validate();
      } catch (...) {
        Failure::report(join("the layout of ", control->classInfo().name(), " ", control->name()));
      }
    }
  }
}

void Control::setEnabled(bool enabled) {
  if (_isEnabled == enabled) return;
  _isEnabled = enabled;
  invalidate("state");
}

void Control::write(double& written, double& size, double value) {
  if (std::isfinite(value)) {
    // A negative size counts as 0. NaN or an infinity takes a written size back; the current one
    // then stays until the next measuring.
    value = std::max(value, 0.0);
    if (written == value && size == value) return;
    written = value;
    if (std::exchange(size, value) != value) resized();
  } else {
    if (std::isnan(written)) return;
    written = none;
  }
  invalidate("size");
}

void Control::setMeasured(double width, double height) {
  // A written side wins over the measured one. With a width of 200 written and no height,
  // measuring 150 by 40 gives 200 by 40.
  const Point size{std::isnan(_written.x) ? width : _written.x, std::isnan(_written.y) ? height : _written.y};
  if (size == _size) return;
  _size = size;
  resized();
}

void Control::resized() {
  for (DisplayObject* at = parent(); at; at = at->parent()) {
    if (auto* around = dynamic_cast<Control*>(at)) {
      // While it lays itself out, it asks for the sizes by itself.
      if (!around->_isValidating) around->onContentResized();
      break;
    }
  }
  if (hasEventListener("resize")) dispatchEventWith("resize");
}

Rect Control::bounds(const DisplayObject* space) const {
  return clipped(matrixTo(space).bounds({0, 0, _size.x, _size.y}), space);
}

DisplayObject* Control::hitTest(Point point, bool forTouch) {
  if (!mayHit(point, forTouch)) return nullptr;
  DisplayObject* hit = Container::hitTest(point, forTouch);
  // A disabled control takes the touch itself, so its children don't react and nothing behind it
  // is reached.
  if (hit) return forTouch && !_isEnabled ? this : hit;
  return isSolid() && Rect{0, 0, _size.x, _size.y}.contains(point) ? this : nullptr;
}

}  // namespace rt
