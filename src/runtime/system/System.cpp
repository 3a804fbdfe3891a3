#include "runtime/system/System.h"

#include <cstdlib>
#include <memory>

#include "runtime/core/Log.h"
#include "runtime/system/Device.h"
#include "runtime/system/Http.h"
#include "runtime/system/Launch.h"
#include "runtime/system/Links.h"
#include "runtime/system/NativeModules.h"
#include "runtime/system/Network.h"
#include "runtime/system/Vault.h"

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

struct System::Services {
  Services(AppFolder& data, AppFolder& settings)
      : vault(settings), device(data.path()), network(http), launch(data) {}

  Vault vault;
  Device device;
  Http http;
  Network network;
  Links links;
  Launch launch;
  NativeModules modules;
};

System::System(std::string_view appName, const Places& places)
    : content(Folder::findContent(places.content, variable(appName, "_CONTENT").c_str())),
      data(dataFolder(appName, places.data)),
      settings(settingsFolder(appName, data.path())),
      _services(std::make_unique<Services>(data, settings)),
      vault(_services->vault),
      device(_services->device),
      http(_services->http),
      network(_services->network),
      links(_services->links),
      launch(_services->launch),
      modules(_services->modules) {}

System::~System() = default;

void System::update() {
  launch.update();
  network.update();
  http.update();
  content.update();
  data.update();
  modules.update();
}

}  // namespace rt
