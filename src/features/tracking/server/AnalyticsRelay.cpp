/*
 * Passes each call to the log first and then, as long as there is one, to the tracking server.
 * Payments are the exception: trackMTX() copies them into a record for the game's own analytics
 * service and doesn't touch _server.
 */
#include "features/tracking/server/AnalyticsRelay.h"

#include "gs/GS.h"
#include "gs/analytics/MTXTrackingData.h"
#include "gs/services/PromotionServices.h"
#include "runtime/core/Failure.h"

namespace match {

void AnalyticsRelay::init(std::string_view appId, std::string_view appVersion, const rt::Value& device) {
  _log->init(appId, appVersion, device);
  if (!_server) return;
  bool isDone = false;
  rt::Failure::guard("the analysts' server", [&] {
    _server->init(appId, appVersion, device);
    isDone = true;
  });
  // guard() returns even when init() throws, so isDone is the sign of success. A server that
  // failed is dropped for good, and later calls reach the log without it.
  if (!isDone) _server = nullptr;
}

void AnalyticsRelay::setTime(int64_t epochMilliseconds) {
  _log->setTime(epochMilliseconds);
  if (_server) _server->setTime(epochMilliseconds);
}

void AnalyticsRelay::startSession() {
  _log->startSession();
  if (_server) _server->startSession();
}

void AnalyticsRelay::endSession() {
  _log->endSession();
  if (_server) _server->endSession();
}

void AnalyticsRelay::trackEvent(std::string_view id, const rt::Value& values) {
  _log->trackEvent(id, values);
  if (_server) _server->trackEvent(id, values);
}

void AnalyticsRelay::trackMTX(std::string_view productId, const rt::Value& values) {
  _log->trackMTX(productId, values);
  // Until the services are initialized, a payment goes to the log and nowhere else.
  if (!gs::GS::isInitialized()) return;
  gs::MTXTrackingData record{std::string(productId)};
  record.setQuantity(values["quantity"].integer(1));
  record.productDetails = values["productDetails"];
  record.responseCode = values["responseCode"].text();
  record.storeTransactionId = values["storeTransactionId"].text();
  record.loccountryCd = values["loccountryCd"].text();
  record.loccurrCd = values["loccurrCd"].text();
  record.loccurrVal = values["loccurrVal"].text();
  record.isAmazon = values["isAmazon"].boolean();
  gs::GS::api().service<gs::Analytics>()->trackMTX(record);
}

void AnalyticsRelay::flush() {
  _log->flush();
  if (_server) _server->flush();
}

}  // namespace match
