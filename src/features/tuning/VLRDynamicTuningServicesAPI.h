#pragma once

#include <map>
#include <optional>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"
#include "features/tuning/DynamicTuningService.h"
#include "features/tuning/PIDConfigVO.h"
#include "model/ColorRegulator.h"
#include "model/level/LevelDef.h"

namespace match {

// Before a level is offered, asks the tuning service how many moves it shall have for this player, and how
// the regulator of its colours is to work. The answer holds for every later round of that level, until the
// game ends. It never changes the level itself: each round has a copy of its own.
class VLRDynamicTuningServicesAPI : public AbstractPersistableObject<VLRDynamicTuningServicesAPI> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.VLRDynamicTuningServicesAPI";
  static constexpr const char* LEVEL_TUNING = "VLRTuning";

  struct Services {
    rt::Timers& timers;
    rt::Http& http;
    GameQuestions& questions;
    // Off: the service is never asked.
    bool isMobileBuild;
    std::function<bool()> isDeveloper, hasNetwork;
  };
  explicit VLRDynamicTuningServicesAPI(const Services& services) : _services(services) {}

  // Read once, with the first board of a run.
  const DtsConfig& dtsConfig();
  // Developers may turn the service on for themselves, from the next start on.
  bool cheatConfigEnable() const { return _cheatConfigEnable; }
  void setCheatConfigEnable(bool enabled);

  // `level` is asked for only when there is something to ask about it.
  void askForDTSValues(const std::function<rt::Ref<LevelDef>()>& level);
  // Forgets what was said of a level that is another one now, and what is still to be said.
  void forget(const std::string& level);

  // ## For the board
  // A copy where something may be changed in this round, else the level.
  rt::Ref<LevelDef> roundOf(LevelDef& level);
  // Writes the answer into a round; what is to be reported at its end, or absent.
  rt::Value applyTuning(LevelDef& round) const;
  rt::Ref<ColorRegulator> createRegulator(LevelDef& round);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  struct Tuned {
    DTSVariables variables;
    rt::Value analyticsObject;
  };

  void levelStart(const LevelDef& level);
  void take(const LevelDef& level, const FunctionResponse& response);
  int serviceId(const LevelDef& level) const;
  std::optional<PIDLevelDef> regulatorFor(int level);

  Services _services;
  std::optional<DtsConfig> _dtsConfig;
  rt::Ref<DynamicTuningService> _client;
  bool _cheatConfigEnable = false;
  // By level, "3_12": events number theirs from 1 again.
  std::map<std::string, Tuned> _tuned;
};

}  // namespace match
