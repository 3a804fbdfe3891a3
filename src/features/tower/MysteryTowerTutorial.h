#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/stage/Container.h"

namespace match {

class MysteryTowerManager;

// Shows who climbs for the first time what there is, a panel at a time; each waits for a tap. A panel that
// was seen never comes again.
class MysteryTowerTutorial final : public rt::Object {
 public:
  using Call = std::function<void()>;

  // `layer` has a panel for each step, by its name.
  MysteryTowerTutorial(MysteryTowerManager& tower, rt::Container& layer);

  // Those of the steps that the player hasn't seen, and then the call, at once when there are none.
  void show(std::vector<std::string> steps, Call then);

 private:
  MysteryTowerManager& _tower;
  rt::Container& _layer;
  Call _next;
};

}  // namespace match
