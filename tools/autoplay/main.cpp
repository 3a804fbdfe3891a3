// Plays levels a thousand times and says how hard they are.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

#include "common/Files.h"
#include "configs/text/ConfigText.h"
#include "controller/ai/AiResults.h"
#include "levels/text/LevelText.h"
#include "model/QuietBoard.h"
#include "runtime/core/Log.h"

namespace fs = workshop::fs;
using namespace match;

namespace {

constexpr const char* USAGE = R"(usage: autoplay [--games N] [--seed N] [--moves] CONTENT [LEVEL…]

Plays the levels below the folder CONTENT, or only those named like 1_5, and prints a table:

  careless   a player who makes any move that matches
  careful    one who always makes the move that helps the goals most
  won        in percent of the games, and the moves left on average in those
  scores     of the careful player's wins: the lowest tenth, the middle, the highest tenth
  lacked     what was missing on average in the careful player's lost games
  shuffles   how often a game of either has no move left
  waves      of a game's longest turn: in the middle, and in one of a hundred games

With --moves it plays on until a level is won, and says how many moves each player needs for that in 10, 20 … 90
of a hundred games. "Curve" is the number with which the level takes its place among the others: both players
together win as often as they should there.
)";

// One set of options serves both players and every level, so their figures can be compared.
struct Options {
  int games = 1000;
  int seed = 1;
  bool countsMoves = false;
  fs::path content;
  std::vector<std::string> levels;
};

// False means that the usage should be shown: for an unknown option, a missing folder or a number
// of games below 1.
bool read(int count, char** arguments, Options& options) {
  for (int i = 1; i < count; ++i) {
    const std::string word = arguments[i];
    // As the last word, "--games" or "--seed" has no number to take; it then falls through to the
    // test for unknown options and is refused.
    if ((word == "--games" || word == "--seed") && i + 1 < count) {
      (word == "--games" ? options.games : options.seed) = std::atoi(arguments[++i]);
    } else if (word == "--moves") {
      options.countsMoves = true;
    } else if (word.starts_with("--")) {
      return false;
    } else if (options.content.empty()) {
      // The first word that isn't an option is the folder, and all later ones name levels.
      options.content = word;
    } else {
      options.levels.push_back(word);
    }
  }
  return !options.content.empty() && options.games > 0;
}

std::vector<rt::Ref<LevelDef>> readLevels(const Options& options) {
  const fs::path folder = options.content / "levels", legend = folder / "legend.txt";
  // The legend is read once, and each level file then starts with a copy of this reader instead of
  // reading it again.
  levels::Reader common;
  common.read(workshop::linesOf(legend, workshop::readFile(legend)));
  // Keyed by number, so the levels come out in playing order whatever their files are called. Of
  // two with the same number, the one read later stays.
  std::map<int, rt::Ref<LevelDef>> found;
  for (const fs::path& file : workshop::filesBelow(folder, ".txt")) {
    if (file == legend) continue;
    levels::Reader reader = common;
    for (const rt::Value& record : reader.read(workshop::linesOf(file, workshop::readFile(file)))) {
      auto level = rt::make<LevelDef>();
      level->fromJSONObject(record);
      // Without names on the command line every level is wanted.
      const bool isWanted = options.levels.empty() || std::find(options.levels.begin(), options.levels.end(),
                                                                level->id()) != options.levels.end();
      if (isWanted) found[level->numericId] = level;
    }
  }
  std::vector<rt::Ref<LevelDef>> levels;
  for (auto& [id, level] : found) levels.push_back(level);
  // A misspelt name stops the run before any level is played, rather than just missing from the
  // table.
  for (const std::string& name : options.levels) {
    const auto isIt = [&name](const rt::Ref<LevelDef>& level) { return level->id() == name; };
    if (std::none_of(levels.begin(), levels.end(), isIt))
      throw std::runtime_error("there is no level " + name + " below " + folder.string());
  }
  return levels;
}

// One player at one table.
struct Table : QuietBoard<> {
  Table(const Options& options, int aiLevel)
      : QuietBoard(readSettings(options.content / "configs"),
                   {.aiMode = true, .aiManyMode = true, .aiBonusMode = true, .aiLevel = aiLevel},
                   options.seed) {}

  static BoardConfig readSettings(const fs::path& configs) {
    BoardConfig config;
    config.readGameBoardConfig(configs::readConfig(configs / "gameBoardConfig.jsonc")["data"]);
    config.readLevelEditTemplate(configs::readConfig(configs / "levelEditTemplate.jsonc")["data"]);
    return config;
  }

  AiResults play(LevelDef& level, const Options& options) {
    // Starting again from the seed makes a level's figures independent of the levels played before
    // it, and gives both players the same start.
    random = RandomUtil(options.seed);
    AiResults results;
    if (!board->loadLevel(level)) return results;
    // One endless game is enough to give up on the level.
    for (int i = 0; i < options.games && !isEndless(results); ++i) {
      board->aiPlayOneGame();
      results.add(board->aiResult);
    }
    return results;
  }
  // Looking at the last game will do, since play() stops right after the first endless one.
  static bool isEndless(const AiResults& results) {
    return !results.games().empty() && results.games().back().isEndless;
  }
};

// Such a level has no figures.
void printEndless(const LevelDef& level) {
  std::printf("| %s | %s | plays itself for ever |\n", level.id().c_str(), level.title.c_str());
}

double percentWon(const AiResults& results) {
  return 100.0 * results.won() / static_cast<double>(results.games().size());
}

// The goal's own id comes first, then the score; after that a goal for match objects goes by its
// colour and any other by its type.
std::string nameOf(const LevelRequirementDef& goal) {
  if (!goal.id.empty()) return goal.id;
  if (goal.type == LevelRequirementDef::Type::SCORE) return "score";
  const bool isColour = goal.object_type == GameObjectType::MATCH_OBJECT;
  return std::string(isColour ? toText(goal.color) : toText(goal.object_type));
}

// For each goal, what was missing on average in the lost games alone: 3 in one and 4 in another
// give "3.5 " and the goal's name. The entries of game.missing are taken to be in the order of the
// goals.
std::string lacked(const AiResults& results, const LevelDef& level) {
  const auto goals = LevelRequirementDef::readAll(level.goals);
  const int lost = static_cast<int>(results.games().size()) - results.won();
  std::string text;
  // Without a lost game there is nothing to divide by, and the cell stays empty.
  for (size_t i = 0; i < goals.size() && lost > 0; ++i) {
    double missing = 0;
    // Won games add nothing, and a goal that was more than met counts as 0, so it can't make up
    // for another game.
    for (const AiGameResult& game : results.games()) missing += game.won ? 0 : std::max(game.missing[i], 0);
    char share[32];
    std::snprintf(share, sizeof share, "%.1f ", missing / lost);
    text += (text.empty() ? "" : ", ") + (share + nameOf(*goals[i]));
  }
  return text;
}

void printFigures(Table& careless, Table& careful, LevelDef& level, const Options& options) {
  const AiResults any = careless.play(level, options), best = careful.play(level, options);
  // One player stuck for ever is enough to leave out the figures of both.
  if (Table::isEndless(any) || Table::isEndless(best)) return printEndless(level);
  std::string stars;
  for (int score : level.scores) stars += (stars.empty() ? "" : " ") + std::to_string(score);
  // The mean of the two players' averages, each having played the same number of games.
  const double shuffles = (any.averageShuffles() + best.averageShuffles()) / 2;
  std::printf("| %s | %s | %d | %.0f %% | %d | %.0f %% | %d | %d %d %d | %s | %s | %.1f | %d %d |\n",
              level.id().c_str(), level.title.c_str(), level.limit, percentWon(any), any.movesLeft().average,
              percentWon(best), best.movesLeft().average, best.scoreAt(0.1), best.scoreAt(0.5),
              best.scoreAt(0.9), stars.c_str(), lacked(best, level).c_str(), shuffles,
              best.longestTurnAt(0.5), best.longestTurnAt(0.99));
}

// In percent, for both players together. A land begins gently, has three hard levels and ends with the
// hardest, and each is a little harder than the one before it.
int shareToWin(const LevelDef& level) {
  // Each episode takes 3 off, and the place within it adds or takes its own: game 1 of episode 1
  // gets 72 + 15 = 87, game 5 of episode 2 gets 72 - 3 - 9 = 60. Game 15 of episode 11 would get
  // 27 and is held at 30.
  constexpr int FIRST_LAND = 72, LAND = 3, HARDEST = 30;
  constexpr int PLACES[] = {15, 9, 4, -2, -9, 7, 3, 0, -4, -11, 8, 3, -1, -7, -15};
  // Games count from 1, and after the fifteenth the places start over.
  const auto place = static_cast<size_t>(level.game - 1) % std::size(PLACES);
  return std::max(FIRST_LAND - LAND * (level.episode - 1) + PLACES[place], HARDEST);
}

// What a level gives in moves counts as saved.
std::vector<int> movesNeeded(const AiResults& results, int limit) {
  // With a limit of 150, a game won with 128 moves left needed 22. A lost game counts as the full
  // limit, which stands for "not won".
  std::vector<int> needed;
  for (const AiGameResult& game : results.games())
    needed.push_back(game.won ? limit - game.movesLeft : limit);
  // printMoves() picks its figures by position, so the order matters.
  std::sort(needed.begin(), needed.end());
  return needed;
}

void printMoves(const std::vector<int>& needed, int limit) {
  for (size_t tenth = 1; tenth < 10; ++tenth) {
    // Of 1000 sorted games the first figure is the one at index 100: about a tenth of the games
    // needed no more moves than that.
    const int moves = needed[needed.size() * tenth / 10];
    // A dash says that this share of the games wasn't won below the limit.
    std::printf(moves < limit ? " %d" : " -", moves);
  }
  std::printf(" |");
}

void printMovesNeeded(Table& careless, Table& careful, LevelDef& level, const Options& options) {
  constexpr int ENDLESS = 150;
  // The level is played with the higher limit from here on, and its own is kept for the table. The
  // level isn't set back, which is fine as long as each is played once a run.
  const int limit = std::exchange(level.limit, ENDLESS);
  const AiResults any = careless.play(level, options), best = careful.play(level, options);
  if (Table::isEndless(any) || Table::isEndless(best)) return printEndless(level);
  std::printf("| %s | %s | %d |", level.id().c_str(), level.title.c_str(), limit);
  std::vector<int> all;
  for (const AiResults* results : {&any, &best}) {
    const std::vector<int> needed = movesNeeded(*results, ENDLESS);
    printMoves(needed, ENDLESS);
    // Both players' games go into one heap, because the share to win is meant for the two
    // together.
    all.insert(all.end(), needed.begin(), needed.end());
  }
  std::sort(all.begin(), all.end());
  // With 2000 games in all and a share of 60, this is the one at index 1200: given that many
  // moves, about 60 in a hundred are won. The share is 87 at most, so the index stays inside the
  // list.
  std::printf(" %d |\n", all[all.size() * static_cast<size_t>(shareToWin(level)) / 100]);
}

}  // namespace

// The try spans the whole function, so errors in setting up the tables, reading levels or playing
// all end in one plain line and the result 1.
int main(int count, char** arguments) try {
  Options options;
  if (!read(count, arguments, options)) {
    std::fputs(USAGE, stderr);
    return 2;
  }
  // Keeps the board's lesser messages from mixing with the table.
  rt::setLogLevel(rt::LogLevel::warning);
  // The two players differ only in their aiLevel.
  Table careless(options, 0), careful(options, 4);
  std::printf(
      options.countsMoves
          ? "| level | title | moves | careless needs | careful needs | curve |\n|---|---|---|---|---|---|\n"
          : "| level | title | moves | careless won | left | careful won | left | scores | stars at | "
            "lacked | shuffles | waves |\n|---|---|---|---|---|---|---|---|---|---|---|---|\n");
  for (const rt::Ref<LevelDef>& level : readLevels(options)) {
    (options.countsMoves ? printMovesNeeded : printFigures)(careless, careful, *level, options);
    // A level can take long, so its row is shown at once even when the output goes to a file or a
    // pipe.
    std::fflush(stdout);
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
