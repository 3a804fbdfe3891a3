/*
 * Copies a visit's calendar entry into typed fields, with one table of names for both the first
 * reading and later updates.
 */
#include "features/boss/GrulokV2EventInstance.h"

namespace match {

// A field takes part in reading and updating only if it's listed here.
std::span<const Field<GrulokV2EventInstance>> GrulokV2EventInstance::fields() {
  using E = GrulokV2EventInstance;
  static constexpr Field<E> all[] = {field<&E::eventId>("eventId"),
                                     field<&E::eventIdGS>("eventIdGS"),
                                     field<&E::phaseOneTimeLimit>("phaseOneTimeLimit"),
                                     field<&E::adPopup>("adPopup"),
                                     field<&E::eventStyle>("eventStyle"),
                                     field<&E::amountOfStarsByRankPhase1>("amountOfStarsByRankPhase1"),
                                     field<&E::levels>("levels")};
  return all;
}

void GrulokV2EventInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
}

void GrulokV2EventInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  // The fields are filled before the base class gets the entry and the dispatch flag, so whatever
  // it sets off finds the new values.
  fillRecord(*this, entry);
  for (const auto& each : fields()) keep(each.name, entry[each.name]);
  EventInstance::updateEventData(entry, dispatch);
}

}  // namespace match
