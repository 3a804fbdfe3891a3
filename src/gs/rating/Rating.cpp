/*
 * Sends votes and questions about votes to the server through AsyncOpManager. Wrong arguments
 * throw at once, before anything is sent; what the server refuses reaches the failure callback.
 * Both operations go through ask, which unpacks the answer.
 */
#include "gs/rating/Rating.h"

#include "gs/core/APIError.h"
#include "gs/di/Service.h"

namespace gs {
namespace {

// A template because vote and getVotes have different success types; an empty std::function counts
// as missing.
template <class Success>
void requireCallbacks(const Success& success, const Rating::Failure& failure) {
  if (!success) throw APIError("Missing success callback");
  if (!failure) throw APIError("Missing failure callback");
}

}  // namespace

RatingVote::RatingVote(std::string_view storyId, std::string_view voteType) : id(storyId), type(voteType) {
  if (id.empty()) throw APIError("story id is undefined");
  if (type.empty()) throw APIError("type is undefined");
}

const rt::Class& DefaultRating::type() {
  static const rt::Class& type = service<DefaultRating, AsyncOpManager>("com.orvo.gs.rating.DefaultRating");
  return type;
}
RT_CLASS(DefaultRating)

void DefaultRating::ask(std::string_view operation, const rt::Value& parameters, Stories success,
                        Failure failure) {
  _asyncOpManager->asyncOp(
      operation, parameters,
      [success = std::move(success), failure = std::move(failure)](const rt::Value& answer) {
        // The return keeps failure from being called as well.
        if (answer["status"].boolean()) return success(answer["r"]["stories"]);
        const rt::Value& message = answer["_error"]["message"];
        // An absent message becomes null, as Failure promises.
        failure(message.isAbsent() ? rt::Value(nullptr) : message);
      });
}

void DefaultRating::vote(const RatingVote& vote, Voted success, Failure failure) {
  // Has to be checked before the wrapping: the lambda given to ask is never empty, so a missing
  // success would show only once the answer is there.
  requireCallbacks(success, failure);
  ask(
      "rating.vote", vote.getParams(), [success = std::move(success)](const rt::Value&) { success(); },
      std::move(failure));
}

void DefaultRating::getVotes(const std::vector<std::string>& storyIds, Stories success, Failure failure) {
  if (storyIds.empty()) throw APIError("storyIds is empty");
  requireCallbacks(success, failure);
  ask("rating.getVotes", rt::Value::object({{"sids", rt::Value::List(storyIds.begin(), storyIds.end())}}),
      std::move(success), std::move(failure));
}

}  // namespace gs
