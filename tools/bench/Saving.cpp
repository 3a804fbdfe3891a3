/*
 * Measures what saving costs a frame when a player's record asks to be saved in each one, and how
 * long a save takes that the caller waits for. The runtime is made current before GS is
 * initialised, and both are taken down before the timers and the system go out of scope. The
 * game's clock is moved by hand, so the timers do their work inside the measured call.
 */
#include <time.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "Bench.h"
#include "gs/GS.h"
#include "gs/persist/Persistence.h"
#include "gs/system/Runtime.h"
#include "runtime/core/Json.h"

namespace bench {
namespace {

// A player with a long road behind them.
struct Player : rt::Object, gs::Persistable {
  explicit Player(int levels) {
    rt::Value list = rt::Value::list();
    for (int i = 0; i < levels; ++i) {
      list.push(rt::parseJson(
          R"({"attempts": 4, "wins": 2, "losses": 1, "quits": 1, "stars": 3, "score": 123450, "bestMoves": 7,
              "firstWonAt": 1767268800000, "lastWonAt": 1767268900000, "consumables": {"spent": 2}})"));
    }
    record.set("levels", list);
  }
  std::string_view persistableName() const override { return "bench.Player"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view, uint32_t, const rt::Value&) override {}
  // Hands over the same record each time, so each save has the same amount to write.
  rt::Value persist(std::string_view) override { return record; }
  rt::Value record = rt::Value::object();
};

// What the frame itself had to do, however busy the machine is.
double work() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

}  // namespace

void saving() {
  const std::string place = (std::filesystem::temp_directory_path() / "velloran-bench").string();
  rt::Clock clock;
  rt::Timers timers(clock);
  rt::System system("bench", {place, place});
  const auto application = rt::make<rt::EventDispatcher>();
  gs::Runtime::current = rt::make<gs::Runtime>(timers, system, *application);
  gs::GS::init(
      rt::parseJson(R"({"version": 1, "platform": "device", "gameId": "v", "appVersion": "1", "locale": "en",
                                 "osVersion": "x", "timezone": "CET", "store": "s", "deviceIdentifier": "d",
                                 "syncOps": null, "asyncOps": null})"),
      [](bool) {});
  gs::Persistence& persistence = gs::GS::api().persistence();
  // Two lengths of record show how the cost grows with the player's progress.
  for (int levels : {105, 1000}) {
    rt::Ref<Player> player = rt::make<Player>(levels);
    rt::Ref<gs::PersistenceHandle> handle = persistence.registerSource(*player);
    std::vector<double> frames;
    // Runs for three seconds of real time, while the game's clock goes on by 0.016 a round without
    // any sleep. Far more frames than the 188 of three played seconds can fit in.
    for (const double end = now() + 3; now() < end; clock.advance(0.016)) {
      persistence.persist(*player);
      // Starts after persist(), so the figure holds what the timers do in the frame and not the
      // asking.
      const double start = work();
      timers.update();
      frames.push_back(work() - start);
    }
    std::sort(frames.begin(), frames.end());
    const std::string who = ", " + std::to_string(levels) + " levels";
    // Of 5,000 frames this is index 4,995, the fifth slowest. The sort above is what makes the
    // index a rank.
    say("the dearest frame in a thousand that save" + who, frames[frames.size() * 999 / 1000] * 1000, "ms");
    // Real time here, unlike the frames above, because the caller also waits for whatever isn't
    // work of its own thread.
    const double start = now();
    persistence.persist(*player);
    persistence.saveNow();
    say("a save that is waited for" + who, (now() - start) * 1000, "ms");
    // Done before the next player is registered, which has the same persistable name.
    handle->unregister();
  }
  // Ends GS before the runtime is let go, and the folder is removed after both.
  gs::GS::reset();
  gs::Runtime::current = nullptr;
  std::filesystem::remove_all(place);
}

}  // namespace bench
