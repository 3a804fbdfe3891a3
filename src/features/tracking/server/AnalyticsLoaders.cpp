/*
 * Builds the requests that tell the tracking server of sessions, events and payments, and handles
 * their answers. New records pass through postNew(), which puts them into _store before post()
 * sends them; the keys it gets back let the answer settle the same records. A request that arrives
 * also lets resend() take a page of what failed earlier. startSessionLoader() must come first,
 * since it sets the address, the user and the session id that the other requests carry. Events and
 * payments draw their numbers from one _counter.
 */
#include "features/tracking/server/AnalyticsLoaders.h"

#include <algorithm>
#include <stdexcept>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Http.h"

namespace match {
namespace {

// In seconds.
constexpr int32_t RESUMES_WITHIN = 60;
constexpr const char* FORM = "application/x-www-form-urlencoded";

// A status that nobody has sent counts as well.
bool hasFailed(const rt::HttpAnswer& answer) {
  // A transport error and a status below 100 both give 0. Redirects count as arrived: 304 / 100 is
  // 3, which is none of the failing kinds.
  const int kind = answer.error == rt::HttpAnswer::none ? answer.status / 100 : 0;
  return kind == 0 || kind == 4 || kind == 5;
}

rt::Value withVersion(const rt::Value& facts, const std::string& libraryVersion) {
  rt::Value kept = facts.clone();
  kept.set("library_cd", libraryVersion);
  return rt::writeJson(kept);
}

}  // namespace

// ---- Sessions

void AnalyticsLoaders::startSessionLoader(const rt::Value& urlValues, const rt::Value& jsonVal) {
  const int32_t time = urlValues["currentTime"].integer();
  // A session that ended at 1000 goes on for a start at 1059, but a start at 1060 makes a new one.
  // _lastSessionId is 0 until a session has ended, so the first start never resumes.
  _isResumed = _lastSessionId != 0 && time - _lastEnd < RESUMES_WITHIN;
  _sessionId = _isResumed ? _lastSessionId : time;
  // A resumed session sends nothing, and the address and library version of the earlier start stay
  // in use.
  if (_isResumed) return;
  _url = urlValues["url"].text();
  _libraryVersion = urlValues["library_cd"].text();
  _userId = urlValues["userId"].text();
  _appId = urlValues["appId"].text();
  _ziru = jsonVal["ziru"].isNone() ? "null" : rt::toText(jsonVal["ziru"]);
  sendSession("start", time, jsonVal);
}

void AnalyticsLoaders::endSessionLoader(const rt::Value& urlValues, const rt::Value& jsonVal) {
  _lastEnd = urlValues["currentTime"].integer();
  // The end of a resumed session only moves _lastEnd, so resumptions can follow one another:
  // session 1000 ends at 1100, resumes at 1130, ends at 1200, and a start at 1250 still belongs to
  // it.
  if (_isResumed) return;
  _userId = urlValues["userId"].text();
  _appId = urlValues["appId"].text();
  _lastSessionId = _sessionId;
  sendSession("end", _lastEnd, jsonVal);
}

void AnalyticsLoaders::sendSession(std::string_view type, double time, const rt::Value& jsonVal) {
  Batch batch;
  batch.fields.set(rt::join("sessions[", _sessionId, ']'), "json_val=" + rt::writeJson(jsonVal));
  batch.records.push_back(rt::Value::object({{"sessionType", type},
                                             {"currentTime", time},
                                             {"library_cd", _libraryVersion},
                                             {"sessionTime", _sessionId},
                                             {"JSON", withVersion(jsonVal, _libraryVersion)}}));
  postNew(time, batch);
}

// ---- Events and payments

// The newest first: that is how they are numbered.
void AnalyticsLoaders::innerTrackEvent() {
  if (_queue.empty()) return;
  const int32_t time = now();
  Batch batch;
  while (!_queue.empty()) {
    const Events event = _queue.back();
    _queue.pop_back();
    // With A, B and C queued and _counter at 7, C gets 7, B gets 8 and A gets 9; the reversal
    // after the loop puts the records back as A, B, C.
    const int number = _counter++;
    const rt::Value record = rt::Value::object({{"JSON", rt::writeJson(event.values)},
                                                {"currentTime", time},
                                                {"sessionTime", _sessionId},
                                                {"type", "event"},
                                                {"id", event.id},
                                                {"eventCount", _counter}});
    addEvent(batch, record, number);
  }
  // They are kept in the order in which they happened.
  std::reverse(batch.records.begin(), batch.records.end());
  postNew(time, batch);
}

void AnalyticsLoaders::addEvent(Batch& batch, const rt::Value& record, int number) const {
  // Read from the record, since _sessionId may be another session by the time a kept event goes
  // out again.
  batch.fields.set(rt::join("events[", record["sessionTime"], "][", number, ']'),
                   rt::join("event_cd=", record["id"], "&json_val=", record["JSON"]));
  batch.records.push_back(record);
}

void AnalyticsLoaders::addSession(Batch& batch, const rt::Value& record) const {
  batch.fields.set(rt::join("sessions[", record["sessionTime"], ']'), rt::join("json_val=", record["JSON"]));
  batch.records.push_back(record);
}

void AnalyticsLoaders::addTransaction(Batch& batch, const rt::Value& record) {
  // A payment keeps no number in its record, so each sending draws a new one from the counter that
  // events use too.
  batch.fields.set(rt::join("transactions[", record["sessionTime"], "][", _counter++, ']'),
                   rt::join("product_id=", record["product_id"], "&json_val=", record["JSON"]));
  batch.records.push_back(record);
}

void AnalyticsLoaders::trackMTXLoader(const std::string& productId, const rt::Value& values) {
  const int32_t time = values["currentTime"].integer();
  rt::Value payment = values.clone();
  payment.remove("currentTime");
  rt::Value record = payment.clone();
  record.set("JSON", rt::writeJson(payment));
  // product_id is what tells a payment from an event in resend(), and what makes the store keep it
  // when it forgets its oldest page.
  record.set("product_id", productId);
  record.set("currentTime", time);
  record.set("sessionTime", _sessionId);
  record.set("type", "mtx");
  _helper->recordTransaction(productId, payment);
  Batch batch;
  addTransaction(batch, record);
  postNew(time, batch);
}

void AnalyticsLoaders::recordTransaction(const std::string& productId, const rt::Value& payment) {
  if (productId.empty()) throw std::invalid_argument("AnalyticsManager - Product id is empty");
  if (!payment["market_id"]) throw std::invalid_argument("AnalyticsManager - Market id is empty");
  const auto text = [&payment](const char* key) {
    return payment[key].isNone() ? std::string() : rt::toText(payment[key]);
  };
  const rt::Value query = rt::Value::object({{"iphone_id", _userId},
                                             {"app_id", _appId},
                                             {"session_id", _sessionId},
                                             {"app_store_id", productId},
                                             {"quantity", std::max(payment["quantity"].integer(), 1)},
                                             {"response", text("response_code")},
                                             {"store_transaction_id", text("store_transaction_id")},
                                             {"market_id", text("market_id")},
                                             {"user_dttm", now()},
                                             {"loccountry_cd", text("loccountry_cd")},
                                             {"loccurr_cd", text("loccurr_cd")},
                                             {"loccurr_val", text("loccurr_val")}});
  rt::HttpRequest request;
  request.url = _url + "mirrast_tracking/record_transaction.php?" + rt::formBody(query);
  request.method = rt::HttpRequest::Method::post;
  request.headers = {{"Content-Type", FORM}};
  request.body = rt::formBody(rt::Value::object({{"product_details", text("product_details")}}));
  // Sent without a callback and without a record in _store, so this report isn't repeated when it
  // fails.
  _system.http.send(std::move(request), *this);
}

// ---- The way there

void AnalyticsLoaders::postNew(double time, Batch& batch) {
  // The keys must be there before post() copies them into its callback. There may be fewer keys
  // than records; all records are still sent, but those without a key aren't kept.
  batch.keys = _store->add(batch.records);
  post(time, batch);
}

void AnalyticsLoaders::post(double time, const Batch& batch, bool isAgain) {
  rt::HttpRequest request;
  request.url =
      rt::join(_url, "process_queue.php?application_cd=", rt::percentEncode(_appId), "&user_dttm=", time,
               "&user_cd=", rt::percentEncode(_userId), "&ziru=", rt::percentEncode(_ziru));
  request.method = rt::HttpRequest::Method::post;
  request.largest = LARGEST_ANSWER;
  request.headers = {{"Content-Type", FORM}};
  request.body = rt::formBody(batch.fields);
  if (isAgain) ++_resending;
  // The batch must hold at least one record, because front() is read here. The keys are copied,
  // since the batch may be gone by the time the answer comes.
  _system.http.send(std::move(request), *this,
                    [this, keys = batch.keys, isSession = bool(batch.records.front()["sessionType"]),
                     isAgain](const rt::HttpAnswer& answer) {
                      if (isAgain) --_resending;
                      const bool hasArrived = !hasFailed(answer);
                      hasArrived ? _store->onArrived(keys) : _store->onFailed(keys);
                      _hasArrived = _hasArrived || hasArrived;
                      // A new round starts only when no resent request is under way and something
                      // has arrived. With two under way, a failure followed by an arrival brings
                      // the next page; two failures alone bring none, and the rest waits until
                      // another request gets through. exchange() clears the mark, so an old
                      // arrival can't start a second round.
                      if (_resending == 0 && std::exchange(_hasArrived, false)) resend();
                      // Whatever has waited for the session to begin.
                      if (hasArrived && isSession) innerTrackEvent();
                    });
}

// Under the sessions in which it happened.
void AnalyticsLoaders::resend() {
  Batch events;
  const auto flush = [this, &events] {
    if (!events.records.empty()) post(rt::toNumber(events.records.front()["currentTime"]), events, true);
    events = {};
  };
  for (const auto& [key, record] : _store->takeWaiting()) {
    const bool isSession = static_cast<bool>(record["sessionType"]),
               isEvent = !isSession && !record["product_id"];
    if (isEvent) {
      addEvent(events, record, rt::toInt(rt::toNumber(record["eventCount"])));
    } else {
      // What was gathered goes first, so the order of the records is kept. Events E1 and E2, a
      // session S and an event E3 become three requests: E1 with E2, S alone, E3 alone.
      flush();
      isSession ? addSession(events, record) : addTransaction(events, record);
    }
    events.keys.push_back(key);
    if (!isEvent || record["id"] == "USER_DATA" || static_cast<int>(events.records.size()) >= _maxEvents)
      flush();
  }
  flush();
}

}  // namespace match
