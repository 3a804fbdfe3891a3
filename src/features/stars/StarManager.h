#pragma once

#include <array>
#include <functional>

#include "features/profile/User.h"
#include "gs/persist/Persistence.h"
#include "model/level/LevelDef.h"

namespace match {

// The stars of a game without points: the fewer attempts a level takes, the more it brings. Keeps the
// player's total beside the profile's, and has the rules explained where they matter first.
class StarManager final : public rt::Object, public gs::Persistable {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    User& user;
    std::function<bool()> isOnline;
  };

  StarManager(Services services, gs::Persistence* persistence);
  // The player's state and the configs are there.
  void init();

  // For a level that is won at this attempt, counted from 1.
  int getStarAmountEarned(int attempts) const;
  // ## Of one level, by the player's record
  // Attempts that have ended. What was played for points doesn't count.
  int attemptsAt(const LevelDef& level) const;
  bool isWon(const LevelDef& level) const;
  int starsWonAt(const LevelDef& level) const;
  // What the next attempt can bring, or what a won level has brought.
  int starsAtStake(const LevelDef& level) const;

  void addStars(int amount);
  void trackAddedStars(int amount) const;
  int totalAmountOfStars() const { return _totalAmountOfStars; }
  // Those of the level that was won last.
  int levelAmountOfStars() const { return _levelAmountOfStars; }

  // In files on players' devices.
  std::string_view persistableName() const override { return "com.vessoria.match.controller.StarManager"; }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  struct Lesson;
  static const std::array<Lesson, 3> LESSONS;

  rt::Value recordOf(const LevelDef& level) const;
  void offer(size_t lesson) const;
  void endLesson(size_t lesson);

  const Services _services;
  gs::Persistence* const _persistence;
  int _threeStarsThreshold = 1, _twoStarsThreshold = 2;
  int _totalAmountOfStars = 0, _levelAmountOfStars = 0;
  std::array<bool, 3> _hasLearned{};
};

}  // namespace match
