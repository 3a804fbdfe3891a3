/*
 * Posts revenue reports as form data to a server address that is normalised first, and repeats a
 * failed post once at most.
 */
#include "gs/analytics/RecordTransaction.h"

#include "gs/core/URL.h"

namespace gs {

const std::string& AnalyticsServerUrl::ChangeUrl(std::string_view url) {
  // A private address keeps its scheme; any other loses what stands before and including "://" and
  // gets https.
  if (URL::isPrivate(url)) return _url = url;
  const size_t scheme = url.find("://");
  return _url = "https://" + std::string(scheme == std::string_view::npos ? url : url.substr(scheme + 3));
}

// Receipts and devices are nobody's business, the log's neither.
void RecordTransaction::send(const MTXInternalTrackingData& report, bool fromRetry) {
  const auto request =
      rt::make<SimpleHttpRequest>(_server.GetURL() + report.path, report.generateRequestParams());
  request->contentType = "application/x-www-form-urlencoded";
  // Weak, so a pending request doesn't keep this object alive; once it is gone, a failure is
  // neither retried nor logged.
  const rt::Weak<RecordTransaction> self(this);
  request->successCallback = [logger = _logger](const HttpResponse&) {
    logger.info("Record transaction sent successfully");
  };
  request->errorCallback = [self, report, fromRetry](const HttpError& error) {
    if (!self) return;
    // Lateness shows only in the error's text. A late report may have arrived, and sending it
    // again could count it twice.
    const bool isLate = std::string_view(error.what()).find("timeout") != std::string_view::npos;
    if (!isLate && !fromRetry) {
      self->_logger.info("send retry");
      return self->send(report, true);
    }
    self->_logger.info("couldn't send record transaction. %s, status %s: %s", report.record.productId,
                       error.code, error.what());
  };
  _http->load(request);
}

}  // namespace gs
