#pragma once

#include "runtime/core/EventDispatcher.h"

namespace gs {

struct QuestState {
  static constexpr std::string_view STATE_STR = "state";
  static constexpr int LOCKED = 0, AVAILABLE = 1, IN_PROGRESS = 2, ABLE_TO_COMPLETE = 3, COMPLETED = 4,
                       REWARDS_GRANTED = 5, EXPIRED = 6;
};

struct QuestEvent {
  static constexpr std::string_view QUEST_STATE_CHANGED = "QuestStateChanged";
  // With a list of quests whose reward has changed, and can be had again.
  static constexpr std::string_view REWARDS_CONFIG_CHANGE = "RewardsConfigChange";
  // With the "id" and the "quest" as it was.
  static constexpr std::string_view QUEST_REMOVED = "QuestRemoved";
};

// Quests that the server's settings define and the player's state keeps. Their requirements are expressions
// over that state. Nothing moves by itself: the game runs the checks when something may have come of it,
// starts what is available, and grants what `getReward` returns.
class QuestManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.quests.QuestManager";
  using Id = std::string_view;

  // False for one that isn't available. One that is judged by another game waits for the server's answer.
  virtual bool activateQuest(Id id) = 0;
  // All of these, in the order in which a quest gains most.
  virtual void runChecks() = 0;
  virtual void runUnlockRequirementsCheck() = 0;
  virtual void runCompletionRequirementsCheck() = 0;
  virtual void runExpireRequirementsCheck() = 0;
  virtual void runRevertCompletionCheck() = 0;

  // Null for unknown ones.
  virtual rt::Value getQuestConfig(Id id) const = 0;
  virtual rt::Value getQuestState(Id id) = 0;
  // By their ids.
  virtual rt::Value getQuestStates(int state) = 0;
  // {key: {"type", "amount", "data"}}, once; null when there is nothing to be had.
  virtual rt::Value getReward(Id id) = 0;
  // For each requirement {"progress": from 0 to 100, "label"}; null for unknown quests.
  virtual rt::Value getProgress(Id id) = 0;

  // With the quests that belong to it.
  virtual void resetQuest(Id id) = 0;
  virtual bool completeManualQuest(Id id) = 0;
  // From any state; false for unknown ones.
  virtual bool forceComplete(Id id) = 0;
  virtual bool isCompleted(Id id) = 0;
  // In milliseconds; -1 for a quest without an end.
  virtual double getTimeToExpiration(Id id) = 0;
  // A changed rule counts from then on.
  virtual void removeRecurrenceCacheEntry(Id id) = 0;
};

}  // namespace gs
