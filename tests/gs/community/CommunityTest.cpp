/*
 * Runs the identity, gift, trade and rating services through one table of steps. Each step makes a
 * call, compares the request that went out, plays the server's answer and compares what the
 * callback was given as text. The services live through the whole table, so the account and the
 * post count carry over from step to step. Misuse is checked at the end, where calls must throw at
 * once and send nothing.
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/gifting/Gifting.h"
#include "gs/idmapper/IdMapper.h"
#include "gs/rating/Rating.h"
#include "gs/trading/Trading.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

using rt::Value;
using rt::writeJson;

TEST(Community, SendsWhatIsAskedAndHandsOnWhatComes) {
  Library library;
  auto& ids = library.get<IdMapper>();
  auto& gifts = library.get<Gifting>();
  auto& trade = library.get<Trading>();
  auto& rating = library.get<Rating>();
  auto& state = dynamic_cast<ScriptedState&>(library.get<StateManager>());
  std::string outcome;
  const auto done = [&](const Value& value) { outcome = writeJson(value); };
  // Adds the code where the error has one, so an error without a code ends with its message.
  const auto failed = [&](const APIError& error) {
    outcome = ErrorUtils::typeName(error) + ": " + error.what();
    if (!error.code.isAbsent()) outcome += ' ' + writeJson(error.code);
  };
  const auto ok = [&](bool isOk) { outcome = isOk ? "yes" : "no"; };
  // The gift calls report success as a flag beside the value, and a failure still reaches the same
  // callback, with null.
  const auto brought = [&](bool isOk, const Value& what) {
    outcome = (isOk ? "yes " : "no ") + writeJson(what);
  };
  const auto words = [&](const Value& message) { outcome = "no " + writeJson(message); };
  // An empty answer plays a request that failed as a whole, with "full" as the reason. The order
  // matters: the first step needs a player without a social account, the third sets fb7, and
  // deleteMapping after it relies on that.
  const struct {
    std::function<void()> call;
    // "" for what isn't asked.
    const char *sent, *answer, *outcome;
  } steps[] = {
      {[&] { ids.addMapping("x", done, failed); }, "", "",
       "gs.idmapper.UserNotSociallyConnectedError: User must be socially connected"},
      {[&] { ids.getIdentities({"fb1"}, done, failed); }, R"(idmapper.get{"ids":["fb1"]})",
       R"("r": {"fb1": 2})", R"({"fb1":2})"},
      {[&] { state.account = "fb7", ids.getIdentity(done, failed); }, R"(idmapper.get{"ids":["fb7"]})",
       R"("r": {"fb1": 2})", "{}"},
      {[&] { ids.deleteMapping("x", done, failed); }, R"(idmapper.del{"to":"x"})",
       R"("r": {"error": 2, "message": "100% gone"})", "gs.idmapper.IdentifierDoesNotExistError: 100% gone"},

      {[&] { gifts.request("c1", "cow", {}, brought); }, R"(gift.request{"gid":"c1","type":"cow","p":{}})",
       R"("r": {"rid": "g1"})", R"(yes "g1")"},
      {[&] { gifts.request("c1", "cow", {}, brought); }, R"(gift.request{"gid":"c1","type":"cow","p":{}})",
       R"("r": {})", "no null"},
      {[&] { gifts.fulfill("c1", "g1", ok); }, R"(gift.fulfill{"gid":"c1","rid":"g1"})",
       R"("r": {"s": true})", "yes"},
      {[&] { gifts.accept("c1", "g1", brought); }, R"(gift.accept{"gid":"c1","rid":"g1"})", "", "no null"},
      {[&] { gifts.getItems("c1", brought); }, R"(gift.list{"gid":"c1"})", R"("r": {"i": [1]})", "yes [1]"},

      {[&] { trade.putItem("123456789012", "cow", done, failed); },
       R"(trading.putItem{"itemId":"123456789012","itemTypeId":"cow"})",
       R"("r": {"success": true, "postCount": 3})", R"({"success":true,"postCount":3})"},
      {[&] { trade.getPostCount(done, failed); }, "trading.getPostCount{}",
       R"("r": {"success": true, "postCount": 4})", R"({"success":true,"postCount":4})"},
      {[&] { trade.claimItem("x", done, failed); }, R"(trading.claimItem{"itemId":"x"})",
       R"("r": {"success": false, "error": 5, "postCount": 9})", "gs.APIError: Operation failed. 5"},
      {[&] { trade.claimPrize(done, failed); }, "trading.claimPrize{}", "",
       R"(gs.APIError: Request failed: {"message":"full"}.)"},

      {[&] {
         // The success callback of a vote takes no value, so the step writes "yes" itself.
         rating.vote(
             {"s1", "up"}, [&] { outcome = "yes"; }, words);
       },
       R"(rating.vote{"sid":"s1","type":"up"})", R"("status": true)", "yes"},
      {[&] { rating.getVotes({"s1"}, done, words); }, R"(rating.getVotes{"sids":["s1"]})",
       R"("status": true, "r": {"stories": {"s1": 1}})", R"({"s1":1})"},
      {[&] { rating.getVotes({"s1"}, done, words); }, R"(rating.getVotes{"sids":["s1"]})",
       R"("status": false)", "no null"},
      {[&] { rating.getVotes({"s1"}, done, words); }, R"(rating.getVotes{"sids":["s1"]})", "",
       R"(no "full")"},
  };
  for (const auto& each : steps) {
    outcome.clear();
    library.backend().sent.clear();
    each.call();
    // Even a call refused without a request must report later, not from inside the call.
    EXPECT_EQ(outcome, "");
    // A full minute, so that a request held back for a while has left before the list is read.
    library.pass(60);
    const bool isAsked = !library.backend().sent.empty();
    const Value asked = isAsked ? library.backend().sent.back().params : Value();
    EXPECT_EQ(isAsked ? asked["n"].text() + writeJson(asked["p"]) : "", each.sent);
    const std::string answer = each.answer;
    // The first step sends nothing, so there is nothing to answer; its error has come with the
    // pass above.
    if (isAsked)
      library.backend().answer(
          (answer.empty() ? R"({"s": false, "m": "full"})" : R"({"s": true, "r": {)" + answer + "}}")
              .c_str());
    library.pass();
    EXPECT_EQ(outcome, each.outcome) << each.sent;
  }
  // The 3 of putItem was replaced by the 4 of getPostCount. The 9 came with a failed claim and
  // must not count.
  EXPECT_EQ(trade.postCount(), 4);

  library.backend().sent.clear();
  // This id is too short, while the one of twelve characters in the table was accepted. It throws
  // instead of calling failed, as do the missing callbacks and empty ids below.
  EXPECT_THROW(trade.putItem("short", "cow", done, failed), std::invalid_argument);
  EXPECT_THROW(gifts.getItems("c1", {}), APIError);
  EXPECT_THROW(rating.getVotes({}, done, words), APIError);
  EXPECT_THROW(rating.getVotes({"s1"}, {}, words), APIError);
  EXPECT_THROW(RatingVote("", "up"), APIError);
  library.pass();
  EXPECT_TRUE(library.backend().sent.empty());
}

}  // namespace
}  // namespace gs
