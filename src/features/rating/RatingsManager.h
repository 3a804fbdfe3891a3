#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/rating/RatingTracking.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

struct PopupDef;

// Asks players how they like the game, when they have won a level in this run and it has been some time since
// it last asked ("rate_app" in "popupsConfig"). Who gives five stars is sent to the store, the others tell
// what is wrong, and neither is asked again.
class RatingsManager final : public AbstractPersistableObject<RatingsManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.RatingsManager";

  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    const GameQuestions& questions;
    TrackingManager& tracking;
    User& user;
    std::function<bool()> isOnline;
    // Shows the question.
    std::function<void()> ask;
  };
  explicit RatingsManager(const Services& services);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init();
  static bool popupFlowShow();
  // Whether the time has come. Only the first look in each run counts.
  bool canShowPopup();
  bool showPopUp();

  // The store's page, or the news that there is no network.
  void goToStore();
  // What is wrong, a digit for each reason: "0_1_0".
  void submitFeedback(double startTime, const std::string& feedback);
  // Text keys.
  std::vector<std::string> feedBackOptions() const;
  const RatingTracking& tracking() const { return _tracking; }
  double now() const { return static_cast<double>(_services.clock.epochMilliseconds()); }

  static std::span<const Field<RatingsManager>> fields();

 private:
  const PopupDef* config() const;

  Services _services;
  RatingTracking _tracking;
  // In milliseconds since 1970.
  double _lastTimeShowed = 0;
  // 0 before the first question; then the runs since it, with its own.
  int _sessions = 0;
  bool _submittedFeedback = false;
  bool _newSession = true, _levelCompleted = false;
};

}  // namespace match
