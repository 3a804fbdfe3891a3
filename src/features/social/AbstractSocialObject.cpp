/*
 * Asks a question under a number, and the first of success, failure or the timer to arrive ends
 * it. A success is taken under a guard and then stored, so a failure while reading it still leads
 * to the end.
 */
#include "features/social/AbstractSocialObject.h"

#include "runtime/core/Failure.h"

namespace match {

void AbstractSocialObject::keepIn(gs::Persistence& persistence) {
  _persistence = &persistence;
  persistence.registerSource(*this);
}

void AbstractSocialObject::store() {
  if (_persistence) _persistence->persist(*this);
}

void AbstractSocialObject::populate() {
  const int fill = ++_fill;
  _isFilling = true;
  _timers.after(LONGEST_WAIT, *this, [this, fill] {
    if (fill == _fill) end();
  });
  ask(answerOf(fill, true), answerOf(fill, false));
}

AbstractSocialObject::Answer AbstractSocialObject::answerOf(int fill, bool isSuccess) {
  return [self = rt::Weak<AbstractSocialObject>(this), fill, isSuccess](const rt::Value& answer) {
    const rt::Ref<AbstractSocialObject> object = self.get();
    if (!object || fill != object->_fill) return;
    if (isSuccess) {
      rt::Failure::guard("what the friends' network says", [&] { object->take(answer); });
      object->store();
    }
    object->end();
  };
}

void AbstractSocialObject::end() {
  // Question 1 leaves the count at 2, so its late answer or timer matches nothing. complete runs
  // just if a question was open.
  ++_fill;
  if (std::exchange(_isFilling, false)) complete();
}

void AbstractSocialObject::forget() {
  clear();
  store();
  end();
}

}  // namespace match
