#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/Record.h"
#include "runtime/core/Object.h"

namespace match {

// An event that a tutorial waits for or sends: where it is heard, and its name there.
struct TutorialTrigger {
  // The places; whatever else a file says is none.
  static constexpr std::string_view ANIMATION_MANAGER = "animation_manager", BOARD = "board",
                                    NOTIFICATION = "notification", COMMAND = "command", TUTORIAL = "tutorial";
  // A name that comes at once when a tutorial waits for it at itself.
  static constexpr std::string_view IMMEDIATE = "immediate";

  explicit TutorialTrigger(const rt::Value& record)
      : origin(record["origin"].text()), name(record["name"].text()) {}

  std::string origin, name;
};

// What happens at once, and what is waited for then. Without a next trigger the tutorial ends with this step;
// the break trigger drops it.
struct TutorialStep {
  explicit TutorialStep(const rt::Value& entry);

  std::string type;
  std::vector<std::string> commands;
  std::optional<TutorialTrigger> nextTrigger, breakTrigger;
};

struct TutorialDef : rt::Object {
  // What `type` can be: begins with a level, on the map, or when another feature asks for it by its id.
  static constexpr std::string_view LEVEL = "level", MAP = "map", EVENT = "event";

  static std::span<const Field<TutorialDef>> fields();
  int stepCount() const { return static_cast<int>(steps.size()); }
  std::optional<TutorialStep> getStep(int index) const;

  std::string id;
  int numericId = 0;
  std::string type;
  int level = 0;
  // Comes again for players who are past its level.
  bool forced = false;
  // The one that it asks to choose before a level. While that is free, it comes along unasked.
  std::string booster;
  rt::Value steps = rt::Value::list();
  rt::Value start_trigger = rt::Value::object();
  // Sent when it's complete.
  rt::Value complete_trigger = rt::Value::object();
};

}  // namespace match
