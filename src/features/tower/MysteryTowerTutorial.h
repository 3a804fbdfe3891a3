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

  // `layer` has a panel for each step, by its name. What was `unread` on another layer comes again.
  MysteryTowerTutorial(MysteryTowerManager& tower, rt::Container& layer, std::vector<std::string> unread);

  // Those of the steps that the player hasn't seen, and then the call, at once when there are none.
  void show(std::vector<std::string> steps, Call then);
  // The panel that is seen, and those that follow it.
  const std::vector<std::string>& unread() const { return _unread; }

 private:
  MysteryTowerManager& _tower;
  rt::Container& _layer;
  std::vector<std::string> _unread;
  Call _next;
};

}  // namespace match
