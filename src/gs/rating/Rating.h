#pragma once

#include <functional>
#include <string>

#include "gs/services/AsyncOpManager.h"

namespace gs {

// One vote on a story. An APIError without a story or a kind of vote.
class RatingVote {
 public:
  RatingVote(std::string_view storyId, std::string_view voteType);
  rt::Value getParams() const { return rt::Value::object({{"sid", id}, {"type", type}}); }

 private:
  std::string id, type;
};

// What players think of stories. Both callbacks are needed, an APIError tells of one that is missing; one of
// them hears, on a later turn.
class Rating : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.rating.Rating";
  using Voted = std::function<void()>;
  using Stories = std::function<void(const rt::Value& stories)>;
  // The reason in words; null when there is none.
  using Failure = std::function<void(const rt::Value& message)>;

  virtual void vote(const RatingVote& vote, Voted success, Failure failure) = 0;
  // An APIError without any story.
  virtual void getVotes(const std::vector<std::string>& storyIds, Stories success, Failure failure) = 0;
};

class DefaultRating : public Rating {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit DefaultRating(rt::Ref<AsyncOpManager> asyncOpManager)
      : _asyncOpManager(std::move(asyncOpManager)) {}

  void vote(const RatingVote& vote, Voted success, Failure failure) override;
  void getVotes(const std::vector<std::string>& storyIds, Stories success, Failure failure) override;

 private:
  void ask(std::string_view operation, const rt::Value& parameters, Stories success, Failure failure);

  rt::Ref<AsyncOpManager> _asyncOpManager;
};

}  // namespace gs
