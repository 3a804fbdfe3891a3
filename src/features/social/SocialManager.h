#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "features/social/ConnectBonus.h"
#include "features/social/ISocialLibrary.h"
#include "features/social/SocialEventType.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

class BaseGamePopup;
class Singleton;
class SocialDataManager;

// The way to the player's friends: who is logged in, what was allowed, and that the player's state belongs to
// their account there. It tells of it by the events in SocialEventType.
//
// A login goes to the network first, which says who the player is. Then the server brings the player's state
// and that of their account together, whichever is further. Every login ends in `endLogin`, once.
class SocialManager : public rt::EventDispatcher, public SocialSession {
 public:
  using Callback = ISocialLibrary::Answer;
  using Texts = ISocialLibrary::Texts;
  using State = ConnectBonus::State;

  // Which confirmation the map is to show next.
  static constexpr State NONE = ConnectBonus::NONE, CONFIRM = ConnectBonus::CONFIRM,
                         CONFIRM_REWARD = ConnectBonus::CONFIRM_REWARD,
                         CONFIRM_RECONNECT_REWARD = ConnectBonus::CONFIRM_RECONNECT_REWARD,
                         CONFIRM_CLAIMED = ConnectBonus::CONFIRM_CLAIMED;

  using MakeLibrary = std::function<rt::Ref<ISocialLibrary>(SocialSession& session)>;
  // `data`, what the network says of the player and their friends, outlives it.
  SocialManager(Singleton& game, SocialDataManager& data, const MakeLibrary& makeLibrary);
  // None without a game.
  static SocialManager* current();

  // Goes to the network, if there is one.
  void init();
  SocialDataManager& data() const { return _data; }

  // Whether the player's state belongs to an account of the network, and whether the network still knows
  // them.
  bool connected() const;
  bool isSessionValid() const { return _library->isSessionValid(); }
  // A dialog of the network lies over the game.
  bool isLogging() const { return _isLogging; }
  bool friendPermissions() const { return _friendPermissions; }
  // How the login has ended, for whoever looks now and then.
  bool permissionResult() const { return _permissionResult; }
  bool permissionSuccess() const { return _permissionSuccess; }
  // The network had forgotten the player when the game began.
  bool accessTokenExpired() const { return _accessTokenExpired; }

  // How a login ends: exactly one of them runs, unless another login takes its place or the player is
  // connected already. Without a `source` it's the game's own idea, and nobody is thanked for it.
  struct Login {
    std::string source = {};
    Callback success = {};
    // A message of its own, in place of `fail`.
    bool useDefaultFail = true;
    Callback fail = {};
    // `fail` also serves those who have cancelled, or were lost.
    bool useSameFail = true;
    Callback cancel = {}, lost = {};
  };
  void login(Login login);
  // For the next login: follows on the message that it can't begin.
  void setCantLoginCallback(Callback callback) { _cantLoginCallback = std::move(callback); }
  void logout(Callback success = {}, Callback fail = {});
  // Out, and in again.
  void refreshSession();
  // Asks anew for all that the network and the server know.
  void refresh();
  // A developer has chosen how the login ends.
  void mockLogin(std::string_view outcome);

  // ## The player's state and their account
  // None of these says anything without a connection, but for `socialDisconnect`.
  void socialSync(Callback callback = {});
  void socialDisconnect(Callback callback = {});

  // ## The connect bonus
  // A login's success callback: whoever has had the bonus before hears so.
  void loginWithRewardCallback(const rt::Value& /*event*/ = {}) { _bonus->promise(); }
  ConnectBonus& bonus() const { return *_bonus; }
  State facebookRewardState() const { return _bonus->state(); }
  void setFacebookRewardState(State state) { _bonus->setState(state); }
  bool showLevelPopupFlag() const { return _showLevelPopupFlag; }
  void setShowLevelPopupFlag(bool is) { _showLevelPopupFlag = is; }
  // Whether connecting is offered to somebody who has run out of moves.
  bool canLoginRewardsByOom() const;
  // Asks the player to connect, at most once a run. False when nothing could be shown.
  bool fbConnectPopup(bool maySaveProgress = true);
  // Asks them now.
  void invite();

  // ## Messages. `closed` follows on them, however they close.
  void networkNotAvailablePopup(Callback closed = {});
  void facebookNotEnabledPopup(Callback closed = {});
  void alreadyConnectPopup(Callback closed = {});
  void alreadyDisconnectPopup(Callback closed = {});
  void defaultLoginCallbackSuccess(const rt::Value& event = {}, Callback closed = {});
  void defaultLoginCallbackFail(const rt::Value& event = {}, Callback closed = {});
  void defaultLoginCallbackCancel(const rt::Value& event = {}, Callback closed = {});
  void defaultLoginCallbackLost(const rt::Value& event = {}, Callback closed = {});
  void defaultLogoutSuccessPopup();
  // Stays until the login ends; there is one at a time.
  void connectingPopup(bool selfCheck = true);

  // ## What the network is asked for
  void getRequests(Callback success, Callback failure) { _library->getRequests(success, failure); }
  void getRequest(std::string_view id, Callback success, Callback failure) {
    _library->getRequest(id, success, failure);
  }
  void deleteRequest(std::string_view id, Callback success, Callback failure) {
    _library->deleteRequest(id, success, failure);
  }
  void deleteRequests(const Texts& ids) { _library->deleteRequests(ids); }
  void getUser(const Texts& fields, Callback success, Callback failure) {
    _library->getUser(fields, success, failure);
  }
  void getPermissions(Callback success, Callback failure) { _library->getPermissions(success, failure); }
  void getFriends(Callback success, Callback failure) { _library->getFriends(success, failure); }
  void getInvitableFriends(Callback success, Callback failure) {
    _library->getInvitableFriends(success, failure);
  }
  void sendRequest(rt::Value parameters, Callback success, Callback failure) {
    _library->sendRequest(std::move(parameters), success, failure);
  }
  void publishFeed(rt::Value parameters, Callback success, Callback failure);
  void shareAction(std::string_view action, rt::Value parameters, Callback success, Callback failure);
  // Nothing follows where players mustn't be asked.
  void requestNewReadPermissions(const Texts& permissions, Callback success = {}, Callback failure = {});
  void requestNewPublishPermissions(const Texts& permissions, Callback success = {}, Callback failure = {});
  // What the player has allowed, without asking them anything.
  void publishPermissionsCheck(std::function<void()> done);
  // In a browser beginners are left alone: only then what they allow is read once more.
  void updatePermissionLock(bool unlock);
  // Whether the game may know the player's friends; `success` when it knows them.
  void requestFriendsPermission(std::function<void()> success, std::function<void()> failure);

  // ## What the network tells, and ConnectingPopup when it has waited long enough
  void onLogin() override;
  void onLoginFailed() override { endLogin(End::FAILED); }
  void onLoginCanceled() override { endLogin(End::CANCELED); }
  void onLoginLost() override { endLogin(End::LOST); }
  void onPermFailed() override;
  void onPermCanceled() override { onPermFailed(); }
  void onPermLost() override { onPermFailed(); }
  void onLogout() override;
  void onInitSuccess() override;
  void onInitFailed() override { queueDispatchEvent(SocialEventType::INIT_FAILED); }
  void removeFBListeners() { _library->removeEventListeners(); }

 protected:
  void onCreated() override;

 private:
  enum class End : uint8_t { SUCCESS, FAILED, CANCELED, LOST };
  struct RunningLogin {
    Callback callbacks[4];  // by End
    // The player has asked for it, and is told that it has worked.
    bool isConfirmed = false;
    bool isSilent = false;
  };

  void answerQuestions();
  Callback afterwards(Callback closed) const;
  void whenInForeground(std::function<void()> call);
  // Waits while the player is away or pictures are missing.
  void queueDispatchEvent(SocialEventType::Name event);
  void flushQueuedEvents();
  void onActivate();
  void onNetwork(rt::Event& event);
  void onMap();
  void keepUp();

  // ## Logging in and out
  void onReady(bool backFromBackground);
  bool mayLogin() const;
  void begin(Login& login);
  void checkPermissions(std::function<void()> done);
  void endLogin(End end);
  void releaseTutorial();
  void succeed(const RunningLogin& login);
  void fail(const RunningLogin& login, End end);
  void endSession(bool isTold, Callback done);
  void tellLeavers(const rt::Value& event);
  Callback withDialog(Callback callback);

  // ## The player's state and their account
  void onRefreshed();
  void linkUp();
  void onLinked(bool isNew);
  void tellOfFailure();
  void onUpdated();
  void trackConnect(bool isAnswered, const rt::Value& requests);

  Singleton& _game;
  SocialDataManager& _data;
  const rt::Ref<ISocialLibrary> _library;
  const rt::Ref<ConnectBonus> _bonus;
  std::optional<RunningLogin> _login;
  Callback _cantLoginCallback;
  // Who waits for the session's end.
  std::vector<Callback> _leavers;
  rt::Ref<BaseGamePopup> _connectingPopup;
  std::string _loggingSource;
  std::vector<std::function<void()>> _waiting;
  std::vector<SocialEventType::Name> _queuedEvents;
  // In seconds; 0 before the first one.
  int64_t _lastUpdateTimestamp = 0;
  rt::Timers::Id _check = 0;
  bool _isStarted = false, _isReady = false, _isLogging = false, _isLeaving = false, _isLogoutTold = false;
  bool _isTutorialHeld = false, _returnsOnMap = false, _isFailureUntold = false;
  bool _permissionsChecked = false, _friendPermissions = false, _preventAsking = true;
  bool _permissionResult = false, _permissionSuccess = false;
  bool _accessTokenExpired = false, _socialConnectTrackingRequired = false;
  bool _showLevelPopupFlag = false;
};

}  // namespace match
