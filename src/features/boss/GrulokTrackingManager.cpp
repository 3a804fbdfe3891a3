#include "features/boss/GrulokTrackingManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "features/boss/GrulokV2Context.h"
#include "features/profile/User.h"

namespace match {
namespace {

// What is told besides which visit it is and how far the player has come.
enum class More : uint8_t { RANK, STARS, START_OF_DUEL, DUEL, BADGE, BADGE_ON_MAP };

struct Step {
  std::string_view name, event;
  More more;
  // How a level or the duel went, or the end of the badge's name.
  std::string_view detail;
};
constexpr Step STEPS[] = {
    {"onPhaseOneGoPopup", "TASK_START", More::RANK, ""},
    {"onWinLevelPhaseOne", "TASK_UPDATE", More::STARS, ""},
    {"onPhaseOneComplete", "TASK_END", More::STARS, ""},
    {"onPhaseTwoInit", "TASK_START", More::START_OF_DUEL, ""},
    {"onPhaseTwoLevelUp", "TASK_UPDATE", More::DUEL, "sidemap_levelWin"},
    {"onPhaseTwoLevelFailed", "TASK_UPDATE", More::DUEL, "sidemap_levelLose"},
    {"onPhaseTwoLevelExit", "TASK_UPDATE", More::DUEL, "sidemap_levelQuit"},
    {"onPhaseTwoComplete", "TASK_END", More::DUEL, "complete"},
    {"onPhaseTwoFailed", "TASK_END", More::DUEL, "failed"},
    {"onBadgeClickPhase1", "APP_ITEM_CLICKED", More::BADGE, "_badge"},
    {"onBadgeClickPhase2GrulokMap", "APP_ITEM_CLICKED", More::BADGE_ON_MAP, "_badge_enter_side_map"},
    {"onBadgeClickPhase2MainMap", "APP_ITEM_CLICKED", More::BADGE_ON_MAP, "_badge_exit_side_map"}};

}  // namespace

void GrulokTrackingManager::onCreated() {
  _bus.on(NotificationType::GRULOK_V2_TRACK_EVENT, *this,
          [this](rt::Event& event) { track(event.data().text()); });
}

void GrulokTrackingManager::track(std::string_view name) const {
  const auto* step =
      std::find_if(std::begin(STEPS), std::end(STEPS), [&](const Step& each) { return each.name == name; });
  if (step == std::end(STEPS)) return;
  const GrulokV2StateMachine& machine = _context.stateMachine();
  const GrulokV2Phase1& group = machine.phaseOne;
  const GrulokV2Phase2& duel = machine.phaseTwo;
  const std::string id = _context.trackingID();
  rt::Value record = rt::Value::object({{step->more == More::RANK ? "event_id" : "Event_id", id},
                                        {"level_cd", _context.services().user.unlockedLevelId()}});
  switch (step->more) {
    case More::STARS:
      record.set("Player_star_qty", group.lastStarsAdded());
      record.set("Global_star_qty", group.stars());
      [[fallthrough]];
    case More::RANK:
      record.set("rank", group.rank());
      break;
    case More::START_OF_DUEL:
      record.set("Event_id", "grulok_phase_2_" + id);
      break;
    case More::DUEL:
      record.set("sidemap_level_cd", duel.currentLevel());
      record.set("result", step->detail);
      record.set("pomo_lives", duel.pomoLives());
      record.set("grulokLives", duel.grulokLives());
      record.set("retries", duel.numberOfTries());
      break;
    case More::BADGE_ON_MAP:
      record.set("sidemap_level_cd", duel.currentLevel());
      [[fallthrough]];
    case More::BADGE:
      record.set("item_id", rt::join("phase_", machine.currentState().phase, step->detail));
  }
  _context.services().questions.trackEvent(step->event, record);
}

}  // namespace match
