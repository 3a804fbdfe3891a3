#pragma once

#include "features/competitions/PVPEventInstance.h"
#include "features/events/FeatureServices.h"

namespace match {

// What the analysts are told of a competition.
struct PVPTracking {
  PVPTracking(const FeatureServices& services, const PVPEventInstance& model)
      : _services(services), _model(model) {}

  // The player's first step.
  void start(std::string_view event) const;
  // `result` is how it has ended, if it has.
  void update(std::string_view event, int score, std::string_view result = {}) const;
  // What comes of it; 0 for who isn't promoted.
  void rank(std::string_view event, int newRank) const;

 private:
  rt::Value record(std::string_view event) const;
  // The day on which it began, "20261224" or "2026_12_24".
  std::string task(const char* between) const;
  std::string band() const;

  const FeatureServices& _services;
  const PVPEventInstance& _model;
};

}  // namespace match
