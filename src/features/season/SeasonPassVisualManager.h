#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"
#include "features/season/SeasonPassManager.h"
#include "features/season/SeasonPassSounds.h"

namespace match {

class BaseGamePopup;

// Decides what players see of the season, and when: on the map by itself, by a tap on its badge, and after a
// purchase. Which of the steps that explain its screen somebody has seen is kept beyond the season.
class SeasonPassVisualManager final : public AbstractPersistableObject<SeasonPassVisualManager>,
                                      public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.seasonPass.SeasonPassVisualManager";
  // What the first visits explain.
  using Step = std::string_view;
  static constexpr Step STEP_11 = "step11", STEP_13 = "step13", STEP_141 = "step141", STEP_142 = "step142";

  SeasonPassVisualManager(const FeatureServices& services, SeasonPassManager& season);
  // None without a game.
  static SeasonPassVisualManager* current();

  SeasonPassManager& season() const { return _season; }
  SeasonPassSounds& sounds() const { return *_sounds; }

  void init() override;
  void updateManager() override;
  bool popupFlowShow(const rt::Value& row) override;
  void addBadge(BadgeLayoutGroup& column) override;
  rt::Ref<BaseUiElement> summary() override;

  // The season's screen, if there is anything new to see there; the first time how it all began. With
  // `isOutro` how it has ended. False when nothing was shown.
  bool showSeasonPassMainPopup(bool isOutro = false);
  void showCompletedPopup();
  bool showFailPopup();
  // Nothing happens once the pass is bought.
  void showActivatePopup();
  void hideBadge() const;

  // The step that is to be shown now, which counts as shown from here on; empty for none. Whoever has left
  // before the last one gets that instead.
  Step verifyTutorial(Step step);
  bool tutorialCompleted() const { return wasShown(STEP_142); }

  static std::span<const Field<SeasonPassVisualManager>> fields();
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  void onPassFromStore();
  bool isLastCall() const;
  bool offerStar(const GameQuestions::Then& next) const;
  void remember(bool SeasonState::*flag, bool is = true) const { _season.remember(flag, is); }
  bool wasShown(Step step) const;

  const FeatureServices _services;
  SeasonPassManager& _season;
  const rt::Ref<SeasonPassSounds> _sounds = rt::make<SeasonPassSounds>();
  rt::Weak<BaseGamePopup> _mainScreen;
  std::vector<std::string> _tutorialSteps;
};

}  // namespace match
