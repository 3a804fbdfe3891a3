/*
 * Serves the loading screen from a saved count of starts and a list of configured tips. Each
 * question about the button raises the count and saves it at once, while a tip is drawn at random
 * from those whose requirement the player meets. What recover() puts back is where the next
 * question counts on from.
 */
#include "features/start/LoadingFlowManager.h"

#include "app/MathUtil.h"
#include "config/ModelManager.h"

namespace match {

LoadingFlowManager::LoadingFlowManager(Player player, gs::Persistence* persistence)
    : _player(std::move(player)), _persistence(persistence) {
  if (_persistence) _persistence->registerSource(*this);
}

bool LoadingFlowManager::maxMenuCapReached() {
  ++_starts;
  if (_persistence) _persistence->persist(*this);
  // From -1 the first three calls reach 0, 1 and 2 and leave the button; the fourth reaches 3.
  return _starts >= MAX_MENU_CAP || _player.isSocialConnected();
}

rt::Value LoadingFlowManager::getFlowTip() const {
  rt::Value::List suiting;
  for (const rt::Value& tip :
       ModelManager::instance().data(ModelManager::LOADING_FLOW_CONFIG)["tips"].items()) {
    if (suits(tip)) suiting.push_back(tip);
  }
  return MathUtil::randomSelect(suiting);
}

bool LoadingFlowManager::suits(const rt::Value& tip) const {
  const std::string& requirement = tip["requirement"].text();
  const int level = tip["requirementAmount"].integer();
  if (requirement.empty()) return true;
  if (requirement == "minLevel") return _player.unlockedLevelId() >= level;
  if (requirement == "maxLevel") return _player.unlockedLevelId() <= level;
  if (requirement == "socialConnected") return _player.isSocialConnected();
  // A requirement unknown here suits nobody, so its tip is left out.
  return requirement == "noSocialConnected" && !_player.isSocialConnected();
}

rt::Value LoadingFlowManager::persist(std::string_view) {
  return rt::Value::object({{"currentMenuScreenCap", _starts}});
}

void LoadingFlowManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _starts = blob["currentMenuScreenCap"].integer(-1);
}

}  // namespace match
