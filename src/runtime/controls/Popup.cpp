/*
 * Takes a popup through its states and lets only the newest step speak. `open` leads through
 * `prepare` and `present` to the shown state, `close` leads to `end`. Both ways in and out go
 * through `move`, which keeps what comes next in `_ended`; `settle` then runs it once, whether the
 * tween reports its end or `watch` finds it inactive. Steps that supersede others raise `_turn`,
 * so a late callback finds a number that isn't its own and does nothing.
 */
#include "runtime/controls/Popup.h"

#include "runtime/controls/Press.h"
#include "runtime/core/Failure.h"

namespace rt {
namespace {

// One step that fails must not keep the others from running: the game would stay paused.
template <class Step>
bool attempt(const Popup& popup, const Step& step) {
  try {
    step();
    return true;
  } catch (...) {
    Failure::report("the popup " + popup.classInfo().name());
    return false;
  }
}

}  // namespace

const Class& Popup::type() {
  static const Class& type = Class::define<Popup>("rt.Popup", Container::type());
  return type;
}
RT_CLASS(Popup)

bool Popup::open(PopupLayer& layer, const Opening& opening) {
  if (isDisposed() || isOpen() || layer.has(*this) || !layer.stage()) return false;
  Ref<Popup> keep(this);
  _state = State::preparing;
  setTouchable(true);
  _layer = &layer;
  // On a new popup this is 1. If `ready` is called at once, `present` makes it 2, so a second call
  // of `ready` is ignored.
  const uint32_t turn = ++_turn;
  const bool stands = attempt(*this, [&] {
    layer.add(this, opening.place);
    on<&Popup::onRemoved>("removedFromStage", *this);
    prepare([self = Weak<Popup>(this), turn, opening] {
      if (self && self->_turn == turn) self->present(opening);
    });
  });
  // When `present` has already run, the turn has moved on and a later failure of `prepare` is only
  // logged.
  if (!stands && _turn == turn) end({{}, {}, opening.closed}, true);
  return isOpen();
}

void Popup::present(const Opening& opening) {
  Ref<Popup> keep(this);
  const uint32_t turn = ++_turn;
  const bool stands = attempt(*this, [&] { build(); });
  // The content may have closed the popup while it was built; it must not come back to life as
  // opening.
  if (_turn != turn) return;
  if (!stands) {
    end({{}, {}, opening.closed}, true);
    return;
  }
  _state = State::opening;
  if (opening.place.isCentred) _layer->centre(*this);
  move(opening.motion, [this, opened = opening.opened] {
    _state = State::shown;
    if (opened) opened();
  });
}

bool Popup::close(const Closing& closing) {
  if (!isOpen() || isClosing()) return false;
  Ref<Popup> keep(this);
  _state = State::closing;
  setTouchable(false);
  losePresses(*this);
  move(closing.motion, [this, closing] { end(closing); });
  return true;
}

void Popup::move(const Motion& motion, Call ended) {
  const uint32_t turn = ++_turn;
  // Set before the motion starts, since that may call its end at once.
  _ended = std::move(ended);
  _moving = Tween();
  attempt(*this, [&] {
    if (!motion) return;
    _moving = motion(*this, [self = Weak<Popup>(this), turn] {
      if (self && self->_turn == turn) self->settle();
    });
  });
  if (_turn != turn) return;
  on<&Popup::watch>("enterFrame", *this);
  // Without a motion, or when it threw, this settles within the same call.
  watch();
}

// A motion that somebody kills never says that it has ended.
void Popup::watch() {
  if (!_moving.isActive()) settle();
}

void Popup::settle() {
  Ref<Popup> keep(this);
  ++_turn;
  off<&Popup::watch>("enterFrame", *this);
  // Emptied first, so that what runs here can begin another motion.
  if (const Call ended = std::exchange(_ended, nullptr)) ended();
}

// What the player had chosen still happens.
void Popup::onRemoved() {
  if (isClosing()) {
    settle();
  } else if (isOpen()) {
    end({});
  }
}

void Popup::end(const Closing& closing, bool hasFailed) {
  Ref<Popup> keep(this);
  const Closing last = closing;
  // Away before anything else, so that the removal from the layer doesn't end it again through
  // `onRemoved`.
  _state = State::away;
  ++_turn;
  _ended = nullptr;
  if (_layer && _layer->has(*this)) _layer->remove(*this);
  attempt(*this, [&] { onLeave(); });
  release();
  attempt(*this, [&] {
    if (last.action) {
      last.action();
    } else if (!hasFailed) {
      onExitCallback();
    }
  });
  attempt(*this, [&] { onClosed(); });
  attempt(*this, [&] {
    if (last.closed) last.closed();
  });
}

void Popup::onRelease() {
  removeChildren(0, -1, true);
  Container::onRelease();
}

void Popup::onDispose() {
  // Disposal skips the action and the closed callbacks.
  if (std::exchange(_state, State::away) != State::away) {
    ++_turn;
    if (_layer && _layer->has(*this)) _layer->remove(*this);
    attempt(*this, [&] { onLeave(); });
  }
  Container::onDispose();
}

}  // namespace rt
