/*
 * Holds the progress of one collection event: the goal, the pieces so far and the level they
 * belong to. addItemCount() books new pieces up to the goal, checkEventProgress() and the timer
 * signal completion, and claimRewards() hands out the prize and then asks for the event's end. The
 * badge reads the amounts of the last booking to show the pieces arriving.
 */
#include "features/collection/CollectionEventInstance.h"

#include <algorithm>

#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"

namespace match {

CollectionEventInstance::CollectionEventInstance(const FeatureServices& services, rt::Value entry)
    : EventInstance(services, std::move(entry)) {
  _eventKey = "collection_event_";
}

std::span<const Field<CollectionEventInstance>> CollectionEventInstance::fields() {
  using E = CollectionEventInstance;
  static constexpr Field<E> all[] = {
      field<&E::amountToCollect>("amountToCollect"), field<&E::gameObjectType>("gameObjectType"),
      field<&E::currentLevel>("currentLevel"),       field<&E::amountCollected>("amountCollected"),
      field<&E::_objectTexture>("objectTexture"),    field<&E::_objectiveTextKey>("objectiveTextKey"),
      field<&E::_eventTitleKey>("eventTitleKey")};
  return all;
}

void CollectionEventInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
}

bool CollectionEventInstance::owes(const rt::Value& entry) {
  const int goal = entry["amountToCollect"].integer();
  // A goal of 0 owes nothing; otherwise 0 of 0 would count as won.
  return goal > 0 && entry["amountCollected"].integer() >= goal;
}

std::string CollectionEventInstance::objectiveTextKey() const {
  return _objectiveTextKey.empty() ? gameObjectType + "_name" : _objectiveTextKey;
}

std::string CollectionEventInstance::eventTitleKey() const {
  return _eventTitleKey.empty() ? gameObjectType + "_collection_event_title" : _eventTitleKey;
}

int CollectionEventInstance::levelBefore() const {
  return services().user.unlockedLevelId() - 1;
}

void CollectionEventInstance::initEvent() {
  // Just -1 is replaced, so a level read from the entry stays.
  if (currentLevel == -1) currentLevel = levelBefore();
}

void CollectionEventInstance::resetEvent() {
  currentLevel = levelBefore();
  amountCollected = 0;
  updateTimeStamp();
}

void CollectionEventInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  // The new goal and type are set before the base class runs, so whatever it dispatches finds
  // them. The pieces collected so far stay.
  amountToCollect = fieldValue<int>(entry["amountToCollect"]);
  gameObjectType = fieldValue<std::string>(entry["gameObjectType"]);
  for (Name key : {"amountToCollect", "gameObjectType"}) keep(key, entry[key]);
  EventInstance::updateEventData(entry, dispatch);
}

void CollectionEventInstance::addItemCount(int amount) {
  // There can be more than the goal after updateEventData() has lowered it; the count is then left
  // alone.
  if (amount <= 0 || amountCollected > amountToCollect) return;
  currentLevel = services().user.currentLevelId();
  animatingCollection = true;
  lastAmountCollected = amount;
  // Must be worked out before amountCollected grows. With 8 of 10 and 5 new ones, 3 are over and 2
  // are added, so the count stops at exactly 10 and the prize becomes unclaimed.
  amountOver = std::max(amountCollected + amount - amountToCollect, 0);
  amountCollected += amount - amountOver;
  if (amountCollected == amountToCollect) unclaimed = true;
  keep("amountCollected", amountCollected);
  keep("currentLevel", currentLevel);
  updateTimeStamp();
}

void CollectionEventInstance::checkEventProgress() {
  // A completed event doesn't signal again.
  if (isGoalReached() && instanceState != STATE_COMPLETED) signal(EVENT_TYPE_COMPLETE);
}

// Whoever got there in time has won, also when nobody has looked since.
void CollectionEventInstance::onTimerUpdate() {
  // The moment of expiry itself already counts as over. The base class's handling is skipped here,
  // so that a reached goal ends as completed.
  if (isGoalReached() && !(now() < eventExpireServerTime)) return signal(EVENT_TYPE_COMPLETE);
  EventInstance::onTimerUpdate();
}

std::vector<RewardDef> CollectionEventInstance::claimRewards(int tier) {
  // The rewards are fetched before the signal, which asks for the event's end.
  std::vector<RewardDef> won = EventInstance::claimRewards(tier);
  unclaimed = false;
  signal(EVENT_TYPE_KILL_REQUIRE);
  return won;
}

EventInstance::Name CollectionEventInstance::getCurrentEventStatusForSocialPanel() const {
  // Comes first, because an unclaimed prize also has pieces collected and would pass for an event
  // in progress.
  if (unclaimed) return SOCIAL_PANEL_STATE_UNCLAIMED_EVENT;
  return amountCollected > 0 ? SOCIAL_PANEL_STATE_IN_PROGRESS_EVENT : SOCIAL_PANEL_STATE_NEW_EVENT;
}

}  // namespace match
