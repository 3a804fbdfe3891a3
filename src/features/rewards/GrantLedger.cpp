#include "features/rewards/GrantLedger.h"

#include <algorithm>

#include "features/profile/GameOwner.h"
#include "runtime/core/Failure.h"

namespace match {
namespace {

// Of each source; what is older doesn't come again.
constexpr size_t REMEMBERED = 1000;

std::string_view before(std::string_view text, char mark) {
  return text.substr(0, text.find(mark));
}

std::string_view behind(std::string_view text, char mark) {
  const size_t at = text.find(mark);
  return at == std::string_view::npos ? "" : text.substr(at + 1);
}

}  // namespace

void GrantLedger::join(std::string_view kind, Account account) {
  _accounts.insert_or_assign(std::string(kind), std::move(account));
}

const GrantLedger::Account* GrantLedger::accountOf(std::string_view content) const {
  const auto found = _accounts.find(before(content, ':'));
  return found == _accounts.end() ? nullptr : &found->second;
}

bool GrantLedger::isKept(const rt::Value& contents) const {
  return std::all_of(contents.members().begin(), contents.members().end(), [this](const auto& content) {
    const Account* account = accountOf(content.first);
    return account && (!account->knows || account->knows(behind(content.first, ':')));
  });
}

bool GrantLedger::hasRoomFor(const rt::Value& contents) const {
  return std::all_of(contents.members().begin(), contents.members().end(), [this](const auto& content) {
    const Account* account = accountOf(content.first);
    return account && !account->with(behind(content.first, ':'), rt::toNumber(content.second)).isNone();
  });
}

bool GrantLedger::addFitting(rt::Value contents, std::string_view content, double amount) const {
  const double sum = contents[content].number() + amount;
  if (!hasRoomFor(rt::Value::object({{std::string(content), sum}}))) return false;
  contents.set(content, sum);
  return true;
}

bool GrantLedger::isPaid(std::string_view id) const {
  const auto source = _paid.find(before(id, '/'));
  return source != _paid.end() &&
         std::find(source->second.begin(), source->second.end(), behind(id, '/')) != source->second.end();
}

std::string GrantLedger::otherAccount() const {
  const std::string owner = gameOwner();
  return owner == _firstAccount ? "" : owner;
}

std::string GrantLedger::ownId(std::string_view id) const {
  const std::string other = otherAccount();
  return other.empty() ? std::string(id) : rt::join(id, '@', other);
}

// Who has only logged in for a look leaves the game to nobody again. Once there are two, they keep their ids,
// whatever becomes of the game.
void GrantLedger::checkAccount() {
  const std::string owner = gameOwner();
  if (_isShared || owner == _firstAccount) return;
  _isShared = !owner.empty() && !_firstAccount.empty();
  if (!_isShared) _firstAccount = owner;
  store();
}

bool GrantLedger::payAll(const std::vector<std::string>& ids, const rt::Value& contents, std::string_view how,
                         const Origin& origin) {
  finishOpen();
  const bool isNew = std::none_of(ids.begin(), ids.end(), [this](const auto& id) { return isPaid(id); });
  if (!isNew || !hasRoomFor(contents)) return false;
  rt::Value list = rt::Value::list();
  for (const std::string& id : ids) list.push(id);
  _open = rowOf(contents, how, origin);
  _open.set("ids", list);
  storeNow();
  carryOut(std::exchange(_open, {}));
  return true;
}

bool GrantLedger::exchange(const rt::Value& contents, std::string_view how, const Origin& origin) {
  finishOpen();
  if (!hasRoomFor(contents)) return false;
  apply(rowOf(contents, how, origin));
  return true;
}

rt::Value GrantLedger::rowOf(const rt::Value& contents, std::string_view how, const Origin& origin) const {
  rt::Value balances = rt::Value::object();
  for (const auto& [content, amount] : contents.members())
    balances.set(content, accountOf(content)->with(behind(content, ':'), rt::toNumber(amount)));
  return rt::Value::object({{"contents", contents.clone()},
                            {"balances", balances},
                            {"how", how},
                            {"source", origin.source},
                            {"bundle", origin.bundle}});
}

void GrantLedger::finishOpen() {
  checkAccount();
  if (!_open.isNone()) carryOut(std::exchange(_open, {}));
}

// All balances and the end of the row are written in one go, since they change in one tick.
void GrantLedger::carryOut(const rt::Value& row) {
  for (const rt::Value& id : row["ids"].items()) {
    std::deque<std::string>& paid = _paid[std::string(before(id.text(), '/'))];
    paid.emplace_back(behind(id.text(), '/'));
    if (paid.size() > REMEMBERED) paid.pop_front();
  }
  apply(row);
}

void GrantLedger::apply(const rt::Value& row) {
  for (const auto& [content, balance] : row["balances"].members())
    if (const Account* account = accountOf(content)) account->set(behind(content, ':'), balance);
  store();
  for (const auto& [content, amount] : row["contents"].members()) {
    const Account* account = accountOf(content);
    if (!account || !account->tell) continue;
    // Whoever hears of one thing may pay for another.
    _origin = {row["source"].text(), row["bundle"].text()};
    rt::Failure::guard("telling of a grant",
                       [&] { account->tell(behind(content, ':'), rt::toNumber(amount), row["how"].text()); });
  }
}

void GrantLedger::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _open = blob["open"];
  _firstAccount = blob["firstAccount"].text();
  _isShared = blob["isShared"].boolean();
  for (const auto& [source, ids] : blob["paid"].members())
    for (const rt::Value& id : ids.items()) _paid[std::string(source)].push_back(id.text());
}

rt::Value GrantLedger::persist(std::string_view) {
  rt::Value paid = rt::Value::object();
  for (const auto& [source, ids] : _paid) {
    rt::Value list = rt::Value::list();
    for (const std::string& id : ids) list.push(id);
    paid.set(source, list);
  }
  rt::Value blob =
      rt::Value::object({{"paid", paid}, {"firstAccount", _firstAccount}, {"isShared", _isShared}});
  if (!_open.isNone()) blob.set("open", _open);
  return blob;
}

}  // namespace match
