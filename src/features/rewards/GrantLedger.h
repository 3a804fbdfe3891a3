#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"

namespace match {

// Gives the player what was bought, won or given, each thing once. Before anything changes, a row with all
// that the player will have is on the disk; what one run leaves open the next one carries out.
//
//   ledger.pay("purchase/TRANSACTION", {"coins": 500, "booster:row_breaker": 2}, "purchase")
//
// An id is the source, a stroke, and what happens there only once. Who keeps coins, boosters or lives joins
// with an account.
class GrantLedger final : public AbstractPersistableObject<GrantLedger> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.GrantLedger";

  // Of one kind of content, which stands before the colon; `name` is what stands behind it, or empty.
  struct Account {
    // What the player has with so much more; absent when there is no room for it.
    std::function<rt::Value(std::string_view name, double amount)> with;
    // That is what they have, and it's kept. Nobody hears of it yet.
    std::function<void(std::string_view name, const rt::Value& balance)> set;
    // Everything has been paid: time for events, sounds and records. `how` is "purchase", "earn" or, for
    // coins, "spend".
    std::function<void(std::string_view name, double amount, std::string_view how)> tell;
    // Whether there is such a thing at all; without it any name will do.
    std::function<bool(std::string_view name)> knows = {};
  };
  void join(std::string_view kind, Account account);
  // What stands behind a content's colon, or all of one that has none.
  static std::string_view nameOf(std::string_view content) { return content.substr(content.find(':') + 1); }

  // What the analysts are told: an event's key, the name of a pack or who else gives, and the pack or the
  // promotion that it came in, if any.
  struct Origin {
    std::string source, bundle;
  };
  // Of what accounts are telling of now.
  const Origin& origin() const { return _origin; }

  // Somebody keeps each of these things, even if there is no room for it now.
  bool isKept(const rt::Value& contents) const;
  // Contents of a kind that nobody keeps can't be paid, and those beyond the room neither.
  bool hasRoomFor(const rt::Value& contents) const;
  // Puts so much more into the contents, if there is room for it. Whoever has a full bag of one thing still
  // gets the others.
  bool addFitting(rt::Value contents, std::string_view content, double amount) const;
  // True when the player has got it now; false when they had it already, or there is no room for it.
  bool pay(std::string_view id, const rt::Value& contents, std::string_view how = "earn",
           const Origin& origin = {}) {
    return payAll({std::string(id)}, contents, how, origin);
  }
  // What was promised more than once, in one go: the disk takes its time. All of it, or nothing.
  bool payAll(const std::vector<std::string>& ids, const rt::Value& contents, std::string_view how = "earn",
              const Origin& origin = {});
  bool isPaid(std::string_view id) const;

  // Presents, codes and letters come to each account once, and several may log in on this device. The first
  // one has taken over the game as it was and keeps the plain ids; for all others they end in their name.
  std::string ownId(std::string_view id) const;
  // Whose they are that come now; "" for the first account.
  std::string otherAccount() const;
  // Somebody may have logged in, or out.
  void checkAccount();

  // The same for things that the player pays with what they have, which is what has a negative amount. It
  // needs no id, since everything changes at once. `how` is "spend".
  bool exchange(const rt::Value& contents, std::string_view how = "spend", const Origin& origin = {});
  // What the last run left open, once all accounts have joined and know their balances. Nothing else is paid
  // before that.
  void finishOpen();

  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  const Account* accountOf(std::string_view content) const;
  rt::Value rowOf(const rt::Value& contents, std::string_view how, const Origin& origin) const;
  void carryOut(const rt::Value& row);
  void apply(const rt::Value& row);

  std::map<std::string, Account, std::less<>> _accounts;
  Origin _origin;
  std::string _firstAccount;
  // Another account has been here.
  bool _isShared = false;
  rt::Value _open;  // absent when none is
  // By source, the oldest first.
  std::map<std::string, std::deque<std::string>, std::less<>> _paid;
};

}  // namespace match
