#pragma once

#include "features/competitions/PVPEventInstance.h"

namespace match {

// Who collects the most pieces of one kind. Whoever has as many as the goal is in; only those with more are
// ranked.
class PVPCollectionEventInstance final : public PVPEventInstance {
 public:
  using PVPEventInstance::PVPEventInstance;

  bool isCollectionItem(std::string_view type, std::string_view color) const;
  int collectionItemGoal() const { return eventIntermediateRewards()[0]["score"].integer(); }
  // What a piece counts for on the newest level and on hard ones.
  int multiplier() const { return definition()["multiplier"].integer(1); }
  // "collect_red", and the key of its name for many.
  std::string collectionItemTextureName() const;
  std::string collectionItemLocalizationKey() const;

  bool canRankUp(int position) const override;
  bool canRankDown(int position) const override;
  // The best first.
  std::vector<Rank> rankArray() const override;

 protected:
  bool hasQualified() const override { return isValid() && progress() >= collectionItemGoal(); }
  const rt::Value& positions() const override { return definition()["pvp"]["rewards"][bandId()]; }
  rt::Value& counts() const override { return _player.user.user_pvp.collection_pieces; }

 private:
  // All members, with the player's own count.
  std::vector<Rank> members() const;
  std::string itemColor() const;
};

}  // namespace match
