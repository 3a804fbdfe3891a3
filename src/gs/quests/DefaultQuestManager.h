#pragma once

#include "gs/di/Injector.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/quests/QuestManager.h"
#include "gs/quests/QuestRequirements.h"
#include "gs/services/AsyncOpManager.h"
#include "gs/services/Configuration.h"
#include "gs/system/Environment.h"

namespace gs {

// The state's first way has the quests written by an operation, from a copy; the second changes them in
// place.
class DefaultQuestManager : public QuestManager, public Lifecycle, public Persistable {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultQuestManager(rt::Ref<SystemServices> system, rt::Ref<Configuration> configuration,
                      rt::Ref<StateManager> state, rt::Ref<AsyncOpManager> asyncOps,
                      rt::Ref<Environment> environment, rt::Ref<Persistence> persistence);

  void onStartup() override;

  bool activateQuest(Id id) override;
  void runChecks() override;
  void runUnlockRequirementsCheck() override;
  void runCompletionRequirementsCheck() override;
  void runExpireRequirementsCheck() override;
  void runRevertCompletionCheck() override;
  rt::Value getQuestConfig(Id id) const override;
  rt::Value getQuestState(Id id) override;
  rt::Value getQuestStates(int state) override;
  rt::Value getReward(Id id) override;
  rt::Value getProgress(Id id) override;
  void resetQuest(Id id) override;
  bool completeManualQuest(Id id) override;
  bool forceComplete(Id id) override;
  bool isCompleted(Id id) override;
  double getTimeToExpiration(Id id) override;
  void removeRecurrenceCacheEntry(Id id) override;

  // Writes the quests if they have changed.
  void update();
  bool isDirty = false;
  // What requirements read as "session".
  rt::Value SessionStore;

  std::string_view persistableName() const override { return "com.orvo.gs.quests.DefaultQuestManager"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  void onCreated() override;

 private:
  const rt::Value& userState() const;
  // By their ids, to be changed in place.
  rt::Value quests();
  rt::Value definition(Id id) const { return _definitions[id]; }
  void readDefinitions();
  void copyQuests();
  bool changeState(Id id, int newState, bool force = false);
  // Calls for each quest that is in that state, then writes.
  void check(int state, const std::function<void(const std::string& id)>& act);

  // ## What a quest asks for
  bool checkUnlockedRequirements(const std::string& id);
  bool checkCompletionRequirements(Id id);
  bool checkExpireRequirements(Id id);
  bool isWithinRecurrence(const std::string& id, const rt::Value& rule);
  bool isManual(Id id) const;
  rt::Value getCompletionUState(Id id) const;
  // With `keeps` the values of before stay, unless the settings want them anew.
  void evalLocals(Id id, const rt::Value& state, const char* into, bool keeps = false);

  void expire(const std::string& id);
  void reset(const std::string& id);
  rt::Value buildReward(const rt::Value& definition) const;

  // ## Changed settings
  void reconfigureQuests();
  void notifyRemovedQuests();
  // True when its reward can be had again.
  bool reconfigure(const std::string& id);
  void validateSubquests(Id id) const;

  // ## Quests that another game judges
  using Answered = std::function<void(bool isKnown)>;
  void xPromoUserStateOp(const std::string& gameId, Answered answered);
  void updateXpromoUserStates();

  rt::Ref<SystemServices> _system;
  rt::Ref<Configuration> _configuration;
  rt::Ref<StateManager> _state;
  rt::Ref<AsyncOpManager> _asyncOps;
  rt::Ref<Persistence> _persistence;
  const int _version;
  QuestRequirements _requirements;
  rt::Value _definitions;
  rt::Value _copy = rt::Value::object();
  // By quest: when it can be had.
  rt::Value _questRecurrenceCache = rt::Value::object();
  // By game: the player's state there.
  rt::Value _xPromoUserStates = rt::Value::object();
  Logger _logger{"com.orvo.gs.quests.DefaultQuestManager"};
};

}  // namespace gs
