#pragma once

#include "features/events/EventInstance.h"
#include "features/fiesta/EpicFiestaTrackingManager.h"

namespace match {

// One fiesta: a row of levels on a map of its own, to be won one after the other. A lost one leads back to
// the first; the last one brings the prize, which is claimed on the main map.
class EpicFiestaEventInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "epicFiestaEvent";

  EpicFiestaEventInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<EpicFiestaEventInstance>> fields();
  // Whether what was kept of one still has a prize for the player.
  static bool owes(const rt::Value& entry);

  // Those of the main map that are played anew, by numeric id.
  const rt::Value& levels() const { return _levels; }
  int levelCount() const { return static_cast<int>(_levels.size()); }
  // The one that is next, from 1 on.
  int currentLevel() const { return _currentLevel; }
  void setCurrentLevel(int level);
  // None of its levels has been won yet.
  bool isNew() const { return data["isWonAtAll"].isNone(); }

  // What belongs to its style. Whether the game has it is another question.
  std::string mapBackgroundName() const { return "map_" + _eventStyle; }
  std::string mapSceneName() const { return "map_scene_" + _eventStyle; }
  std::string mapLayoutName() const { return "Episode_" + _eventStyle + "Layout"; }
  std::string levelBackgroundName() const { return "background_" + _eventStyle; }

  // The next one was won.
  void addCurrentLevel();
  // One was lost or left.
  void resetCurrentLevel();

  void initEvent() override;
  void resetEvent() override;
  void updateEventData(const rt::Value& entry, bool dispatch = true) override;
  std::vector<RewardDef> claimRewards(int tier = -1) override;
  Name getCurrentEventStatusForSocialPanel() const override;

 protected:
  void read(const rt::Value& entry) override;
  void onDispose() override;

 private:
  std::string _eventStyle;
  rt::Value _levels = rt::Value::list();
  int _currentLevel = -1;
  rt::Ref<EpicFiestaTrackingManager> _epicFiestaTrackingManager;
};

}  // namespace match
