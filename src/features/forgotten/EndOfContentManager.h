#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/events/FeatureServices.h"
#include "features/forgotten/EOCLeaderboardEventManager.h"
#include "model/LevelGuest.h"

namespace match {

// The forgotten levels: what players find above the map who have won all of it, while a board runs. They are
// levels from before, in an order that all players of a board share, and after the last one comes the first.
// Each win makes the land above the map grow, stage by stage. Which levels there are, and how many a stage
// has, "eocEventConfig" says.
class EndOfContentManager final : public rt::Object, public LevelGuest {
 public:
  static constexpr const char* FTUE_EOC_TUTORIAL = "FTUE_EOC_TUTORIAL";
  static constexpr std::string_view TUTORIAL_EOC_END = "tutorialEOCEnd";

  EndOfContentManager(const FeatureServices& services, EOCLeaderboardEventManager& boards)
      : _services(services), _boards(boards) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // The one that there is; none without a game.
  static EndOfContentManager* current() { return _current.get(); }
  // Whether that level counts as one of them now.
  static bool isPlayed(std::string_view level) { return _current && _current->isForgottenLevel(level); }
  // The level to go on with: the next forgotten one, and for all others the furthest open one.
  static std::string newestLevel(User& user);

  bool userIsPlayingEOC() const;
  // "3_12"; empty for who hasn't got there.
  std::string getNextLevel() const;
  // It is the next one, or was when it began.
  bool isForgottenLevel(std::string_view level) const;
  // Shows the start of the next one.
  void playNextLevel();

  struct Stage {
    std::string name;  // "stage_0"
    bool isAtRest = false;
    bool isNew = false;  // is seen for the first time
  };
  // The one that the player has come to, which counts as seen from now on.
  Stage showStage();

  bool canShowFTUEPopUp() const;
  void showEndOfContentTutorial();

  void attemptStarts(const LevelDef& level) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

 protected:
  void onCreated() override;

 private:
  std::vector<int> order() const;

  const FeatureServices _services;
  EOCLeaderboardEventManager& _boards;
  static inline rt::Weak<EndOfContentManager> _current;
  // The forgotten level that was begun last, and the one that was won last: its board may end meanwhile, or
  // the game may have ended in between.
  std::string _begun, _won;
};

}  // namespace match
