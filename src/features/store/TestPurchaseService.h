#pragma once

#include <map>

#include "features/store/PurchaseService.h"
#include "runtime/core/Timers.h"
#include "runtime/system/Files.h"

namespace match {

// Takes no money, and keeps its books on the disk as a real store would, whatever happens to the game. How a
// purchase ends is for tests and testers to choose.
class TestPurchaseService final : public PurchaseService {
 public:
  enum class Outcome { PAID, REFUSED, CANCELLED, LATE, REFUSED_LATE, TWICE, AFTER_RESTART, NEVER };
  // "paid", "refused", "cancelled", "late", "refused_late", "twice", "after_restart" or "never"; false for
  // another word.
  static bool read(std::string_view word, Outcome& outcome);

  TestPurchaseService(rt::Timers& timers, rt::AppFolder& folder);

  Outcome outcome = Outcome::PAID;
  // By sku. Without them every price is the catalogue's.
  std::map<std::string, Product, std::less<>> products;

  // Another one than "fake" has its revenue counted.
  std::string vendorName = "fake";
  std::string_view vendor() const override { return vendorName; }

  // How often somebody has ever paid.
  int paidCount() const { return _books["paid"].integer(); }

  void sell(const std::vector<std::string>& skus) override;
  const Product* product(std::string_view sku) const override;
  void request(std::string_view sku, std::string_view order = {}) override;
  void finish(std::string_view transaction) override;

 private:
  // What was asked for: its "sku" and "order".
  void answer(const rt::Value& purchase, Outcome how);
  std::string take(const rt::Value& purchase);
  void write();
  void tell(std::string_view transaction, const rt::Value& purchase);

  rt::Timers& _timers;
  rt::AppFolder& _folder;
  // "paid", a number, and "open": by transaction what was asked for. Older books have the sku alone.
  rt::Value _books;
};

}  // namespace match
