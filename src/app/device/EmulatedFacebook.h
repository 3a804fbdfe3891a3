#pragma once

#include "app/device/Facebook.h"
#include "app/device/FacebookWebClient.h"

namespace match {

// The network on machines that are no phones, by its web client. There are no dialogs.
class EmulatedFacebook final : public Facebook {
 public:
  // Whoever has a web client sets it before the first use of `Facebook`.
  static inline rt::Ref<FacebookWebClient> webClient;

 protected:
  void onCreated() override;
  void start(std::string_view applicationId) override;
  rt::Value call(std::string_view function, const rt::Value::List& arguments) override;
  void login(std::string_view function, const rt::Value::List& arguments) override;
  const ANEInfo* describe() override;

 private:
  const std::string& id() const;
  bool hasSession() const;
  void logout();

  rt::Ref<FacebookWebClient> _client;
  std::optional<std::string> _applicationId;
  rt::Value _session;
};

}  // namespace match
