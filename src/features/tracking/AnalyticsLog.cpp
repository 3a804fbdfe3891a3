/*
 * Writes analytics events as lines of text and keeps the current file's whole content in memory.
 * Each event becomes one line, with the values of certain keys masked, and gets its time in front.
 * Lines are gathered and written together, at the latest with the tenth one or when a session
 * ends. When the text would grow too large it moves to the older file and a new one begins.
 */
#include "features/tracking/AnalyticsLog.h"

#include <algorithm>
#include <ctime>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// Lines gathered before the file is written, which spares a write for each event.
constexpr int MOST_WAITING = 10;
// Shorter names are filled up with spaces to this width, so that the values line up.
constexpr size_t NAME_WIDTH = 22;
constexpr std::string_view HIDDEN = "***";

// Names, addresses, ages, and whatever the player, the device or a payment is known by.
constexpr std::string_view SECRETS[] = {"user_name",
                                        "user_email",
                                        "user_gender",
                                        "age_range",
                                        "age_id",
                                        "user_age",
                                        "ua_build_count",
                                        "prompt_location",
                                        "underage_id",
                                        "facebook_id",
                                        "siwa_id",
                                        "backend_id",
                                        "client_id",
                                        "clientID",
                                        "userID",
                                        "token_id",
                                        "ziru",
                                        "advertiser_id",
                                        "idfa",
                                        "request_id",
                                        "from",
                                        "recipient_id",
                                        "to",
                                        "data",
                                        "last_invite_request_id",
                                        "responseCode",
                                        "store_transaction_id",
                                        "storeTransactionId"};

// The time is in UTC and its milliseconds are dropped: 1999 becomes 1970-01-01 00:00:01.
std::string timeOf(int64_t epochMilliseconds) {
  const std::time_t seconds = epochMilliseconds / 1000;
  std::tm time{};
  gmtime_r(&seconds, &time);
  // The text takes 19 characters and a closing zero.
  char text[24];
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &time)};
}

// Quotes go around what would otherwise be read as more than one word, or as another line.
std::string shown(const rt::Value& value) {
  // Two decimals at most: 3.14159 becomes 314.159, then 314, then 3.14.
  if (value.isNumber()) return rt::numberText(rt::rounded(value.number() * 100) / 100);
  const auto isPlain = [](char letter) { return letter > ' ' && letter != '"' && letter != 0x7f; };
  const std::string& text = value.text();
  // An empty text isn't a word either, so it shows as a pair of quotes and not as nothing.
  const bool isWord = !text.empty() && std::all_of(text.begin(), text.end(), isPlain);
  return isWord ? text : rt::writeJson(value);
}

std::string lineOf(std::string_view id, const rt::Value& values) {
  std::string line(id);
  // Names longer than the width stay whole, and a name without values gets no trailing spaces.
  if (values.size() > 0) line.resize(std::max(line.size(), NAME_WIDTH), ' ');
  for (const auto& [key, value] : values.members()) {
    const bool isSecret = std::find(std::begin(SECRETS), std::end(SECRETS), key) != std::end(SECRETS);
    // That one is missing may be told.
    const bool isEmpty = value.isNone() || (value.isText() && value.text().empty());
    line += rt::join(' ', key, '=', isSecret && !isEmpty ? std::string(HIDDEN) : shown(value));
  }
  return line;
}

}  // namespace

void AnalyticsLog::init(std::string_view appId, std::string_view appVersion, const rt::Value& device) {
  write("START", rt::Value::object({{"app", appId},
                                    {"version", appVersion},
                                    {"system", device["os"] ? device["os"] : device["platformName"]},
                                    {"model", device["deviceModel"]}}));
}

void AnalyticsLog::endSession() {
  write("SESSION_END");
  flush();
}

void AnalyticsLog::write(std::string_view id, const rt::Value& values) {
  const std::string line = lineOf(id, values);
  // The console gets the line without its time.
  if (_isShown) rt::logInfo(line);
  // The last run's lines stay as long as there is room.
  if (!std::exchange(_isOpen, true) && _folder.exists(FILE_NAME))
    _text = _folder.read(FILE_NAME).value_or("");
  // Checked before the line is added. With 65500 bytes kept and a line of 100, 65600 exceeds
  // 65536, so the old text moves away and this line starts the new file.
  if (_text.size() + line.size() > LARGEST)
    _folder.writeLater(OLDER_FILE_NAME, std::exchange(_text, {}), *this);
  // A time that was set goes before the clock's, for events that happened earlier.
  _text += rt::join(timeOf(_time > 0 ? _time : _clock.epochMilliseconds()), "  ", line, '\n');
  if (++_waiting >= MOST_WAITING) flush();
}

void AnalyticsLog::flush() {
  // Writes the whole text and not just the new lines, so what was read from the last run has to
  // remain in it. With nothing waiting, no write happens.
  if (std::exchange(_waiting, 0) > 0) _folder.writeLater(FILE_NAME, _text, *this);
}

}  // namespace match
