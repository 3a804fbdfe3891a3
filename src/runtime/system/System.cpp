#include "runtime/system/System.h"

#include <cstdlib>

#include "runtime/core/Log.h"

namespace rt {
namespace {

std::string variable(std::string_view appName, std::string_view ending) {
  std::string name = join(appName, ending);
  for (char& letter : name) {
    if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 32);
  }
  return name;
}

std::string dataFolder(std::string_view appName, const std::string& given) {
  if (!given.empty()) return given;
  const char* told = std::getenv(variable(appName, "_DATA").c_str());
  return told && *told ? told : AppFolder::dataPath(appName);
}

// Data that lie in a place of their own bring their key with them, so that test runs leave the player's
// alone.
std::string settingsFolder(std::string_view appName, const std::string& data) {
  return data == AppFolder::dataPath(appName) ? AppFolder::settingsPath(appName) : data + ".keys";
}

}  // namespace

System::System(std::string_view appName, const Places& places)
    : content(Folder::findContent(places.content, variable(appName, "_CONTENT").c_str())),
      data(dataFolder(appName, places.data)),
      settings(settingsFolder(appName, data.path())),
      vault(settings),
      device(data.path()),
      network(http),
      launch(data) {}

void System::update() {
  launch.update();
  network.update();
  http.update();
  content.update();
  data.update();
  modules.update();
}

}  // namespace rt
