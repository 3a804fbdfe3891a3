#pragma once

#include <functional>

#include "gs/core/APIError.h"
#include "gs/services/AsyncOpManager.h"

namespace gs {

// A board where players post items and take those of others, so many a day. Callbacks hear once, on a later
// turn; without any the answer isn't looked at.
class Trading : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.trading.Trading";
  static constexpr size_t ITEM_ID_LENGTH = 12;
  // All that the server says of the board.
  using Success = std::function<void(const rt::Value& result)>;
  // With the server's number as its `code`.
  using Fail = std::function<void(const APIError& error)>;

  // The id is drawn by the caller; a std::invalid_argument for one of another length.
  virtual void putItem(std::string_view itemId, std::string_view itemTypeId, Success success = {},
                       Fail fail = {}) = 0;
  virtual void claimItem(std::string_view itemId, Success success = {}, Fail fail = {}) = 0;
  virtual void claimPrize(Success success = {}, Fail fail = {}) = 0;
  virtual void cancelItem(std::string_view itemId, Success success = {}, Fail fail = {}) = 0;
  virtual void getItems(const std::vector<std::string>& friendIds, Success success = {}, Fail fail = {}) = 0;
  virtual void getPostCount(Success success = {}, Fail fail = {}) = 0;

  // What the server has said last, absent until then.
  virtual rt::Value postCount() const = 0;
  virtual rt::Value lastClaimedPrizeDate() const = 0;
  virtual rt::Value friendItems() const = 0;
  virtual rt::Value randomItems() const = 0;
  virtual rt::Value missedClaimsItems() const = 0;
  virtual rt::Value claimableItems() const = 0;
  virtual rt::Value nextClaimableItemsReset() const = 0;
  virtual rt::Value maxDailyClaims() const = 0;
  virtual rt::Value maxItemClaims() const = 0;
};

class DefaultTrading : public Trading {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit DefaultTrading(rt::Ref<AsyncOpManager> asyncOpManager)
      : _asyncOpManager(std::move(asyncOpManager)) {}

  void putItem(std::string_view itemId, std::string_view itemTypeId, Success success = {},
               Fail fail = {}) override;
  void claimItem(std::string_view itemId, Success success = {}, Fail fail = {}) override;
  void claimPrize(Success success = {}, Fail fail = {}) override;
  void cancelItem(std::string_view itemId, Success success = {}, Fail fail = {}) override;
  void getItems(const std::vector<std::string>& friendIds, Success success = {}, Fail fail = {}) override;
  void getPostCount(Success success = {}, Fail fail = {}) override;

  rt::Value postCount() const override { return _summary["postCount"]; }
  rt::Value lastClaimedPrizeDate() const override { return _summary["lastClaimedPrizeDate"]; }
  rt::Value friendItems() const override { return _summary["friendItems"]; }
  rt::Value randomItems() const override { return _summary["randomItems"]; }
  rt::Value missedClaimsItems() const override { return _summary["missedClaimsItems"]; }
  rt::Value claimableItems() const override { return _summary["claimableItems"]; }
  rt::Value nextClaimableItemsReset() const override { return _summary["nextClaimableItemsReset"]; }
  rt::Value maxDailyClaims() const override { return _summary["maxDailyClaims"]; }
  rt::Value maxItemClaims() const override { return _summary["maxItemClaims"]; }

 private:
  void ask(std::string_view operation, const rt::Value& parameters, Success success, Fail fail);

  rt::Ref<AsyncOpManager> _asyncOpManager;
  rt::Value _summary = rt::Value::object();
};

}  // namespace gs
