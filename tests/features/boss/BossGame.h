#pragma once

#include "../events/LiveGame.h"
#include "config/ModelManager.h"
#include "features/boss/GrulokV2Context.h"
#include "features/competitions/PVPDataManager.h"
#include "model/level/LevelDictionary.h"
#include "support/Times.h"

namespace match {

using State = GrulokV2AbstractState;

inline constexpr int START = LiveGame::NOON - 12 * LiveGame::HOUR;
// What the others bring by the end isn't known, only that it's 50 stars at least and 110 at most.
inline constexpr int EASY = 40, HARD = 400;

struct Boss : testing::Test {
  Boss() {
    LiveGame::open(data, "2_5");
    // His group begins on the day on which the tests do.
    rt::AppFolder(data + "/server")
        .write("competitions.json",
               R"({"boss": {"every": 10, "day": 0, "days": 4, "game": {"minLevel": 0}}})");
  }

  static LiveGame::Plan visit(int goal, int number = 1) {
    return {ModelManager::GRULOK_V2_CONFIG,
            rt::join(R"({"enabled": true, "eventList": [{"eventType": "grulokEvent", "eventId": )", number,
                     R"(, "eventIdGS": "boss_2045", "eventStartServerTime": )", START + number - 1,
                     R"(, "phaseOneTimeLimit": )", START + 4 * DAY, R"(, "eventExpireServerTime": )",
                     START + 7 * DAY,
                     R"(, "eventStyle": "grulok01", "levels": [7, 8, 9, 10, 11],
                        "adPopup": {"non_payer": true, "payer": true, "minStars": 1, "capPerEvent": 1},
                        "amountOfStarsByRankPhase1": {"rank_1": )",
                     goal, R"(}, "rewards": {
                        "eventStartReward": {"rewardName": "coins", "rewardAmount": 1},
                        "phase1": {"a": {"rewardName": "rainbow", "rewardAmount": 1, "percentage": 10},
                                   "b": {"rewardName": "coins", "rewardAmount": 10, "percentage": 100}},
                        "phase2": {"c": {"rewardName": "coins", "rewardAmount": 100}}}}]})")};
  }
  // The same visit, but for a piece of its text.
  static LiveGame::Plan changed(LiveGame::Plan plan, const std::string& from, const std::string& to) {
    const size_t at = plan.entry.find(from);
    EXPECT_NE(at, std::string::npos) << from;
    plan.entry.replace(std::min(at, plan.entry.size()), from.size(), to);
    return plan;
  }
  // His popups pay for what they show. Where a test does it in their place, none opens.
  struct Unseen : LiveGame {
    Unseen(const std::string& data, const Plan& visit)
        : LiveGame(data, {visit, {ModelManager::POPUPFLOW_CONFIG, R"({"popups": {}})"}}) {
      boss(*this).view().open = nullptr;
    }
  };
  static GrulokV2Context& boss(const LiveGame& game) { return game.find<GrulokV2Context>(); }
  static GrulokV2Phase1& group(const LiveGame& game) { return boss(game).stateMachine().phaseOne; }
  static GrulokV2Phase2& duel(const LiveGame& game) { return boss(game).stateMachine().phaseTwo; }
  static MetaGame& rules(const LiveGame& game) { return game.run.board().game(); }
  // "rainbow 1 coins 10"
  static std::string told(const std::vector<RewardDef>& rewards) {
    std::string text;
    for (const RewardDef& reward : rewards) text += rt::join(reward.type, ' ', reward.amount, ' ');
    return text;
  }
  static void win(const LiveGame& game, const LevelDef& level, int stars) {
    rules(game).attemptStarts(level);
    rules(game).bonusStarts(level, 5000, stars, 0);
    rules(game).reportWin(level, 5000, stars, 0);
    rules(game).unlockNextLevel();
    rules(game).levelWon(level, 0, game.user().unlockedLevelId());
  }
  static void startDuel(const LiveGame& game) {
    boss(game).claimArrival();
    boss(game).stateMachine().cheatFinishPhase(1);
    boss(game).claimPhaseOne();
    ASSERT_TRUE(boss(game).stateMachine().isInDuel());
    boss(game).enterMap();
  }
  static rt::Ref<LevelDef> next(const LiveGame& game) {
    return LevelDictionary::find(boss(game).getCurrentLevelId(), ModelManager::GRULOK_LEVEL_DICTIONARY);
  }
  static rt::Ref<LevelDef> newest(const LiveGame& game) {
    return LevelDictionary::find(game.user().unlockedLevelPure());
  }
  static void winNext(const LiveGame& game) {
    game.user().previousBestScoreLevel = game.user().currentLevel();
    win(game, *next(game), 2);
  }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

}  // namespace match
