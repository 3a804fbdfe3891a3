#include "runtime/core/Object.h"

#include <vector>

#include "runtime/core/Failure.h"

namespace rt {
namespace {

// What is in memory only because somebody lingers.
std::vector<Object*>& lingerers() {
  static std::vector<Object*> objects;
  return objects;
}

}  // namespace

void Tie::tieTo(Object& owner) {
  untie();
  _owner = &owner;
  _next = owner._ties;
  if (_next) _next->_previous = this;
  owner._ties = this;
}

void Tie::untie() {
  if (!_owner) return;
  if (_previous) {
    _previous->_next = _next;
  } else {
    _owner->_ties = _next;
  }
  if (_next) _next->_previous = _previous;
  _owner = nullptr;
  _previous = _next = nullptr;
}

Object::~Object() {
  endTies();
  cutAnchor();
}

void Object::release() {
  if (_disposed) return;
  Ref<Object> keep(this);
  onRelease();
  endTies();
}

void Object::dispose() {
  if (_disposed) return;
  Ref<Object> keep(this);
  _disposed = true;
  onRelease();
  onDispose();
  endTies();
  cutAnchor();
}

// The last Ref is gone. Disposal may hand out new ones, so the object goes only when none of them stayed.
// Nobody above expects an error from a Ref that goes: it would end the program.
void Object::end() {
  _count = 1;
  Failure::guard("a disposal", [this] { dispose(); });
  if (--_count > 0) return;
  if (Linger::_depth == 0) {
    delete this;
  } else if (!_lingers) {
    _lingers = true;
    lingerers().push_back(this);
  }
}

// The depth stays above 0 meanwhile, so that whatever a deletion lets go of joins the list instead of being
// deleted while it may still stand in it.
Object::Linger::~Linger() {
  if (_depth == 1) {
    std::vector<Object*>& objects = lingerers();
    while (!objects.empty()) {
      Object* object = objects.back();
      objects.pop_back();
      object->_lingers = false;
      if (object->_count == 0) delete object;
    }
  }
  --_depth;
}

void Object::endTies() {
  while (Tie* tie = _ties) {
    tie->untie();
    tie->ownerEnded();
  }
}

void Object::cutAnchor() {
  if (!_anchor) return;
  _anchor->target = nullptr;
  dropAnchor(std::exchange(_anchor, nullptr));
}

Object::Anchor* Object::anchor() {
  if (!_anchor) _anchor = new Anchor{this, 1};
  return _anchor;
}

void Object::dropAnchor(Anchor* anchor) {
  if (--anchor->count == 0) delete anchor;
}

}  // namespace rt
