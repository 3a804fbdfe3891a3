#include "features/boss/GrulokV2AbstractState.h"

#include "features/boss/GrulokV2Context.h"

namespace match {

double GrulokV2AbstractState::getTimeLeft() const {
  return expiry() - _context.now();
}

void GrulokV2AbstractState::setupState() {
  setStatus(INTRO);
}

void GrulokV2AbstractState::startState() {
  setStatus(IN_PROGRESS);
}

void GrulokV2AbstractState::exitState() {
  setStatus(COMPLETED);
}

void GrulokV2AbstractState::recover(const rt::Value& data) {
  _status = data["status"].text();
}

void GrulokV2AbstractState::setStatus(Name status) {
  _status = status;
  _context.store();
}

}  // namespace match
