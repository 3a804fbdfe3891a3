/*
 * Times two basic operations a million times over: sending an event to three listeners, and
 * looking up a number by its key. What they work on is set up before the clock starts, so the
 * figures hold the loops alone.
 */
#include "Bench.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Value.h"

namespace bench {
namespace {

constexpr int million = 1000000;

struct Listener : rt::Object {
  int heard = 0;
  void hear() { ++heard; }
};

}  // namespace

void events() {
  rt::EventDispatcher bus;
  Listener listeners[3];
  for (Listener& listener : listeners) bus.on<&Listener::hear>("scoreChange", listener);
  const double start = now();
  for (int i = 0; i < million; ++i) bus.dispatchEventWith("scoreChange");
  say("one million events to three listeners", (now() - start) * 1000, "ms");
}

void values() {
  rt::Value config = rt::Value::object();
  const char* keys[] = {"levels", "lives", "coins", "boosters", "costume", "episode", "stars", "streak"};
  for (const char* key : keys) config.set(key, 1);
  double sum = 0;
  const double start = now();
  // The index goes round the eight keys, and each value is 1, so the sum must come to a million.
  // Using the sum below also keeps the loop from being optimised away.
  for (int i = 0; i < million; ++i) sum += config[keys[i % 8]].number();
  say("one million look-ups in an object of eight", (now() - start) * 1000, "ms");
  if (sum != million) say("but they found", sum, "");
}

}  // namespace bench
