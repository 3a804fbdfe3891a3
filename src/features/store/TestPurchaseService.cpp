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
      {"paid", Outcome::PAID},
      {"refused", Outcome::REFUSED},
      {"cancelled", Outcome::CANCELLED},
      {"late", Outcome::LATE},
      {"refused_late", Outcome::REFUSED_LATE},
      {"twice", Outcome::TWICE},
      {"after_restart", Outcome::AFTER_RESTART},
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
  for (const auto& [transaction, purchase] : _books["open"].members())
    _timers.after(0, *this, [this, id = transaction, what = purchase] { tell(id, what); });
}

const PurchaseService::Product* TestPurchaseService::product(std::string_view sku) const {
  const auto found = products.find(sku);
  return found == products.end() ? nullptr : &found->second;
}

void TestPurchaseService::request(std::string_view sku, std::string_view order) {
  const bool isLate = outcome == Outcome::LATE || outcome == Outcome::REFUSED_LATE;
  rt::Value purchase = rt::Value::object({{"sku", sku}});
  if (!order.empty()) purchase.set("order", order);
  _timers.after(isLate ? ANSWERS_LATE : ANSWERS, *this,
                [this, purchase, how = outcome] { answer(purchase, how); });
}

void TestPurchaseService::answer(const rt::Value& purchase, Outcome how) {
  if (how == Outcome::NEVER) return;
  if (how == Outcome::REFUSED || how == Outcome::REFUSED_LATE || how == Outcome::CANCELLED) {
    rt::Value refusal = purchase.clone();
    refusal.set("cancelled", how == Outcome::CANCELLED);
    return dispatchEventWith(FAILED, false, refusal);
  }
  const std::string transaction = take(purchase);
  if (how == Outcome::AFTER_RESTART) return;
  tell(transaction, purchase);
  if (how == Outcome::TWICE)
    _timers.after(ANSWERS, *this, [this, transaction, purchase] { tell(transaction, purchase); });
}

std::string TestPurchaseService::take(const rt::Value& purchase) {
  const int number = paidCount() + 1;
  const std::string transaction = rt::join("test-", number);
  _books.set("paid", number);
  rt::Value open = _books["open"];
  open.set(transaction, purchase);
  write();
  return transaction;
}

void TestPurchaseService::tell(std::string_view transaction, const rt::Value& purchase) {
  rt::Value answer = purchase.isObject() ? purchase.clone() : rt::Value::object({{"sku", purchase}});
  answer.set("transaction", transaction);
  for (const char* proof : {"signature", "signedData", "storeUserId", "purchaseToken", "storeData"})
    answer.set(proof, rt::join(proof, " of ", transaction));
  dispatchEventWith(FULFILLED, false, answer);
}

void TestPurchaseService::finish(std::string_view transaction) {
  rt::Value open = _books["open"];
  if (open.remove(transaction)) write();
}

}  // namespace match
