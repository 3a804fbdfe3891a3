/*
 * Sends the operations of the trading board to the server and sorts each answer into success or
 * failure. The public methods only pack their parameters; `ask` sends them and is the one place
 * here where answers are read. A successful answer is first copied into `_summary`, which the
 * getters of the class read, and then goes to the caller's callback.
 */
#include "gs/trading/Trading.h"

#include <stdexcept>

#include "gs/di/Service.h"
#include "runtime/core/Json.h"

namespace gs {
namespace {

// A key has to be listed here and spelled as in its getter, or that getter doesn't see what the
// server sent.
constexpr const char* SUMMARY[] = {
    "postCount",      "lastClaimedPrizeDate",    "friendItems",    "randomItems",  "missedClaimsItems",
    "claimableItems", "nextClaimableItemsReset", "maxDailyClaims", "maxItemClaims"};

rt::Value about(std::string_view itemId) {
  return rt::Value::object({{"itemId", itemId}});
}

}  // namespace

const rt::Class& DefaultTrading::type() {
  static const rt::Class& type =
      service<DefaultTrading, AsyncOpManager>("com.orvo.gs.trading.DefaultTrading");
  return type;
}
RT_CLASS(DefaultTrading)

void DefaultTrading::ask(std::string_view operation, const rt::Value& parameters, Success success,
                         Fail fail) {
  // With no callback there is no handler either, so `_summary` keeps its old values even when the
  // operation succeeds.
  if (!success && !fail) {
    _asyncOpManager->asyncOp(operation, parameters);
    return;
  }
  // The weak reference lets this object go while a request is under way; the callbacks still run
  // then, and only the summary is left alone.
  _asyncOpManager->asyncOp(operation, parameters,
                           [self = rt::Weak<DefaultTrading>(this), success = std::move(success),
                            fail = std::move(fail)](const rt::Value& answer) {
                             const rt::Value& result = answer["r"];
                             if (answer["_error"]) {
                               if (fail)
                                 fail(APIError("Request failed: %s.", rt::writeJson(answer["_error"])));
                             } else if (!result["success"].boolean()) {
                               // The request got through but was refused; `code` lets the caller
                               // tell one refusal from another.
                               APIError error("Operation failed.");
                               error.code = result["error"];
                               if (fail) fail(error);
                             } else {
                               // Only keys in the answer are written: one with just `postCount`
                               // leaves the other eight as they were.
                               for (const char* each : SUMMARY)
                                 if (self && result.has(each)) self->_summary.set(each, result[each]);
                               if (success) success(result);
                             }
                           });
}

void DefaultTrading::putItem(std::string_view itemId, std::string_view itemTypeId, Success success,
                             Fail fail) {
  // A wrong length throws at once, before anything is sent, and `fail` isn't called.
  if (itemId.size() != ITEM_ID_LENGTH)
    throw std::invalid_argument("Item id must be a randomly generated id with length 12.");
  ask("trading.putItem", rt::Value::object({{"itemId", itemId}, {"itemTypeId", itemTypeId}}),
      std::move(success), std::move(fail));
}

void DefaultTrading::claimItem(std::string_view itemId, Success success, Fail fail) {
  ask("trading.claimItem", about(itemId), std::move(success), std::move(fail));
}

void DefaultTrading::claimPrize(Success success, Fail fail) {
  ask("trading.claimPrize", rt::Value::object(), std::move(success), std::move(fail));
}

void DefaultTrading::cancelItem(std::string_view itemId, Success success, Fail fail) {
  ask("trading.cancelItem", about(itemId), std::move(success), std::move(fail));
}

void DefaultTrading::getItems(const std::vector<std::string>& friendIds, Success success, Fail fail) {
  ask("trading.getItems",
      rt::Value::object({{"friends", rt::Value::List(friendIds.begin(), friendIds.end())}}),
      std::move(success), std::move(fail));
}

void DefaultTrading::getPostCount(Success success, Fail fail) {
  ask("trading.getPostCount", rt::Value::object(), std::move(success), std::move(fail));
}

}  // namespace gs
