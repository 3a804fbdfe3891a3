#pragma once

#include <functional>
#include <string>
#include <vector>

#include "features/tracking/AnalyticsClient.h"
#include "features/tracking/ITracking.h"
#include "runtime/core/Clock.h"
#include "runtime/system/Device.h"

namespace match {

// Hands what is tracked on to the client, and guards the player's consent: until they have agreed nothing is
// told. What has happened by then waits in memory, in its order, and is gone if they never agree.
class OrvoAnalyticsManager final : public ITracking {
 public:
  static constexpr size_t MOST_HELD = 500;

  // `mayTell` says whether the player has agreed.
  OrvoAnalyticsManager(rt::Ref<AnalyticsClient> client, const rt::Clock& clock, const rt::Device& device,
                       std::function<bool()> mayTell);

  // Read by `init` alone.
  std::string appId, appVersion;

  void init() override;
  void startSession() override;
  void endSession() override;
  void trackEvent(std::string_view id, const rt::Value& payload) override;
  void trackMTX(std::string_view productId, const rt::Value& payload) override;
  void flush() override;

 private:
  using Call = std::function<void()>;
  void tell(Call call);

  rt::Ref<AnalyticsClient> _client;
  const rt::Clock& _clock;
  const rt::Device& _device;
  std::function<bool()> _mayTell;
  // Each with its time.
  std::vector<std::pair<int64_t, Call>> _held;
};

}  // namespace match
