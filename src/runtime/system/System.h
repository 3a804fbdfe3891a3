#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "runtime/system/Files.h"

namespace rt {

class Device;
class Http;
class Launch;
class Links;
class NativeModules;
class Network;
class Vault;

// Everything that the game asks of the machine it runs on, in one place.
class System {
 public:
  // Folders that a tester or developer names; "" for the usual ones.
  struct Places {
    std::string content;
    std::string data;
  };

  // For an app named "velloran" the variables VELLORAN_CONTENT and VELLORAN_DATA name folders too.
  explicit System(std::string_view appName, const Places& places = {});
  ~System();

  // Answers from outside: what has come since the last frame.
  void update();

  Folder content;
  AppFolder data;
  AppFolder settings;

 private:
  // Nearly every file comes by here, and few need more than the folders.
  struct Services;
  const std::unique_ptr<Services> _services;

 public:
  Vault& vault;
  Device& device;
  Http& http;
  Network& network;
  Links& links;
  Launch& launch;
  NativeModules& modules;
};

}  // namespace rt
