// The game-services library as another game uses it: a script says what it does, a call a line.

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <string>
#include <vector>

#include "client/script/Script.h"

namespace {

constexpr const char* USAGE = R"(usage: client [--server http://127.0.0.1:7080] FOLDER [SCRIPT]

Plays a script against ./serve, and writes down what comes of each line. FOLDER keeps the player. Without a
SCRIPT it reads what you type. See tools/client/README.md.
)";

}  // namespace

int main(int count, char** words) {
  std::vector<std::string> arguments(words + 1, words + count);
  std::string server = "http://127.0.0.1:7080";
  // The option counts only in first place and with a folder after its address. A bare "--server
  // ADDRESS" stays in the list and is turned away below, since its first word begins with dashes.
  if (arguments.size() > 2 && arguments[0] == "--server") {
    server = arguments[1];
    arguments.erase(arguments.begin(), arguments.begin() + 2);
  }
  if (arguments.empty() || arguments.size() > 2 || arguments[0].starts_with("--")) {
    std::fputs(USAGE, stderr);
    return 2;
  }
  std::ifstream file;
  if (arguments.size() == 2) file.open(arguments[1]);
  if (arguments.size() == 2 && !file) {
    std::fprintf(stderr, "client: there is no %s\n", arguments[1].c_str());
    return 2;
  }
  // Made absolute, so that the folder stays the same whatever the working directory becomes.
  client::Script script(server, std::filesystem::absolute(arguments[0]), [](const std::string& line) {
    std::puts(line.c_str());
    std::fflush(stdout);
  });
  std::istream& lines = file.is_open() ? file : std::cin;
  // In a script file, the first line for which run returns false ends the program with 1. Typed
  // lines go on after it, so a slip doesn't end the session.
  for (std::string line; std::getline(lines, line);)
    if (!script.run(line) && file.is_open()) return 1;
}
