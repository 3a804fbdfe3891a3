#pragma once

#include <concepts>
#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "features/events/LiveFeature.h"

namespace match {

class LevelGuest;
class Singleton;

// The features that come and go. They are made from the list in LiveFeatures.def when the player's profile
// and purse are there, before anybody pays out what an earlier run still owes, and live as long as the game.
class LiveFeatures : public rt::Object {
 public:
  // One that fails costs the game nothing but itself.
  void make(Singleton& game);
  void init();
  void updateManagers();
  // At most one; false when nobody has anything to say.
  bool introduceNext(const std::function<void()>& closed);

  // For whoever makes one: keeps it, and lets it join whatever it takes part in: a LiveFeature the lists, a
  // LevelGuest the levels.
  template <class T>
  T& add(rt::Ref<T> feature) {
    T& added = *feature;
    _byType[typeid(T)] = &added;
    if constexpr (std::derived_from<T, LiveFeature>) list(added);
    if constexpr (std::derived_from<T, LevelGuest>) _guests.push_back(&added);
    _kept.push_back(std::move(feature));
    return added;
  }
  // Somebody who exists anyway has something to show too.
  template <class T>
  void list(T& feature) {
    if constexpr (requires { T::KEY; }) _byKey.emplace(T::KEY, &feature);
    place(feature);
  }

  // For whoever needs a certain one; none where it doesn't exist.
  template <class T>
  T* find() const {
    const auto found = _byType.find(typeid(T));
    return found == _byType.end() ? nullptr : static_cast<T*>(found->second);
  }
  // By its KEY, as data name it.
  LiveFeature* find(std::string_view key) const;

  // In the order of the list.
  const std::vector<LiveFeature*>& all() const { return _all; }
  const std::vector<LevelGuest*>& guests() const { return _guests; }
  void onMapShown(MapScreen& map);
  std::vector<LosableItem> atStake() const;
  // Of the first one that has one.
  std::optional<LastChance> lastChance(bool moved) const;
  // By the first one that has something to show.
  bool showLoss(const std::function<void()>& leave) const;
  bool hasReward() const;
  // Of those that have one.
  std::vector<rt::Ref<BaseUiElement>> summaries() const;

 private:
  using All = std::vector<LiveFeature*>;

  void place(LiveFeature& feature);

  std::vector<rt::Ref<rt::Object>> _kept;
  std::unordered_map<std::type_index, rt::Object*> _byType;
  std::unordered_map<std::string_view, LiveFeature*> _byKey;
  All _all;
  // By their places in these orders.
  std::multimap<int, LiveFeature*> _swept, _introduced, _summarized;
  int _sweptPlace = 0, _introducedPlace = 0, _summarizedPlace = 0;
  std::vector<LevelGuest*> _guests;
};

}  // namespace match
