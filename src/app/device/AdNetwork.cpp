/*
 * Builds the events that carry the phone's answers on tracking and on ad attribution. The base
 * constructor settles first whether an event may be tracked, and addParameter() drops what it gets
 * when it may not, so the constructor bodies here add their parameters without asking.
 */
#include "app/device/AdNetwork.h"

namespace match {

AdNetworkATTEvent::AdNetworkATTEvent(int status, const rt::Value& advertisingId)
    : AdNetworkEvent("AppleAdTrackingTransparencyEvent", status != TrackingStatus::UNSUPPORTED) {
  addParameter("adTrackingStatus", status == TrackingStatus::AUTHORIZED   ? "AUTHORIZED"
                                   : status == TrackingStatus::DENIED     ? "DENIED"
                                   : status == TrackingStatus::RESTRICTED ? "RESTRICTED"
                                                                          : "NOT_DETERMINED");
  addParameter("idfa", advertisingId);
}

AdNetworkSKEvent::AdNetworkSKEvent(std::string_view calledMethod, const rt::Value& response)
    : AdNetworkEvent("AppleSkAdNetworkEvent", response["code"].number() != -1) {
  addParameter("calledMethod", calledMethod);
  // Both log texts are filled for an untracked event too: with code -1 analyticsParams() is null,
  // but the log still has its lines.
  logInfo = response["logInfo"].text();
  logError = response["logError"].text();
}

UpdateConversionScoreEvent::UpdateConversionScoreEvent(const rt::Value& response)
    : AdNetworkSKEvent("updateConversionScore", response) {
  addParameter("conversionScoreUpdateValue", response["conversionValue"]);
  addParameter("conversionScoreUpdateReason", "InAppPurchase");
}

}  // namespace match
