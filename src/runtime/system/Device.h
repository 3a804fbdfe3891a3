#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace rt {

// What the machine tells about itself, read anew at each access. Any fact can be given another source: the
// window knows the safe insets, tests and developers pretend to have another device.
class Device {
 public:
  // Distances from the screen's edges that a cutout or round corners take, in pixels.
  struct Insets {
    int top = 0, bottom = 0, left = 0, right = 0;
  };

  // `dataPath` lies on the disk whose free space counts.
  explicit Device(std::string dataPath);

  // The platform's name, such as "Linux" or "Android".
  std::string maker() const { return fact("maker").text(); }
  // System and version, such as "Linux 6.1.0".
  std::string system() const { return fact("system").text(); }
  std::string model() const { return fact("model").text(); }
  // The player's languages, the preferred one first: "en-US", "fr".
  std::vector<std::string> languages() const;
  // "US"; "" when unknown.
  std::string region() const { return fact("region").text(); }
  Insets insets() const;
  // Bytes that the game uses now, that the machine has, and that are free where the game saves.
  double memoryUsed() const { return fact("memoryUsed").number(); }
  double memoryTotal() const { return fact("memoryTotal").number(); }
  double freeSpace() const { return fact("freeSpace").number(); }

  Value fact(std::string_view name) const;
  void set(std::string_view name, Value value);
  void setSource(std::string_view name, std::function<Value()> source);

 private:
  std::map<std::string, std::function<Value()>, std::less<>> _sources;
};

}  // namespace rt
