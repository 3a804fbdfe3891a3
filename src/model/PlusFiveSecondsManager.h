#pragma once

#include "model/IObjectiveManager.h"

namespace match {

class Board;

// Levels against the clock have no rules of their own: their pieces do all there is to do.
// It only keeps the place.
class PlusFiveSecondsManager : public IObjectiveManager {
 public:
  explicit PlusFiveSecondsManager(Board&) {}
  void init() override {}
  void reset() override {}
};

}  // namespace match
