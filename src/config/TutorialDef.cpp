/*
 * Ties the fields of a tutorial to their config keys and reads its steps on demand: they stay raw
 * values in the definition, and getStep builds a typed step from one of them on each call.
 */
#include "config/TutorialDef.h"

namespace match {
namespace {

std::optional<TutorialTrigger> triggerIn(const rt::Value& record) {
  // Without an object there is no trigger at all, rather than one with empty names, so callers can
  // tell that nothing is waited for.
  if (!record.isObject()) return std::nullopt;
  return TutorialTrigger(record);
}

}  // namespace

TutorialStep::TutorialStep(const rt::Value& entry)
    : type(entry["type"].text()),
      commands(fieldValue<std::vector<std::string>>(entry["commands"])),
      nextTrigger(triggerIn(entry["next_trigger"])),
      breakTrigger(triggerIn(entry["break_trigger"])) {}

std::span<const Field<TutorialDef>> TutorialDef::fields() {
  // Static, as the returned span only points to the table.
  static constexpr Field<TutorialDef> all[] = {
      field<&TutorialDef::id>("id"),
      field<&TutorialDef::numericId>("numericId"),
      field<&TutorialDef::type>("type"),
      field<&TutorialDef::level>("level"),
      field<&TutorialDef::forced>("forced"),
      field<&TutorialDef::booster>("booster"),
      field<&TutorialDef::steps>("steps"),
      field<&TutorialDef::start_trigger>("start_trigger"),
      field<&TutorialDef::complete_trigger>("complete_trigger"),
  };
  return all;
}

std::optional<TutorialStep> TutorialDef::getStep(int index) const {
  // An index past the last step gives nothing, just as a negative one does.
  if (index < 0 || index >= stepCount()) return std::nullopt;
  return TutorialStep(steps[static_cast<size_t>(index)]);
}

}  // namespace match
