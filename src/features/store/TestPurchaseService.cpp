#include "features/store/TestPurchaseService.h"

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr std::string_view FILE_NAME = "purchases.json";
// In seconds.
constexpr double ANSWERS = 1, ANSWERS_LATE = 60;

}  // namespace

bool TestPurchaseService::read(std::string_view word, Outcome& outcome) {
  constexpr std::pair<std::string_view, Outcome> WORDS[] = {
      {"paid", Outcome::PAID},   {"refused", Outcome::REFUSED}, {"cancelled", Outcome::CANCELLED},
      {"late", Outcome::LATE},   {"twice", Outcome::TWICE},     {"after_restart", Outcome::AFTER_RESTART},
      {"never", Outcome::NEVER},
  };
  for (const auto& [name, meaning] : WORDS)
    if (name == word) return outcome = meaning, true;
  return false;
}

TestPurchaseService::TestPurchaseService(rt::Timers& timers, rt::AppFolder& folder)
    : _timers(timers),
      _folder(folder),
      _books(folder.exists(FILE_NAME) ? folder.readJson(FILE_NAME) : rt::Value()) {
  if (!_books["open"].isObject()) _books = rt::Value::object({{"paid", 0}, {"open", rt::Value::object()}});
}

void TestPurchaseService::write() {
  rt::FileError error;
  if (!_folder.write(FILE_NAME, rt::writeJson(_books), &error)) rt::logError(error.text);
}

void TestPurchaseService::sell(const std::vector<std::string>&) {
  for (const auto& [transaction, sku] : _books["open"].members())
    _timers.after(0, *this, [this, id = transaction, what = sku.text()] { tell(id, what); });
}

const PurchaseService::Product* TestPurchaseService::product(std::string_view sku) const {
  const auto found = products.find(sku);
  return found == products.end() ? nullptr : &found->second;
}

void TestPurchaseService::request(std::string_view sku) {
  dispatchEventWith(REQUESTED, false, rt::Value::object({{"sku", sku}}));
  const double wait = outcome == Outcome::LATE ? ANSWERS_LATE : ANSWERS;
  _timers.after(wait, *this, [this, what = std::string(sku), how = outcome] { answer(what, how); });
}

void TestPurchaseService::answer(const std::string& sku, Outcome how) {
  if (how == Outcome::NEVER) return;
  if (how == Outcome::REFUSED || how == Outcome::CANCELLED) {
    dispatchEventWith(FAILED, false,
                      rt::Value::object({{"sku", sku}, {"cancelled", how == Outcome::CANCELLED}}));
    return;
  }
  const std::string transaction = take(sku);
  if (how == Outcome::AFTER_RESTART) return;
  tell(transaction, sku);
  if (how == Outcome::TWICE)
    _timers.after(ANSWERS, *this, [this, transaction, sku] { tell(transaction, sku); });
}

std::string TestPurchaseService::take(std::string_view sku) {
  const int number = paidCount() + 1;
  const std::string transaction = rt::join("test-", number);
  _books.set("paid", number);
  rt::Value open = _books["open"];
  open.set(transaction, sku);
  write();
  return transaction;
}

void TestPurchaseService::tell(std::string_view transaction, std::string_view sku) {
  rt::Value answer = rt::Value::object({{"sku", sku}, {"transaction", transaction}});
  for (const char* proof : {"signature", "signedData", "storeUserId", "purchaseToken", "storeData"})
    answer.set(proof, rt::join(proof, " of ", transaction));
  dispatchEventWith(FULFILLED, false, answer);
}

void TestPurchaseService::finish(std::string_view transaction) {
  rt::Value open = _books["open"];
  if (open.remove(transaction)) write();
}

}  // namespace match
