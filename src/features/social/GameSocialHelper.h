#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

class DeviceVitalsManager;
class GSInboxHelper;
class SocialManager;
class User;
struct BuildConfig;
struct FeedDef;

// Requests, gifts and news to friends. Each opens a dialog of the friends' network, where the player has the
// last word. Of each kind of request a friend gets one a day; lives, and help with a locked episode, reach
// them as mail too.
class GameSocialHelper : public rt::Object {
 public:
  using Callback = std::function<void(const rt::Value&)>;
  using Texts = std::vector<std::string>;
  using Type = std::string_view;

  // Kinds of requests; "socialRequestConfig" has a row for each.
  static constexpr Type RQ_TYPE_INVITE = "invite", RQ_TYPE_LIFE = "life", RQ_TYPE_BOOSTER = "booster",
                        RQ_TYPE_UNLIMITED_BOOSTER = "unlimited_booster",
                        RQ_TYPE_UNLOCK_EPISODE = "unlock_next_episode",
                        RQ_TYPE_HELP_UNLOCK_EPISODE = "help_unlock_next_episode",
                        RQ_TYPE_REQUEST_LIFE = "request_life";
  // What can be told of.
  static constexpr Type OG_COMPLETE_LEVEL = "completeLevel",
                        OG_COMPLETE_LEVEL_POPSICLE = "completeLevelPopsicle",
                        OG_COMPLETE_WORLD = "completeWorld", OG_PASS_MAP = "passMap",
                        OG_PASS_LIST = "passList", OG_COMBINE_PIECE = "combinePiece",
                        OG_GIVE_LIFE = "giveLife";
  // Stories of "feedsDictionary".
  static constexpr Type FEED_PASSED_FRIEND_TOPSCORE = "passed_friend_topscore",
                        FEED_PASSED_FRIEND_LIST = "passed_friend_list",
                        FEED_PASSED_FRIEND_MAP = "passed_friend_map";
  static constexpr int DAY = 86400;

  struct Services {
    User& user;
    SocialManager& manager;
    DeviceVitalsManager& vitals;
    GSInboxHelper& mail;
    const BuildConfig& build;
    std::function<bool()> isNetworkAvailable;
  };
  explicit GameSocialHelper(Services services) : _services(std::move(services)) {}
  // None without a network of friends.
  static GameSocialHelper* current();

  // Whether they may get a request of that kind now, which they may so many seconds after the last one.
  bool canUseChannel(Type type, const std::string& friendId, int timeInterval = DAY);
  // Whether the dialog of such a request to them is still open.
  bool isAsking(Type type, const std::string& friendId) const;
  // Who is to be left out when the player chooses.
  Texts requestExcludedFriends(Type type);

  // Without `users` the player chooses them, other than `requestExcludedFriends`. In `additionalParams` may
  // be `data`, what the request brings, and `exclude_ids` for somebody else to be left out. One of the two
  // callbacks follows, unless the player has to connect first and doesn't; then the request goes out together
  // with the next one.
  void sendGameRequest(Type type, const Texts& users = {}, const rt::Value& additionalParams = {},
                       Callback success = {}, Callback fail = {});
  // A life for each of them; `sent` hears who gets one, if anybody does.
  void sendLives(const Texts& friends, std::function<void(const Texts&)> sent);
  std::string sendMessageSubject(Type type) const;
  std::string sendMessageForFacebook(Type type) const;

  // A story, by its id. One that is meant for a friend needs a `target`. In its texts, `replacements` fill
  // what stands between "<" and ">". Nothing happens, and nothing follows, when there is no such story.
  void publishFeed(Type type, const std::string& target = {}, const rt::Value& replacements = {},
                   Callback success = {}, Callback fail = {});
  // `isExplicit` when the player has asked for it.
  void shareAction(Type type, rt::Value parameters, bool isExplicit = false, Callback success = {},
                   Callback fail = {});
  // As the network is told of them.
  static rt::Value storyOf(const FeedDef& feed, const std::string& target, const rt::Value& replacements);
  struct Share {
    std::string action;
    rt::Value properties;
  };
  static Share shareOf(Type type, const rt::Value& parameters, bool isExplicit);

 protected:
  void onCreated() override;

 private:
  struct Request {
    std::string type;
    Texts users;
    rt::Value additionalParams;
    Callback success, fail;
  };

  bool canStart(const Callback& fail);
  void send(const Request& request);
  void onReady();
  rt::Value dataOf(const Request& request) const;
  rt::Value dialogOf(const Request& request);
  void onAnswer(const Request& request, const rt::Value& answer);
  void onSent(const Request& request, const rt::Value& users);
  void onNotSent(const Request& request, const rt::Value& answer);
  rt::Value timesOf(Type type);
  double now() const;
  void keepTime(Type type, const rt::Value& users) const;
  std::string firstName() const;

  void startMeasuring() const;
  // How well the device coped in the meantime.
  rt::Value measured(std::string_view name, const rt::Value& value) const;
  // Tells that it was shared, and then goes on.
  Callback tellingOf(const std::string& what, Callback success);

  const Services _services;
  // Their dialogs are open.
  std::map<std::string, Texts, std::less<>> _pendingRequestRecipients;
  // For the player to connect. The network knows them by then, and the server soon.
  std::vector<Request> _waiting;
  bool _isConnecting = false;
};

}  // namespace match
