#pragma once

#include "features/events/EventInstance.h"

namespace match {

// One visit of the bandit boss, as the calendar has it. How far the player has come stands with the
// GrulokV2Context, which outlives it.
class GrulokV2EventInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "grulokEvent";

  GrulokV2EventInstance(const FeatureServices& services, rt::Value entry)
      : EventInstance(services, std::move(entry)) {}
  static std::span<const Field<GrulokV2EventInstance>> fields();

  // Rises with each visit; and the name of the group's competition on the server.
  int eventId = 0;
  std::string eventIdGS;
  // When the group has to be done, in seconds since 1970. The duel lasts until the event ends.
  double phaseOneTimeLimit = 0;
  // Who is offered a star for a video: "payer", "non_payer", "minStars", "capPerEvent".
  rt::Value adPopup;
  // Names the pictures of his map.
  std::string eventStyle;
  // By "rank_1" to "rank_10".
  rt::Value amountOfStarsByRankPhase1;
  // Those of the main map that are played anew in the duel, by numeric id.
  rt::Value levels = rt::Value::list();

  void updateEventData(const rt::Value& entry, bool dispatch = true) override;

 protected:
  void read(const rt::Value& entry) override;
};

}  // namespace match
