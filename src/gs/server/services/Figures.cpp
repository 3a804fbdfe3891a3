/*
 * Stores what games report as lines of JSON, and hands out two sets of settings. takeFigures()
 * parses the fields of a call, turns each event into a record, puts them from oldest to newest and
 * adds them to the file of their session unless they're known. Files are read whole, changed in
 * memory and written whole, so that late events can still take their place. takeRevenue() works
 * likewise, with one file for all payments.
 */
#include <algorithm>
#include <charconv>
#include <optional>

#include "gs/server/Services.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

// What analysts are told. Each session becomes a file, "figures/PLAYER/SESSION.jsonl": a line an event, in
// the order in which they happened, however and how often they came.

namespace gs::server {
namespace {

constexpr const char *TIME = "event_unix_tm", *EVENT = "event";

// "events[1767268800][3]" is kind, session and number.
struct Field {
  std::string kind, session;
  int number = 0;
};

std::optional<Field> parsed(const std::string& name) {
  const size_t open = name.find('['), close = name.find(']');
  if (open == std::string::npos || close == std::string::npos) return {};
  // In the name above, '[' is at 6 and ']' at 17, so the session is what's between them and the
  // number starts at 19, behind the second '['. Without one it stays 0.
  Field field{name.substr(0, open), name.substr(open + 1, close - open - 1)};
  // The session becomes a file's name and may stand in for the time, so only digits pass.
  if (field.session.empty() || field.session.find_first_not_of("0123456789") != std::string::npos) return {};
  if (close + 2 < name.size())
    std::from_chars(name.data() + close + 2, name.data() + name.size(), field.number);
  return field;
}

// "event_cd=LEVEL_UP&json_val={…}", where nothing is escaped.
std::string between(const std::string& text, std::string_view from, std::string_view to) {
  const size_t start = text.find(from);
  if (start == std::string::npos) return {};
  const size_t first = start + from.size();
  // A missing end gives the rest of the text, as does an empty one; the JSON is read that way
  // because it comes last and may hold a '&' itself.
  return text.substr(first, to.empty() ? to.npos : text.find(to, first) - first);
}

rt::Value recordOf(const Field& field, const std::string& text) {
  const rt::Value values = rt::parseJson(between(text, "json_val=", ""));
  std::string event = between(text, field.kind == "events" ? "event_cd=" : "product_id=", "&json_val=");
  const bool isEnd = values["sessionType"] == "end";
  if (field.kind == "sessions") event = isEnd ? "SESSION_END" : "SESSION_START";
  rt::Value record = rt::Value::object(
      {{TIME, values.has(TIME) ? values[TIME] : rt::Value(rt::toNumber(field.session))}, {EVENT, event}});
  // The event's own values come last and win over those set above.
  for (const auto& [key, value] : values.members()) record.set(key, value);
  return record;
}

// One that was kept while the game was offline says so, and is still the same.
bool isRepeat(const rt::Value& record, const rt::Value& known) {
  const bool isSession = record[EVENT].text().starts_with("SESSION_");
  return isSession ? record[EVENT] == known[EVENT] && record[TIME] == known[TIME] : record == known;
}

// The end tells its second only, and comes after all else in it.
double placeOf(const rt::Value& record) {
  // An end at 100 counts as 101 and so lands behind an event at 100.7.
  return record[TIME].number() + (record[EVENT] == "SESSION_END" ? 1 : 0);
}

rt::Value::List read(const rt::AppFolder& folder, const std::string& file) {
  rt::Value::List records;
  const std::string text = folder.exists(file) ? folder.read(file).value_or("") : "";
  // Only lines with a line end are taken, as write() gives one to each; a remainder without it is
  // passed over.
  for (size_t start = 0, end; (end = text.find('\n', start)) != std::string::npos; start = end + 1)
    records.push_back(rt::parseJson(std::string_view(text).substr(start, end - start)));
  return records;
}

void write(GameServer& server, const std::string& file, const rt::Value::List& records) {
  std::string text;
  for (const rt::Value& record : records) text += rt::writeJson(record) + '\n';
  server.write(file, text);
}

}  // namespace

rt::Value describeFigures(Call& call) {
  const rt::Value& settings = call.server.world("figures");
  return rt::Value::object({{"data", settings.isObject() ? settings : rt::Value::object()}});
}

rt::Value takeFigures(Call& call) {
  struct Fresh {
    Field field;
    rt::Value record;
  };
  std::vector<Fresh> fresh;
  for (const auto& [name, value] : call.body.members())
    if (const auto field = parsed(name)) fresh.push_back({*field, recordOf(*field, value.text())});
  // The newest has the lowest number.
  std::stable_sort(fresh.begin(), fresh.end(),
                   [](const Fresh& a, const Fresh& b) { return a.field.number > b.field.number; });
  // Each file is read once in a call, and its records gather here until all are in.
  std::map<std::string, rt::Value::List> files;
  const rt::AppFolder& folder = call.server.folder();
  const std::string& user = call.body["user_cd"].text();
  for (const Fresh& each : fresh) {
    const std::string file = rt::join("figures/", user.empty() ? "nobody" : rt::fileNameOf(user), '/',
                                      each.field.session, ".jsonl");
    if (!files.contains(file)) files[file] = read(folder, file);
    rt::Value::List& records = files[file];
    // The list holds what this call has added too, so doubles within it are found as well.
    const bool isKnown = std::any_of(records.begin(), records.end(),
                                     [&](const rt::Value& known) { return isRepeat(each.record, known); });
    if (!isKnown) records.push_back(each.record);
  }
  for (auto& [file, records] : files) {
    // Stable, so events of the same time stay in the order in which they were added.
    std::stable_sort(records.begin(), records.end(),
                     [](const rt::Value& a, const rt::Value& b) { return placeOf(a) < placeOf(b); });
    write(call.server, file, records);
  }
  return rt::Value::object();
}

// Each payment once, by the store's own number for it.
rt::Value takeRevenue(Call& call) {
  constexpr const char* FILE_NAME = "revenue.jsonl";
  constexpr const char* TRANSACTION = "store_transaction_id";
  rt::Value::List records = read(call.server.folder(), FILE_NAME);
  // A payment without a number matches nothing and is added each time.
  const bool isKnown = std::any_of(records.begin(), records.end(), [&](const rt::Value& known) {
    return call.body[TRANSACTION] && known[TRANSACTION] == call.body[TRANSACTION];
  });
  if (isKnown) return rt::Value::object();
  records.push_back(call.body);
  write(call.server, FILE_NAME, records);
  return rt::Value::object();
}

rt::Value tellPrivacy(Call& call) {
  const rt::Value& privacy = call.server.world("privacy");
  return privacy.isObject() ? privacy : rt::Value::object({{"showAds", true}});
}

}  // namespace gs::server
