#include "features/competitions/PVPCollectionEventInstance.h"

#include <algorithm>

#include "features/competitions/PVPNames.h"
#include "runtime/core/Log.h"

namespace match {

bool PVPCollectionEventInstance::isCollectionItem(std::string_view type, std::string_view color) const {
  return definition()["collection_item"].text() == rt::join(type, '_', color);
}

std::string PVPCollectionEventInstance::itemColor() const {
  constexpr std::string_view PIECE = "match_object_";
  const std::string& item = definition()["collection_item"].text();
  return item.starts_with(PIECE) ? item.substr(PIECE.size()) : "red";
}

std::string PVPCollectionEventInstance::collectionItemTextureName() const {
  return "collect_" + itemColor();
}

std::string PVPCollectionEventInstance::collectionItemLocalizationKey() const {
  return itemColor() + "_name_plural";
}

std::vector<PVPEventInstance::Rank> PVPCollectionEventInstance::members() const {
  std::vector<Rank> all;
  for (const auto& [id, member] : users().members()) {
    all.push_back(rankOf(id, member));
    if (all.back().currentUser) all.back().progress = progress();
  }
  return all;
}

// ---- Places

bool PVPCollectionEventInstance::canRankUp(int position) const {
  return position < definition()["pvp"]["rank_up_num"].integer();
}

bool PVPCollectionEventInstance::canRankDown(int position) const {
  const std::vector<Rank> all = members();
  const auto qualified = std::count_if(
      all.begin(), all.end(), [this](const Rank& member) { return member.progress > collectionItemGoal(); });
  return position + definition()["pvp"]["rank_down_num"].integer() >= qualified;
}

std::vector<PVPEventInstance::Rank> PVPCollectionEventInstance::rankArray() const {
  std::vector<Rank> all = members();
  if (!_player.skipPhaseOne)
    std::erase_if(all, [this](const Rank& member) { return member.progress <= collectionItemGoal(); });
  std::vector<Rank*> order;
  for (Rank& rank : all) order.push_back(&rank);
  sort(order);
  const int down = static_cast<int>(all.size()) - definition()["pvp"]["rank_down_num"].integer();
  std::vector<Rank> sorted;
  for (Rank* rank : order) {
    if (rank->name.empty() || PVPNames::isDefaultName(rank->name))
      rank->name = PVPNames::getFakedName(rank->clientId);
    rank->rankUp = canRankUp(rank->place);
    rank->rankDown = !rank->rankUp && rank->place >= down;
    rank->treasureFrame = treasureFrame(rank->place);
    sorted.push_back(std::move(*rank));
  }
  return sorted;
}

}  // namespace match
