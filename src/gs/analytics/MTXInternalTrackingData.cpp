/*
 * Turns a payment record into the form fields for the revenue server. The constructor picks the
 * market, the page and the fields peculiar to the platform; generateRequestParams later joins
 * those with the common ones. isValid stands between the two and must hold before the fields are
 * made.
 */
#include "gs/analytics/MTXInternalTrackingData.h"

#include "gs/core/APIError.h"
#include "gs/system/PlatformUtils.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace gs {

MTXInternalTrackingData::MTXInternalTrackingData(const MTXTrackingData& record, const BaseSession& session,
                                                 SystemServices& system, const PlatformHelper& helper,
                                                 const StateManager& state)
    : record(record),
      appId(session.appId),
      sessionId(session.id()),
      userDttm(static_cast<int32_t>(system.epochMilliseconds() / 1000)),
      advertisingId(helper.getAdvertisingId().text()) {
  const std::string_view platform = PlatformUtils::getPlatform();
  if (platform == PlatformUtils::PLATFORM_WEB) {
    marketId = "FB";
    path = "/tamrix_tracking/record_transaction.php";
    const StateManager::Text social = state.socialId();
    // Leaves out the first two characters: "ab123" gives "123". The min keeps substr from throwing
    // on an id that is shorter than that, which gives "".
    _platform.set("iphone_id", social ? social->substr(std::min<size_t>(2, social->size())) : "");
    _platform.set("response", record.responseCode);
    // The web is done here, before the device is asked for anything.
    return;
  }
  if (platform != PlatformUtils::PLATFORM_ANDROID && platform != PlatformUtils::PLATFORM_IOS)
    throw APIError("invalid platform %s", platform);
  const rt::Value device = PlatformUtils::getDeviceInfo();
  if (platform == PlatformUtils::PLATFORM_IOS) {
    marketId = "IT";
    path = "/microtransactions_no_udid/record_transaction.php";
    _platform.set("idfv", device["identifierForVendor"].text());
    // The same proof goes under "transaction_data" on iOS and under "response" elsewhere.
    _platform.set("transaction_data", record.responseCode);
  } else {
    marketId = record.isAmazon ? "AM" : "GO";
    path = "/android_microtransactions/record_transaction.php";
    _platform.set("iphone_id", device["androidId"].text());
    _platform.set("response", record.responseCode);
  }
  // Placed after the branch because iOS and Android both send it.
  _platform.set("ziru", device["ziru"].text());
}

// The constructor fills marketId and sessionId on every path that it completes, so what is missing
// is normally the product or the app's id.
bool MTXInternalTrackingData::isValid() const {
  return !record.productId.empty() && !marketId.empty() && !appId.empty() && !sessionId.empty();
}

rt::Value MTXInternalTrackingData::generateRequestParams() const {
  if (!isValid()) throw APIError("invalid MTX params");
  rt::Value fields = rt::Value::object();
  // Common fields that are empty are left out of the form, whereas the platform's own are sent
  // even when empty.
  const auto add = [&fields](const char* name, const std::string& value) {
    if (!value.empty()) fields.set(name, value);
  };
  add("app_id", appId);
  add("app_store_id", record.productId);
  add("quantity", std::to_string(record.quantity()));
  add("store_transaction_id", record.storeTransactionId);
  add("loccountry_cd", record.loccountryCd);
  add("loccurr_cd", record.loccurrCd);
  add("loccurr_val", record.loccurrVal);
  add("market_id", marketId);
  add("session_id", sessionId);
  add("user_dttm", std::to_string(userDttm));
  add("advertising_id", advertisingId);
  for (const auto& [name, value] : _platform.members()) fields.set(name, value);
  // A form field holds text, so the nested details travel as JSON within one field.
  if (record.productDetails) fields.set("product_details", rt::writeJson(record.productDetails));
  return fields;
}

}  // namespace gs
