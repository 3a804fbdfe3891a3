#pragma once

#include <string>
#include <string_view>

#include "runtime/system/Device.h"
#include "runtime/system/Files.h"
#include "runtime/system/Http.h"
#include "runtime/system/Launch.h"
#include "runtime/system/Links.h"
#include "runtime/system/NativeModules.h"
#include "runtime/system/Network.h"
#include "runtime/system/Vault.h"

namespace rt {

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

  // Answers from outside: what has come since the last frame.
  void update();

  Folder content;
  AppFolder data;
  AppFolder settings;
  Vault vault;
  Device device;
  Http http;
  Network network;
  Links links;
  Launch launch;
  NativeModules modules;
};

}  // namespace rt
