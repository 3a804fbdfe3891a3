// The long run's diary.

#include <ctime>

#include "app/Logging.h"
#include "controller/ai/GameAIController.h"

namespace match {
namespace {

constexpr int LOSSES_ALLOWED = 5;

// What the diary knows of the current run. The clock is only pointed to, so it must outlive the
// run; until there is one, the report shows no start and a length of 0.
struct Run {
  const rt::Clock* clock = nullptr;
  std::function<double()> memoryUsed;
  int64_t begun = 0;
  int memoryThen = 0;

  int memory() const {
    // Turns bytes into whole mebibytes, rounded down: 200,000,000 bytes give 190. Without a
    // function to ask, the answer is 0.
    constexpr double MEBIBYTES = 0.000000954;
    return memoryUsed ? static_cast<int>(memoryUsed() * MEBIBYTES) : 0;
  }
};
Run run;

int64_t now() {
  static const rt::Clock own;
  // A clock of its own stands in until startSoak() hands one over, so history lines can be written
  // before a run.
  return (run.clock ? run.clock : &own)->epochMilliseconds();
}

std::string utc(int64_t milliseconds) {
  const std::time_t seconds = milliseconds / 1000;
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  char text[32];
  // strftime returns the number of characters written, which becomes the string's length.
  // Milliseconds are dropped: 1500 gives "1970-01-01 00:00:01 UTC".
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S UTC", &parts)};
}

void output(std::string_view title, std::string_view memory, int levels, int loops) {
  const double length = run.clock ? static_cast<double>(now() - run.begun) / 1000 : 0;
  Logging::trace("***SOAK ", title, "***\n", "Levels soaked: ", levels, "\nGame loops: ", loops,
                 "\nSoak start: ", run.clock ? utc(run.begun) : "none", "\nSoak length: ", length,
                 " seconds\nStart RAM: ", run.memoryThen, "\n", memory, " RAM: ", run.memory(), "\n");
  Logging::trace("*********");
}

}  // namespace

void GameAIController::startSoak(const rt::Clock& clock, std::function<double()> memoryUsed) {
  // The clock and the memory function must be in place first, because now() and memory() in the
  // next two steps read them from here.
  run = {&clock, std::move(memoryUsed)};
  run.begun = now();
  run.memoryThen = run.memory();
  addSoakHistory("Soak Start");
}

void GameAIController::addSoakHistory(std::string_view line) {
  Logging::trace("SOAK INFO:", utc(now()), ": ", line);
}

bool GameAIController::shouldMoveOn() {
  // True after a win, when the losses are wiped, or once the level is given up. With 1 to 4 losses
  // in a row it is false, and from 5 on true again.
  return _soakLosses == 0 || _soakLosses >= LOSSES_ALLOWED;
}

void GameAIController::outputPartialSoakResults() {
  output("PROGRESS", "Current", _soakLevels, _soakLoops);
}

void GameAIController::outputSoakResults() {
  output("RESULTS", "End", _soakLevels, _soakLoops);
}

}  // namespace match
