/*
 * Runs a timer tied to the text that asks `left` anew on each tick, so a changed deadline is
 * followed.
 */
#include "ui/widgets/Countdown.h"

#include <memory>

#include "config/TimeFormat.h"
#include "ui/UiKit.h"

namespace match {

void Countdown::show(rt::TextField& text, std::function<double()> left, std::function<void()> ended,
                     Format format) {
  rt::Timers& timers = UiKit::instance().engine.timers;
  // The tick needs the id to cancel itself, but gets it only after it was made; sharing the id
  // bridges that.
  const auto id = std::make_shared<rt::Timers::Id>();
  if (!format)
    format = [](double seconds) { return TimeFormat::formatTime(seconds, TimeFormat::HOURS, false, true); };
  const auto tick = [&text, &timers, id, left, format, ended = std::move(ended)] {
    const double seconds = left();
    if (seconds > 0) return text.setText(format(seconds));
    // Cancelled before `ended` runs, so the end is told once.
    timers.cancel(*id);
    if (ended) ended();
  };
  *id = timers.every(1, text, tick);
  // Whoever asks is still busy with what the text belongs to.
  if (left() > 0) tick();
}

}  // namespace match
