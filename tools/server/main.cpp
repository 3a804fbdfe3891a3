// A server for games on this machine, for trying things out.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

#include "server/door/HttpDoor.h"

namespace {

constexpr const char* USAGE = R"(usage: server [--port 7080] FOLDER

Answers games that are started with --server http://127.0.0.1:7080. FOLDER is its world: a few JSON files that
may be edited at any time, and what it keeps of players. See tools/server/world/README.md.
)";

}  // namespace

int main(int count, char** words) {
  const std::vector<std::string> arguments(words + 1, words + count);
  const bool hasPort = arguments.size() == 3 && arguments[0] == "--port";
  const int port = hasPort ? std::atoi(arguments[1].c_str()) : 7080;
  // atoi gives 0 for text that does not begin with a number, so the test port <= 0 turns away
  // "--port abc" as well as port 0, which the door itself would take as any free one. A last word
  // that begins with -- is an option out of place and no folder.
  if ((arguments.size() != 1 && !hasPort) || arguments.back().starts_with("--") || port <= 0) {
    std::fputs(USAGE, stderr);
    return 2;
  }
  const std::string folder = std::filesystem::absolute(arguments.back());
  const rt::Clock clock;
  const auto server = rt::make<gs::GameServer>(clock, std::random_device()(), folder);
  // The letter is an unsigned char because a plain char may be negative, and then the bytes of
  // UTF-8 letters beyond ASCII would count as below a space. A line break becomes a space too, so
  // each piece of news stays on one line.
  server->onNews = [](std::string line) {
    // Players say what they like, but only that.
    std::ranges::replace_if(
        line, [](unsigned char letter) { return letter < ' ' || letter == 127; }, ' ');
    std::puts(line.c_str());
    std::fflush(stdout);
  };
  try {
    server::HttpDoor door(*server);
    door.open(port);
    std::printf("%s, with the world in %s\n", door.url().c_str(), folder.c_str());
    std::fflush(stdout);
    door.wait();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "server: %s\n", error.what());
    return 1;
  }
}
