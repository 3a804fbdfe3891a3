/*
 * Implements the companion services: a link that does nothing, a notifier that passes each message
 * to the receivers registered for its type, and a timer that reports when nobody cancels it in
 * time. The notifier keeps bare pointers and owns no receiver, so they must unregister before they
 * are destroyed. The timer starts as soon as its service is built.
 */
#include "gs/companion/CompanionServices.h"

#include <algorithm>
#include <map>
#include <vector>

#include "gs/di/Service.h"
#include "gs/system/Environment.h"
#include "gs/system/SystemServices.h"

namespace gs {

const rt::Class& NullCompanionService::type() {
  static const rt::Class& type = service<NullCompanionService>("com.orvo.gs.companion.NullCompanionService");
  return type;
}
RT_CLASS(NullCompanionService)

class DefaultCompanionMessagesNotifier : public CompanionMessagesNotifier {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void registerReceiver(CompanionDataReceiver& receiver, std::string_view messageType) override {
    Receivers& list = _receivers[std::string(messageType)];
    // Receivers are compared by address, so one that registers twice for a type still gets each
    // message once.
    if (std::find(list.begin(), list.end(), &receiver) == list.end()) list.push_back(&receiver);
  }

  void unregister(CompanionDataReceiver& receiver, std::string_view messageType) override {
    const auto found = _receivers.find(messageType);
    if (found == _receivers.end()) return;
    std::erase(found->second, &receiver);
    // A type goes with its last receiver, so the map keeps no empty lists.
    if (found->second.empty()) _receivers.erase(found);
  }

  void notify(std::string_view messageType, const rt::Value& data) override {
    const auto found = _receivers.find(messageType);
    if (found == _receivers.end()) return;
    // The loop runs on a copy because a receiver may register or unregister while it is called,
    // which could move the list or erase it.
    const Receivers list = found->second;
    for (CompanionDataReceiver* receiver : list) receiver->onCompanionDataReceived(messageType, data);
  }

 private:
  using Receivers = std::vector<CompanionDataReceiver*>;
  // The transparent comparison lets find take a string_view without building a string first.
  std::map<std::string, Receivers, std::less<>> _receivers;
};

const rt::Class& DefaultCompanionMessagesNotifier::type() {
  static const rt::Class& type =
      service<DefaultCompanionMessagesNotifier>("com.orvo.gs.companion.DefaultCompanionMessagesNotifier");
  return type;
}
RT_CLASS(DefaultCompanionMessagesNotifier)

// The descriptor's "companion" has "timeout", in seconds.
class DefaultCompanionTimeoutService : public CompanionTimeoutService {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultCompanionTimeoutService(rt::Ref<Environment> environment, rt::Ref<SystemServices> system)
      : _system(std::move(system)) {
    const rt::Value& seconds = environment->startupInfo()["companion"]["timeout"];
    // Seconds become milliseconds: 5 gives 5000, and a missing value gives 60000.
    _timeout = _system->setTimeout(*this, (seconds ? seconds.number() : 60) * 1000,
                                   [this] { dispatchEventWith(TIMEOUT); });
  }

  // The stored id is emptied along with the timer, so a later call can't clear the same id twice.
  void cancelTimeout() override { _system->clearTimeout(std::exchange(_timeout, 0)); }

 private:
  rt::Ref<SystemServices> _system;
  SystemServices::TimerId _timeout;
};

const rt::Class& DefaultCompanionTimeoutService::type() {
  static const rt::Class& type = service<DefaultCompanionTimeoutService, Environment, SystemServices>(
      "com.orvo.gs.companion.DefaultCompanionTimeoutService");
  return type;
}
RT_CLASS(DefaultCompanionTimeoutService)

}  // namespace gs
