/*
 * Walks through the tutorial's panels, one tap at a time. Each tap runs the kept call, which shows
 * the remaining steps or, when none are left, hides the layer and continues.
 */
#include "features/tower/MysteryTowerTutorial.h"

#include <algorithm>
#include <utility>

#include "features/tower/MysteryTowerManager.h"

namespace match {

MysteryTowerTutorial::MysteryTowerTutorial(MysteryTowerManager& tower, rt::Container& layer,
                                           std::vector<std::string> unread)
    : _tower(tower), _layer(layer), _unread(std::move(unread)) {
  _layer.setVisible(false);
  _layer.on("triggered", *this, [this](rt::Event&) {
    // Emptied before it runs, since the call usually sets the next one.
    if (_next) std::exchange(_next, {})();
  });
}

void MysteryTowerTutorial::show(std::vector<std::string> steps, Call then) {
  std::erase_if(steps, [this](const std::string& step) {
    return _tower.isStepDone(step) && std::find(_unread.begin(), _unread.end(), step) == _unread.end();
  });
  _unread = steps;
  _layer.setVisible(!steps.empty());
  if (steps.empty()) return then();
  const std::string shown = steps.front();
  for (const char* step : MysteryTowerManager::TUTORIAL_STEPS)
    if (rt::DisplayObject* panel = _layer.find(step)) panel->setVisible(step == shown);
  // Done as soon as it is shown; it stays in the unread list until the tap.
  _tower.setStepDone(shown);
  steps.erase(steps.begin());
  _next = [this, steps = std::move(steps), then = std::move(then)] { show(steps, then); };
}

}  // namespace match
