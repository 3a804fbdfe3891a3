#pragma once

#include <map>
#include <set>

#include "features/competitions/PVPEventOwner.h"
#include "features/events/LiveFeature.h"
#include "features/profile/User.h"

namespace match {

// The one who asks the server for competitions, groups and rewards, whoever wants them: the events once for
// all, and a group for each that the player has come far enough for. What comes goes to the owner of that
// type of event; "pvpEventUpdate" tells everybody else that something is new. Types without an owner, or
// switched off, are never asked for, since asking for a group joins it.
//
//   game.features().find<PVPDataManager>()->join(PVPDataManager::RACE, *this);
//
// No request may follow from a "pvpEventUpdate" alone, or it never ends.
class PVPDataManager : public rt::Object, public LiveFeature {
 public:
  static constexpr std::string_view COLLECTION = "collection", RACE = "race", GRULOK = "grulok";

  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    User& user;
    std::function<bool()> isOnline;
  };

  explicit PVPDataManager(Services services) : _services(std::move(services)) {}
  void init() override;
  void onMapShown(MapScreen&) override { getPVPEvents(); }

  // It has to live as long as the game. One owner a type.
  void join(std::string_view type, PVPEventOwner& owner) {
    _owners.insert_or_assign(std::string(type), &owner);
  }
  // The switch of "collection" and "race"; the boss has his own.
  bool enabled() const { return _enabled; }
  void setEnabled(bool enabled) { _enabled = enabled; }

  // These do nothing while the player is offline or the type is off. Answers come on a later turn.
  void getPVPEvents();
  void getPVPGroup(const std::string& eventId);
  // The score is the player's count in the profile: change that and sync it first.
  void updatePVPScore(const std::string& eventId);
  // Asks for the final reward; once it is the player's, acknowledge it.
  void claimPVPReward(const std::string& eventId);
  void ackPVPReward(const std::string& eventId);

  // By which groups know the player; "" without services.
  std::string userId() const;
  // The key of the player's count for that event in the profile's "collection_pieces", "race_levels_won" or
  // "grulok_stars".
  static std::string counterKey(const rt::Value& definition);
  // The player has come far enough, and for a race not too far.
  bool isOpen(const std::string& eventId, const rt::Value& definition) const;

 private:
  struct Request;
  static const Request GROUP, SCORE, REWARD, ACKNOWLEDGEMENT;

  bool mayAsk(std::string_view type) const;
  void ask(const std::string& eventId, const Request& request);
  void refreshGroups();
  void sendDisplay() const;
  void onAnswer(const rt::Value& answer);
  void onEvents(const rt::Value& events);
  void prepareCounters(const rt::Value& events);
  void tellOwner(const std::string& eventId, const rt::Value& answer);
  bool isNews(const std::string& eventId, const rt::Value& answer);

  const Services _services;
  bool _inited = false, _enabled = false, _isGettingEvents = false;
  std::map<std::string, PVPEventOwner*, std::less<>> _owners;
  std::map<std::string, std::string> _types;  // of all events of this run, by id
  std::vector<std::string> _eventIds;         // whose groups are refreshed
  std::set<std::string> _underWay;
  // What everybody knows, by event.
  std::map<std::string, rt::Value> _told;
};

}  // namespace match
