#include "features/tower/MysteryTowerTutorial.h"

#include <algorithm>
#include <utility>

#include "features/tower/MysteryTowerManager.h"

namespace match {

MysteryTowerTutorial::MysteryTowerTutorial(MysteryTowerManager& tower, rt::Container& layer)
    : _tower(tower), _layer(layer) {
  _layer.setVisible(false);
  _layer.on("triggered", *this, [this](rt::Event&) {
    if (_next) std::exchange(_next, {})();
  });
}

void MysteryTowerTutorial::show(std::vector<std::string> steps, Call then) {
  const auto next = std::find_if(steps.begin(), steps.end(),
                                 [this](const std::string& step) { return !_tower.isStepDone(step); });
  _layer.setVisible(next != steps.end());
  if (next == steps.end()) return then();
  const std::string shown = *next;
  for (const char* step : MysteryTowerManager::TUTORIAL_STEPS)
    if (rt::DisplayObject* panel = _layer.find(step)) panel->setVisible(step == shown);
  _tower.setStepDone(shown);
  steps.erase(steps.begin(), next + 1);
  _next = [this, steps = std::move(steps), then = std::move(then)] { show(steps, then); };
}

}  // namespace match
