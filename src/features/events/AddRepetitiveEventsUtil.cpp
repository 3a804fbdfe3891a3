#include "features/events/AddRepetitiveEventsUtil.h"

#include "runtime/core/Numbers.h"

namespace match {
namespace {

// What is collected, from one occurrence to the next.
constexpr struct {
  const char* colour;
  int amount;
} COLLECTIONS[] = {{"red", 700},    {"blue", 750},   {"green", 800},
                   {"orange", 850}, {"purple", 900}, {"yellow", 950}};

double numberIn(const rt::Value& entry, const char* key) {
  return rt::toNumber(entry[key]);
}

// `configured` entries stand at the list's beginning; those behind them were added here.
void addSeries(rt::Value events, size_t configured, const rt::Value& base, const rt::Value& before,
               double now) {
  const double start = numberIn(base, "eventStartServerTime"),
               interval = start - numberIn(before, "eventStartServerTime"),
               duration = numberIn(base, "eventExpireServerTime") - start;
  // The walk from one to the next would never end.
  if (!(interval > 0)) return;
  const std::string& type = base["eventType"].text();
  int step = 0;
  for (double time = start; time < now + interval; time += interval, ++step) {
    if (!(now - interval < time && time + duration < now + interval)) continue;
    rt::Value copy = base.clone();
    copy.set("eventStartServerTime", time);
    copy.set("eventExpireServerTime", time + duration);
    copy.set("eventId", rt::toInt(rt::toNumber(base["eventId"])) + step);
    if (type == "collectionEvent") {
      copy.set("gameObjectType", COLLECTIONS[step % std::size(COLLECTIONS)].colour);
      copy.set("amountToCollect", COLLECTIONS[step % std::size(COLLECTIONS)].amount);
    }
    // A fiesta that runs keeps its levels; the next ones take turns.
    if (type == "epicFiestaEvent" && step > 0) {
      const rt::Value& styled = events[(step - 1) % configured];
      copy.set("levels", styled["levels"].clone());
      copy.set("eventStyle", styled["eventStyle"].clone());
    }
    events.push(copy);
  }
}

}  // namespace

void AddRepetitiveEventsUtil::addRepetitiveEvents(rt::Value events, double now) {
  const size_t count = events.size();
  if (count < 2) return;
  const rt::Value last = events[count - 1], beforeLast = events[count - 2];
  if (last["eventType"].text() != "levelProgressionEvent")
    return addSeries(events, count, last, beforeLast, now);
  // Two series in turns.
  if (count < 4) return;
  const rt::Value third = events[count - 3], fourth = events[count - 4];
  addSeries(events, count, last, third, now);
  addSeries(events, count, beforeLast, fourth, now);
}

}  // namespace match
