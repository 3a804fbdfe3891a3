/*
 * Turns inbox calls into three operations for the AsyncOpManager: `_sm` sends, `_rm` lists and
 * `_dm` deletes. Ids are checked and brought into list form while the request is built, so a bad
 * argument throws before anything is sent and the callback hears nothing. Answers pass through
 * `isDone`, which makes them a plain yes or no, or for `list` the messages or null.
 */
#include "gs/inbox/Inbox.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "gs/di/Service.h"

namespace gs {
namespace {

rt::Value idsOf(const rt::Value& ids) {
  // A single id "a" becomes ["a"], so the server gets a list in both cases. An empty list passes
  // the check below, as `all_of` holds for no elements.
  if (ids.isText()) return rt::Value::list({ids});
  if (!ids.isList()) throw std::invalid_argument("List must be either a String or an Vector of Strings");
  const auto& all = ids.items();
  if (!std::all_of(all.begin(), all.end(), [](const rt::Value& id) { return id.isText(); }))
    throw std::invalid_argument("All elements in passed list must be Strings");
  return ids;
}

// Neither the way there nor the server has refused it.
bool isDone(const rt::Value& answer) {
  return !answer["_error"] && !answer["r"].has("error");
}

AsyncOpManager::Callback telling(Inbox::Done callback) {
  return [callback = std::move(callback)](const rt::Value& answer) {
    // Callers may leave the callback out; calling an empty std::function would throw.
    if (callback) callback(isDone(answer));
  };
}

}  // namespace

const rt::Class& DefaultInbox::type() {
  static const rt::Class& type =
      service<DefaultInbox, AsyncOpManager, StateManager>("com.orvo.gs.inbox.DefaultInbox");
  return type;
}
RT_CLASS(DefaultInbox)

void DefaultInbox::send(const rt::Value& target, std::string_view type, std::string_view subject,
                        const rt::Value& params, Done callback, std::string_view id) {
  const StateManager::Text sender = _state->socialId();
  rt::Value letter = rt::Value::object({{"from", sender ? rt::Value(*sender) : rt::Value(nullptr)},
                                        {"target", idsOf(target)},
                                        {"type", type},
                                        {"subject", subject},
                                        {"params", params.isNone() ? rt::Value::object() : params}});
  if (!id.empty()) letter.set("id", id);
  _client->asyncOp("_sm", letter, telling(std::move(callback)));
}

void DefaultInbox::list(Listed callback, bool clear, int offset, int max) {
  if (!callback) throw std::invalid_argument("Callback function for list must not be null");
  // Zero and negative both mean no limit: 20 stays 20, while 0 or -1 goes out as the largest int.
  const int most = max > 0 ? max : std::numeric_limits<int>::max();
  _client->asyncOp("_rm", rt::Value::object({{"clear", clear}, {"offset", offset}, {"max", most}}),
                   [callback = std::move(callback)](const rt::Value& answer) {
                     callback(isDone(answer) ? answer["r"]["messages"] : rt::Value(nullptr));
                   });
}

void DefaultInbox::del(const rt::Value& ids, Done callback) {
  _client->asyncOp("_dm", rt::Value::object({{"ids", idsOf(ids)}}), telling(std::move(callback)));
}

}  // namespace gs
