#pragma once

#include <functional>

#include "gs/core/Logger.h"
#include "gs/ops/StateManager.h"
#include "gs/services/AsyncOpManager.h"
#include "gs/services/Configuration.h"

namespace gs {

// A tree of tasks from the server's settings, which the player unlocks and then collects, and a chest with
// one reward after the other. The player's state has how far they are, "achievements"; each change of it is
// the operation "_ua", which the game brings, since it knows what its keys are worth.
class Achievements : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.achievements.Achievements";
  using Checked = std::function<void(const rt::Value& tasks)>;

  // {"locked": the next ones, "unlocked": those to be collected}.
  virtual rt::Value fetchAchievements() = 0;
  // The task, or null when it isn't its turn.
  virtual rt::Value unlockAchievement(std::string_view id) = 0;
  virtual rt::Value collectAchievement(std::string_view id) = 0;
  // The reward. When it's `charged`, that takes five keys; null without them.
  virtual rt::Value openChest(bool charged) = 0;
  virtual void clearAchievements() = 0;
  virtual int keys() const = 0;
  // Unlocks what the player has done in other games. The callback gets all that was asked for.
  virtual void checkCrossPromoAchievements(Checked callback) = 0;
};

class DefaultAchievements : public Achievements {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultAchievements(rt::Ref<AsyncOpManager> asyncOps, rt::Ref<StateManager> state,
                      rt::Ref<Configuration> configuration)
      : _asyncOps(std::move(asyncOps)), _state(std::move(state)), _configuration(std::move(configuration)) {}

  rt::Value fetchAchievements() override;
  rt::Value unlockAchievement(std::string_view id) override;
  rt::Value collectAchievement(std::string_view id) override;
  rt::Value openChest(bool charged) override;
  void clearAchievements() override;
  int keys() const override;
  void checkCrossPromoAchievements(Checked callback) override;

 private:
  rt::Value tasks() const { return _configuration->data()["achievements"]["tasks"]; }
  rt::Value record() const { return _state->userState()["achievements"]; }
  bool isIn(const char* list, const rt::Value& id) const;
  bool isParentCollected(const rt::Value& task) const;
  bool isAvailable(const rt::Value& task) const;
  void change(const char* action, rt::Value parameters = rt::Value::object());

  rt::Ref<AsyncOpManager> _asyncOps;
  rt::Ref<StateManager> _state;
  rt::Ref<Configuration> _configuration;
  Logger _logger{"com.orvo.gs.achievements.DefaultAchievements"};
};

}  // namespace gs
