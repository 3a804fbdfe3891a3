#include "features/tracking/OrvoAnalyticsManager.h"

#include "config/GameConfig.h"
#include "features/tracking/TrackingConfig.h"
#include "runtime/core/Failure.h"

namespace match {

OrvoAnalyticsManager::OrvoAnalyticsManager(rt::Ref<AnalyticsClient> client, const rt::Clock& clock,
                                           const rt::Device& device, std::function<bool()> mayTell)
    : appId(TrackingConfig::appId()),
      appVersion(GameConfig::VERSION),
      _client(std::move(client)),
      _clock(clock),
      _device(device),
      _mayTell(std::move(mayTell)) {}

void OrvoAnalyticsManager::init() {
  tell([this] { _client->init(appId, appVersion, TrackingConfig::initData(_device.system())); });
}

void OrvoAnalyticsManager::startSession() {
  tell([this] { _client->startSession(); });
}

void OrvoAnalyticsManager::endSession() {
  tell([this] { _client->endSession(); });
}

void OrvoAnalyticsManager::trackEvent(std::string_view id, const rt::Value& payload) {
  tell([this, id = std::string(id), payload] { _client->trackEvent(id, payload); });
}

void OrvoAnalyticsManager::trackMTX(std::string_view productId, const rt::Value& payload) {
  tell([this, productId = std::string(productId), payload] { _client->trackMTX(productId, payload); });
}

void OrvoAnalyticsManager::flush() {
  if (_mayTell()) tell([this] { _client->flush(); });
}

void OrvoAnalyticsManager::tell(Call call) {
  if (!_mayTell()) {
    if (_held.size() < MOST_HELD) _held.emplace_back(_clock.epochMilliseconds(), std::move(call));
    return;
  }
  for (const auto& [time, held] : std::exchange(_held, {})) {
    _client->setTime(time);
    rt::Failure::guard("what waited for the player's consent", held);
  }
  _client->setTime(0);
  call();
}

}  // namespace match
