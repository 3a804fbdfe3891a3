#include "features/tuning/VLRDynamicTuningServicesAPI.h"

#include <algorithm>
#include <cmath>

#include "app/device/OrvoMobile.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/tuning/VLRPIDController.h"

namespace match {
namespace {

constexpr const char* CHEAT = "_cheatConfigEnable";
constexpr const char* MOVES = "Num_Moves";

// What both sides say about the regulator, under the service's names.
constexpr struct {
  const char* name;
  double PIDLevelDef::*ours;
  double DTSVariables::*tuned;
} REGULATOR[] = {
    {"pidKp", &PIDLevelDef::kp, &DTSVariables::pidKp},
    {"pidBetaDistAlpha", &PIDLevelDef::alpha, &DTSVariables::pidBetaDistAlpha},
    {"pidBetaDistBeta", &PIDLevelDef::beta, &DTSVariables::pidBetaDistBeta},
    {"pidTargetCompletionFraction", &PIDLevelDef::targetCompletionFraction,
     &DTSVariables::pidTargetCompletionFraction},
    {"pidRoundCount", &PIDLevelDef::roundCount, &DTSVariables::pidRoundCount},
};

}  // namespace

const DtsConfig& VLRDynamicTuningServicesAPI::dtsConfig() {
  if (_dtsConfig) return *_dtsConfig;
  _dtsConfig.emplace();
  fillRecord(*_dtsConfig, ModelManager::instance().data(ModelManager::DTS_CONFIG));
  if (_services.isDeveloper() && _cheatConfigEnable) _dtsConfig->dtsEnabled = true;
  if (!_services.isMobileBuild) _dtsConfig->dtsEnabled = false;
  return *_dtsConfig;
}

void VLRDynamicTuningServicesAPI::setCheatConfigEnable(bool enabled) {
  _cheatConfigEnable = enabled;
  store();
}

// ---- Before a level

void VLRDynamicTuningServicesAPI::askForDTSValues(const std::function<rt::Ref<LevelDef>()>& level) {
  if (!_dtsConfig || !_dtsConfig->dtsEnabled) return;
  const rt::Ref<LevelDef> asked = level();
  if (!asked || _tuned.contains(asked->id())) return;
  const std::vector<int>& left = _dtsConfig->levelBlacklist;
  if (std::find(left.begin(), left.end(), asked->numericId) == left.end()) levelStart(*asked);
}

// On a side map that is the level of the main map that it was taken from.
int VLRDynamicTuningServicesAPI::serviceId(const LevelDef& level) const {
  return _services.questions.inEpicFiestaMap() || LevelDef::inGrulok() ? level.oldNumericId : level.numericId;
}

void VLRDynamicTuningServicesAPI::levelStart(const LevelDef& level) {
  if (!_client) {
    const rt::Value device = OrvoMobile::deviceInfo();
    const auto known = [&](const char* id) {
      return device[id].text().empty() ? std::string("desktop") : device[id].text();
    };
    _client = rt::make<DynamicTuningService>(
        _services.timers, _services.http,
        DynamicTuningService::Identity{"velloran", known("ziru"), known("deviceId")}, *_dtsConfig);
  }
  const int id = serviceId(level);
  const std::string function = _client->getFunctionNameForTrigger(LEVEL_TUNING);
  if (!_client->isEnabled() || !_services.hasNetwork() || !_dtsConfig->isLevelEnabled(function, id)) return;

  FunctionRequest request;
  request.functionName = function;
  request.defaultValues.set(MOVES, std::to_string(level.limit));
  if (const std::optional<PIDLevelDef> record = regulatorFor(id)) {
    for (const auto& value : REGULATOR)
      request.defaultValues.set(value.name, rt::numberText((*record).*value.ours));
  }
  request.clientValues = request.defaultValues.clone();
  request.clientValues.set("Level_Number", std::to_string(id));
  request.returnCachedValueForFunctionIfExists = GameConfig::DTS_CACHE_SYSTEM_ENABLED;
  request.cacheIdentifier = function + std::to_string(id);
  request.onComplete = [this, asked = rt::Ref<const LevelDef>(&level)](const FunctionResponse& response) {
    take(*asked, response);
  };
  _client->requestFunctionEvaluation(std::move(request));
}

// The client goes with the answers that it keeps or waits for.
void VLRDynamicTuningServicesAPI::forget(const std::string& level) {
  _tuned.erase(level);
  _client = nullptr;
}

// Only what makes sense counts: a level without moves would be lost at its start.
void VLRDynamicTuningServicesAPI::take(const LevelDef& level, const FunctionResponse& response) {
  const auto number = [&](const char* name) {
    const rt::Value& value = response.returnValue[name];
    return value.isText() && value.text().empty() ? NAN : rt::toNumber(value);
  };
  DTSVariables variables;
  variables.tuned = true;
  const double moves = number(MOVES);
  variables.originalMoves = variables.modifiedMoves = level.limit;
  if (moves >= 1 && moves < INT32_MAX) variables.modifiedMoves = static_cast<int>(moves);
  const std::optional<PIDLevelDef> record = regulatorFor(level.numericId);
  for (const auto& value : REGULATOR) {
    if (record) variables.*value.tuned = (*record).*value.ours;
    const double told = number(value.name);
    if (std::isfinite(told) && told >= 0) variables.*value.tuned = told;
  }
  _tuned[level.id()] = {variables, response.AnalyticsObject};
}

// ---- For the board

// While the service tunes levels, the regulator works in just those.
std::optional<PIDLevelDef> VLRDynamicTuningServicesAPI::regulatorFor(int level) {
  const DtsConfig& dts = dtsConfig();
  const bool isLimited =
      dts.dtsEnabled && !dts.functionSpecificConfigs[LEVEL_TUNING]["enabledLevelFunctions"].isAbsent();
  if (isLimited && !dts.isLevelEnabled(LEVEL_TUNING, level)) return std::nullopt;
  return PIDConfigVO::current().getLevel(level);
}

rt::Ref<LevelDef> VLRDynamicTuningServicesAPI::roundOf(LevelDef& level) {
  if (!dtsConfig().dtsEnabled && !PIDConfigVO::current().enabled) return &level;
  const rt::Ref<LevelDef> round = level.clone();
  round->numericId = level.numericId;
  round->oldNumericId = level.oldNumericId;
  round->replacedLevel = level.replacedLevel;
  round->setHard(level.hard());
  return round;
}

rt::Value VLRDynamicTuningServicesAPI::applyTuning(LevelDef& round) const {
  const auto found = _tuned.find(round.id());
  if (found == _tuned.end()) return {};
  round.dtsVariables = found->second.variables;
  round.limit = round.dtsVariables.modifiedMoves;
  return found->second.analyticsObject;
}

rt::Ref<ColorRegulator> VLRDynamicTuningServicesAPI::createRegulator(LevelDef& round) {
  const PIDConfigVO config = PIDConfigVO::current();
  if (!config.enabled) return nullptr;
  return rt::make<VLRPIDController>(round, config, regulatorFor(serviceId(round)));
}

// ---- What is kept

rt::Value VLRDynamicTuningServicesAPI::persist(std::string_view) {
  return rt::Value::object({{CHEAT, _cheatConfigEnable}});
}

void VLRDynamicTuningServicesAPI::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob[CHEAT]) _cheatConfigEnable = true;
}

}  // namespace match
