/*
 * Sends web requests with libcurl on a thread of its own and brings the answers back to the
 * caller's. `send` checks a request, registers whom to tell and leaves it in `fresh` for the
 * `Worker`. The thread's loop takes it over, begins it when there is room, moves all transfers
 * along together and gives up those that are too slow. A finished `Transfer` either follows a
 * redirect or posts its `HttpAnswer`, which `update` delivers. `curl_multi_wakeup` ends the
 * thread's sleep when there are new orders.
 */
#include "runtime/system/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/system/Answers.h"

namespace rt {
namespace {

using Method = HttpRequest::Method;

// A redirect beyond the fifth isn't followed; it becomes the answer itself.
constexpr int mostRedirects = 5;
// How slow a request may be in all: so many times its idle limit, and beyond that so many bytes a second.
constexpr double idleLimits = 6;
// At this rate each 1,000,000 bytes moved add 100 seconds to the time allowed.
constexpr double slowest = 10000;
// Each takes a few of the files that a program may open, which is 256 on some systems. A server that is slow,
// or has hundreds of pictures to send, leaves room for the others.
constexpr size_t mostAtOnce = 40;
constexpr int mostToOneServer = 16;

double now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::string lowerCase(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter + 32);
  }
  return lower;
}

std::string_view trimmed(std::string_view text) {
  size_t first = text.find_first_not_of(" \t\r\n");
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

// A line break in a header would let its text add headers of its own.
bool isOneLine(std::string_view text) {
  // A null byte is refused too, because curl gets these texts as C strings and would miss the
  // rest.
  return std::none_of(text.begin(), text.end(),
                      [](char letter) { return letter == '\r' || letter == '\n' || !letter; });
}

// Checks what `send` is given and also the target of each redirect, so that an answer can't lead
// on to "file:" or another scheme.
bool isWeb(std::string_view url) {
  std::string scheme = lowerCase(url.substr(0, url.find(':')));
  return scheme == "http" || scheme == "https";
}

// "https://host:443" of an address, to tell whether two lead to the same server.
std::string serverOf(const std::string& url) {
  // The port that belongs to the scheme is filled in when the address names none, so under https
  // an address with ":443" and one without it match.
  std::string server;
  CURLU* parts = curl_url();
  if (curl_url_set(parts, CURLUPART_URL, url.c_str(), 0) == CURLUE_OK) {
    for (CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
      char* text = nullptr;
      if (curl_url_get(parts, part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK) server += lowerCase(text) + ' ';
      curl_free(text);
    }
  }
  curl_url_cleanup(parts);
  return server;
}

// One request under way.
struct Transfer {
  // curl keeps pointers to the body and to the transfer, so a `Transfer` must stay where it is
  // while `handle` lives. `transfers` holds it by `unique_ptr` for that.
  HttpRequest request;
  // Whom it was sent to first.
  std::string server;
  HttpAnswer answer;
  CURL* handle = nullptr;
  curl_slist* headers = nullptr;
  int redirects = 0;
  // Set when the transfer is made, not when `send` was called, so time spent in `waiting` doesn't
  // count. Redirects leave it alone: the whole chain shares one limit.
  const double begun = now();
  double lastMove = begun;
  curl_off_t moved = 0;
  bool isTooLarge = false;

  // The handle goes first, since it refers to the header list until then. It must have been taken
  // out of `multi` before.
  ~Transfer() {
    if (handle) curl_easy_cleanup(handle);
    curl_slist_free_all(headers);
  }

  // When to give up, unless something more comes.
  double deadline() const {
    // With `idleSeconds` 10 and 1,000,000 bytes moved, the latest end is 6 * 10 + 1,000,000 /
    // 10000 = 160 seconds after the start. Silence ends it sooner, 10 seconds after the last
    // movement.
    const double idle = request.idleSeconds;
    return std::min(lastMove + idle, begun + idleLimits * idle + static_cast<double>(moved) / slowest);
  }
  void open();
  bool follow();
  void end(CURLcode result);

  static size_t onBody(char* bytes, size_t size, size_t count, void* self);
  static size_t onHeader(char* bytes, size_t size, size_t count, void* self);
  static int onProgress(void* self, curl_off_t, curl_off_t down, curl_off_t, curl_off_t up);
};

// curl hands over the bytes unpacked, so `largest` also bounds a small answer that unpacks to a
// huge one. Returning another number than was given makes curl stop with an error, and
// `isTooLarge` lets `end` name the real reason.
size_t Transfer::onBody(char* bytes, size_t size, size_t count, void* self) {
  auto& transfer = *static_cast<Transfer*>(self);
  transfer.lastMove = now();
  transfer.isTooLarge = transfer.answer.body.size() + size * count > transfer.request.largest;
  if (transfer.isTooLarge) return 0;
  transfer.answer.body.append(bytes, size * count);
  return size * count;
}

size_t Transfer::onHeader(char* bytes, size_t size, size_t count, void* self) {
  auto& transfer = *static_cast<Transfer*>(self);
  transfer.lastMove = now();
  std::string_view line(bytes, size * count);
  auto& headers = transfer.answer.headers;
  // Interim answers, such as "100 Continue", come with headers of their own.
  if (line.substr(0, 5) == "HTTP/") headers.clear();
  size_t colon = line.find(':');
  if (colon == std::string_view::npos || line.substr(0, 5) == "HTTP/") return size * count;
  std::string name = lowerCase(trimmed(line.substr(0, colon)));
  std::string_view value = trimmed(line.substr(colon + 1));
  // A repeated header becomes one entry: "Vary: a" and "vary: b" give "vary" with "a, b".
  auto known =
      std::find_if(headers.begin(), headers.end(), [&](const auto& header) { return header.first == name; });
  if (known == headers.end()) {
    headers.emplace_back(std::move(name), value);
  } else {
    known->second += join(", ", value);
  }
  return size * count;
}

int Transfer::onProgress(void* self, curl_off_t, curl_off_t down, curl_off_t, curl_off_t up) {
  auto& transfer = *static_cast<Transfer*>(self);
  // curl calls this also while nothing moves, so only a changed sum is a sign of life. It covers
  // uploads as well, during which no header or body may come for long.
  if (down + up != transfer.moved) transfer.lastMove = now();
  transfer.moved = down + up;
  return 0;
}

void Transfer::open() {
  handle = curl_easy_init();
  auto set = [this](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
  set(CURLOPT_URL, request.url.c_str());
  set(CURLOPT_PRIVATE, this);
  set(CURLOPT_NOSIGNAL, 1L);
  // Whatever the libraries under it can unpack.
  set(CURLOPT_ACCEPT_ENCODING, "");
#if CURL_AT_LEAST_VERSION(7, 85, 0)
  set(CURLOPT_PROTOCOLS_STR, "http,https");
#else
  set(CURLOPT_PROTOCOLS, static_cast<long>(CURLPROTO_HTTP | CURLPROTO_HTTPS));
#endif
#if CURL_AT_LEAST_VERSION(7, 87, 0)
  // Or a name that can't be resolved would hold up the end of the game.
  set(CURLOPT_QUICK_EXIT, 1L);
#endif
  set(CURLOPT_WRITEFUNCTION, &onBody);
  set(CURLOPT_WRITEDATA, this);
  set(CURLOPT_HEADERFUNCTION, &onHeader);
  set(CURLOPT_HEADERDATA, this);
  set(CURLOPT_NOPROGRESS, 0L);
  set(CURLOPT_XFERINFOFUNCTION, &onProgress);
  set(CURLOPT_XFERINFODATA, this);
  if (request.method == Method::head) set(CURLOPT_NOBODY, 1L);
  if (request.method == Method::post) {
    set(CURLOPT_POST, 1L);
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    set(CURLOPT_POSTFIELDS, request.body.c_str());
    // Without this a large body waits a second for servers that never say "100 Continue".
    headers = curl_slist_append(headers, "Expect:");
  }
  for (const auto& [name, value] : request.headers) {
    // To curl "Name:" means that the header is left out, while "Name;" sends it with an empty
    // value.
    headers = curl_slist_append(headers, (value.empty() ? name + ';' : name + ": " + value).c_str());
  }
  set(CURLOPT_HTTPHEADER, headers);
}

// Goes on to where the answer points. Headers of its own may hold a login, so they stay with their server.
bool Transfer::follow() {
  char* target = nullptr;
  curl_easy_getinfo(handle, CURLINFO_REDIRECT_URL, &target);
  // On false the redirect itself becomes the answer. A POST isn't sent on, so its body goes to the
  // first address alone.
  if (!target || request.method == Method::post || redirects >= mostRedirects || !isWeb(target)) return false;
  std::string url = target;
  // Another scheme or port counts as another server too. The headers stay away for the rest of the
  // chain, even if it leads back.
  if (serverOf(url) != serverOf(request.url)) request.headers.clear();
  request.url = std::move(url);
  ++redirects;
  answer = {};
  moved = 0;
  curl_easy_cleanup(std::exchange(handle, nullptr));
  curl_slist_free_all(std::exchange(headers, nullptr));
  open();
  return true;
}

// A status such as 404 is a complete answer to curl and sets no error. When the transfer failed, a
// status shows that the server had begun to answer, hence `brokenOff`; without one it is
// `unreachable`.
void Transfer::end(CURLcode result) {
  long status = 0;
  curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
  answer.status = static_cast<int>(status);
  if (result == CURLE_OK) return;
  answer.error = status ? HttpAnswer::brokenOff : HttpAnswer::unreachable;
  answer.message = isTooLarge ? "the answer is too large" : curl_easy_strerror(result);
}

}  // namespace

// While the thread runs, it alone uses `multi`, except for `curl_multi_wakeup`, which curl allows
// from any thread.
struct Http::Worker {
  Worker() : answers([this](Id id) { cancel(id); }) {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)started;
    multi = curl_multi_init();
    // Kept open for the next request.
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, static_cast<long>(mostAtOnce));
    thread = std::thread([this] { work(); });
  }
  // The thread drops its transfers before it ends, so `curl_multi_cleanup` finds no handle left
  // inside. Requests still open then get no answer.
  ~Worker() {
    {
      std::lock_guard lock(gate);
      ending = true;
    }
    curl_multi_wakeup(multi);
    thread.join();
    curl_multi_cleanup(multi);
  }

  void start(Id id, HttpRequest request) {
    {
      std::lock_guard lock(gate);
      // Counted here and not by the thread, so that a `wait` right after `send` already sees an
      // open request.
      ++open;
      fresh.emplace_back(id, std::move(request));
    }
    curl_multi_wakeup(multi);
  }
  void cancel(Id id) {
    {
      std::lock_guard lock(gate);
      cancelled.push_back(id);
    }
    curl_multi_wakeup(multi);
  }

  void work();
  bool takeOrders();
  void beginWaiting();
  void collect();
  double giveUpSlow();
  void drop(Id id) {
    auto transfer = transfers.find(id);
    if (transfer == transfers.end()) {
      // `erase_if` tells how many went, 1 or 0, so an id that has already ended leaves `open` as
      // it is.
      open -= static_cast<int>(std::erase_if(waiting, [id](const Waiting& each) { return each.id == id; }));
      return;
    }
    curl_multi_remove_handle(multi, transfer->second->handle);
    end(transfer);
  }
  using Transfers = std::map<Id, std::unique_ptr<Transfer>>;
  void end(Transfers::iterator transfer) {
    // `server` still names the one that `beginWaiting` counted, whatever redirects came since, so
    // each count goes back to where it was added.
    --underWay[transfer->second->server];
    transfers.erase(transfer);
    --open;
  }
  void tell(Id id, HttpAnswer answer) {
    // Posted before `hasNews` is set, so that whoever `wait` lets go finds the answer at the next
    // `update`.
    answers.post(id, std::move(answer));
    std::lock_guard lock(gate);
    hasNews = true;
    news.notify_one();
  }
  void wait(double seconds) {
    std::unique_lock lock(gate);
    news.wait_for(lock, std::chrono::duration<double>(seconds), [this] { return hasNews || open == 0; });
    hasNews = false;
  }

  Answers<HttpAnswer> answers;
  CURLM* multi;
  // Guards `fresh`, `cancelled`, `ending` and `hasNews`. `open` is atomic instead, since the
  // thread also lowers it without this lock.
  std::mutex gate;
  std::vector<std::pair<Id, HttpRequest>> fresh;
  std::vector<Id> cancelled;
  bool ending = false;
  // An answer has come that nobody has waited for yet.
  bool hasNews = false;
  std::condition_variable news;
  // Requests that aren't answered.
  std::atomic<int> open = 0;
  // The thread's own. Those that wait begin in the order in which they came, as far as their servers have
  // room.
  struct Waiting {
    Id id;
    HttpRequest request;
    std::string server;
  };
  std::list<Waiting> waiting;
  Transfers transfers;
  std::map<std::string, int> underWay;
  std::thread thread;
};

void Http::Worker::work() {
  while (takeOrders()) {
    int running = 0;
    curl_multi_perform(multi, &running);
    // Comes before `giveUpSlow`, so that a transfer that has just finished isn't given up as too
    // slow.
    collect();
    double wait = giveUpSlow();
    // Which ends the next line at once when there is one.
    beginWaiting();
    // The 1 added keeps a rest below a millisecond from becoming 0, with which the loop would
    // spin: 0.0004 seconds give 1, the full 60 give 60001.
    curl_multi_poll(multi, nullptr, 0, static_cast<int>(wait * 1000) + 1, nullptr);
  }
  while (!transfers.empty()) drop(transfers.begin()->first);
}

bool Http::Worker::takeOrders() {
  std::lock_guard lock(gate);
  for (auto& [id, request] : fresh) {
    std::string server = serverOf(request.url);
    waiting.push_back({id, std::move(request), std::move(server)});
  }
  fresh.clear();
  // Done after `fresh` has been taken over, so that a request sent and cancelled between two looks
  // is found in `waiting`.
  for (Id id : cancelled) drop(id);
  cancelled.clear();
  return !ending;
}

void Http::Worker::beginWaiting() {
  for (auto next = waiting.begin(); next != waiting.end() && transfers.size() < mostAtOnce;) {
    int& count = underWay[next->server];
    // Requests to a full server are stepped over, so they don't hold up those behind them that go
    // elsewhere.
    if (count >= mostToOneServer) {
      ++next;
      continue;
    }
    ++count;
    auto transfer = std::make_unique<Transfer>();
    transfer->request = std::move(next->request);
    transfer->server = std::move(next->server);
    transfer->open();
    curl_multi_add_handle(multi, transfer->handle);
    transfers.emplace(next->id, std::move(transfer));
    next = waiting.erase(next);
  }
}

void Http::Worker::collect() {
  int left = 0;
  while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    // Copied now, because `message` is no longer valid after `curl_multi_remove_handle`.
    CURLcode result = message->data.result;
    auto done = std::find_if(transfers.begin(), transfers.end(),
                             [&](const auto& entry) { return entry.second->handle == message->easy_handle; });
    if (done == transfers.end()) continue;
    Transfer& transfer = *done->second;
    curl_multi_remove_handle(multi, transfer.handle);
    if (result == CURLE_OK && transfer.follow()) {
      curl_multi_add_handle(multi, transfer.handle);
      continue;
    }
    transfer.end(result);
    tell(done->first, std::move(transfer.answer));
    end(done);
  }
}

// Tells how many seconds may pass before the next look.
double Http::Worker::giveUpSlow() {
  double wait = 60;
  double time = now();
  for (auto entry = transfers.begin(); entry != transfers.end();) {
    // Steps on first, since `drop` erases this entry and would leave the iterator pointing at
    // nothing.
    auto& [id, transfer] = *entry++;
    double left = transfer->deadline() - time;
    wait = std::min(wait, std::max(left, 0.0));
    if (left > 0) continue;
    // Reads the status from the handle, so it must come before `drop` destroys the transfer.
    transfer->end(CURLE_OPERATION_TIMEDOUT);
    tell(id, std::move(transfer->answer));
    drop(id);
  }
  return wait;
}

Http::Http() = default;
Http::~Http() = default;

Http::Id Http::send(HttpRequest request, Object& owner, Done done) {
  if (!_worker) _worker = std::make_unique<Worker>();
  Answers<HttpAnswer>::Call call = [done = std::move(done)](HttpAnswer& answer) {
    if (done) done(answer);
  };
  // Registered before anything can be posted under the id. A refusal goes the same way as an
  // answer, so the caller hears of both through `update`.
  Id id = _worker->answers.expect(owner, std::move(call));
  bool isPlain = isOneLine(request.url);
  for (const auto& [name, value] : request.headers) {
    isPlain &= !name.empty() && isOneLine(name) && isOneLine(value) && name.find(':') == std::string::npos;
  }
  if (!isWeb(request.url) || !isPlain) {
    HttpAnswer refusal;
    refusal.error = HttpAnswer::refused;
    refusal.message = isPlain ? "only http and https are allowed" : "the address or a header isn't one line";
    _worker->answers.post(id, std::move(refusal));
    return id;
  }
  if (request.idleSeconds <= 0) request.idleSeconds = _idleSeconds;
  _worker->start(id, std::move(request));
  return id;
}

void Http::cancel(Id id) {
  if (_worker && _worker->answers.cancel(id)) _worker->cancel(id);
}

void Http::update() {
  if (_worker) _worker->answers.deliver();
}

void Http::wait(double seconds) {
  if (_worker) _worker->wait(seconds);
}

// `onHeader` stores names in lower case and the comparison is exact, so `name` must be in lower
// case. A missing header and an empty one look the same.
const std::string& HttpAnswer::header(std::string_view name) const {
  static const std::string none;
  for (const auto& [key, value] : headers) {
    if (key == name) return value;
  }
  return none;
}

std::string percentEncode(std::string_view text) {
  constexpr char digits[] = "0123456789ABCDEF";
  std::string encoded;
  for (char letter : text) {
    bool safe = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
                (letter >= '0' && letter <= '9') || letter == '-' || letter == '_' || letter == '.' ||
                letter == '~';
    if (safe) {
      encoded += letter;
    } else {
      encoded += '%';
      // The cast keeps a byte above 127 from becoming a negative index where `char` is signed. "é"
      // in UTF-8 is the bytes C3 and A9 and becomes "%C3%A9".
      encoded += digits[static_cast<unsigned char>(letter) >> 4];
      encoded += digits[letter & 15];
    }
  }
  return encoded;
}

std::string formBody(const Value& fields) {
  auto encode = [](std::string_view text) {
    std::string encoded;
    // A blank becomes "+", while a real "+" goes through `percentEncode` and becomes "%2B", so the
    // two stay apart. "a b" is put together from "a", "+" and "b".
    for (size_t start = 0; start <= text.size();) {
      size_t blank = std::min(text.find(' ', start), text.size());
      encoded += percentEncode(text.substr(start, blank - start));
      if (blank < text.size()) encoded += '+';
      start = blank + 1;
    }
    return encoded;
  };
  std::string body;
  for (const auto& [name, value] : fields.members()) {
    if (!body.empty()) body += '&';
    body += encode(name) + '=' + encode(toText(value));
  }
  return body;
}

}  // namespace rt
