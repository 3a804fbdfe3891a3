#pragma once

#include "gs/core/Logger.h"
#include "gs/id/IdentityManager.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/Configuration.h"

namespace gs {

class AsyncOpIdentityManager : public IdentityManager, public Persistable {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  AsyncOpIdentityManager(rt::Ref<AsyncOpManager> manager, rt::Ref<DeviceOnlyPersistence> persistence,
                         rt::Ref<DisplayManager> display, rt::Ref<Configuration> configuration,
                         rt::Ref<StateManager> state, rt::Ref<SystemServices> system);

  std::optional<std::string> displayName() const override { return _display->displayName(); }
  std::string displayImage() const override { return _display->displayImage(); }
  rt::Value displayData() const override { return _display->displayData(); }
  void refreshDisplay(Success success, Failure failure) override {
    _display->refreshDisplay(std::move(success), std::move(failure));
  }
  void changeDisplayName(std::string_view name, Success success, Failure failure) override {
    _display->changeDisplayName(name, std::move(success), std::move(failure));
  }
  void changeDisplayImage(std::string_view url, Success success, Failure failure) override {
    _display->changeDisplayImage(url, std::move(success), std::move(failure));
  }
  void changeDisplayData(const rt::Value& data, Success success, Failure failure) override {
    _display->changeDisplayData(data, std::move(success), std::move(failure));
  }
  void changeDisplay(std::string_view name, std::string_view url, const rt::Value& data, Success success,
                     Failure failure) override {
    _display->changeDisplay(name, url, data, std::move(success), std::move(failure));
  }
  void getDisplayInfo(const std::vector<std::string>& ids, Success success, Failure failure) override {
    _display->getDisplayInfo(ids, std::move(success), std::move(failure));
  }
  void getFriends(Success success, Failure failure) override;

  rt::Value accountMappings() const override;
  rt::Value authorizedAccounts() const override { return byAddress(_authorizedAccounts); }
  rt::Value pendingAccounts() const override { return byAddress(_pendingAccounts); }
  bool hasActive() const override { return !_activeId.isNone(); }
  rt::Value activeId() const override;
  rt::Value activeGames() const override { return games(true); }
  rt::Value moreGames() const override { return games(false); }

  void sync(Success success, Failure failure) override;
  void getAccountInfo(std::string_view email, Success success, Failure failure) override;
  void sendAuthCode(std::string_view email, Success success, Failure failure) override;
  void authorize(std::string_view email, std::string_view code, bool addToList, bool login,
                 bool forgetOnLogout, Success success, Failure failure) override;
  void login(std::string_view email, bool forgetOnLogout, Success success, Failure failure) override;
  void updateForgetOnLogout(bool forgetOnLogout, Success success, Failure failure) override;
  void logout(bool forget, Success success, Failure failure) override;
  void forget(std::string_view email, Success success, Failure failure) override;

  std::string_view persistableName() const override { return "com.orvo.gs.id::AsyncOpIdentityManager-v2"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  rt::Ref<AsyncOpHelper> helper(Success success, Failure failure) const;
  // Takes over what the server says of the accounts; whoever asked hears only that it's done.
  void ask(AsyncOpHelper& helper, std::string_view operation, const rt::Value& parameters);
  void afterDisconnect(std::function<void()> call);
  void setInfo(const rt::Value& answer);
  void followActive(const rt::Value& active);
  rt::Value byAddress(const rt::Value& accounts) const;
  rt::Value games(bool active) const;
  bool isActive(const std::string& email) const { return hasActive() && activeId() == email; }

  rt::Ref<AsyncOpManager> _manager;
  rt::Ref<Persistence> _persistence;
  rt::Ref<DisplayManager> _display;
  rt::Ref<Configuration> _configuration;
  rt::Ref<StateManager> _state;
  rt::Ref<SystemServices> _system;
  rt::Value _activeId = nullptr;
  // By the accounts' own ids.
  rt::Value _authorizedAccounts = rt::Value::object(), _pendingAccounts = rt::Value::object(),
            _accountMappings = rt::Value::object();
  rt::Value _activeGames = rt::Value::list();
  Logger _logger{"com.orvo.gs.id.AsyncOpIdentityManager"};
};

}  // namespace gs
