#pragma once

#include "runtime/core/EventDispatcher.h"

namespace match {

class GrulokV2Context;

// Tells the analysts of the boss: whoever sees one of his milestones sends "grulokV2TrackEvent" with its
// name.
class GrulokTrackingManager final : public rt::Object {
 public:
  GrulokTrackingManager(rt::EventDispatcher& bus, const GrulokV2Context& context)
      : _bus(bus), _context(context) {}

 protected:
  void onCreated() override;

 private:
  void track(std::string_view step) const;

  rt::EventDispatcher& _bus;
  const GrulokV2Context& _context;
};

}  // namespace match
