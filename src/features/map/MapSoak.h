#pragma once

#include "runtime/core/Object.h"

namespace match {

// Where the computer plays level after level to find faults, it goes on from the map by itself.
struct MapSoak {
  // After a while, unless `map` has gone until then.
  static void goOn(rt::Object& map);

 private:
  static void advanceSoakLevel();
  static void prestartSoakLevel();
};

}  // namespace match
