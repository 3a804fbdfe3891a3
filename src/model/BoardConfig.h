#pragma once

#include <array>
#include <vector>

#include "model/MatchCombo.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Value.h"

namespace match {

// The settings that the rules of a board read, turned from the configs into plain figures once.
struct BoardConfig {
  template <class Key>
  using Scores = std::array<int, static_cast<size_t>(Key::COUNT)>;

  // What makes a cell worth a butterfly's visit.
  struct ButterflyScores {
    // What one type adds on top; `colorTrue` and `colorFalse` answer whether
    // it can still take the butterfly's colour.
    struct Case {
      double colorTrue = 0, colorFalse = 0, snakeHead = 0, pesoPositive = 0, addOn = 0, isMaster = 0;
      bool checksColor = false, checksMaster = false;
    };
    const Case& of(GameObjectType type) const { return cases[static_cast<size_t>(type)]; }

    std::array<bool, static_cast<size_t>(GameObjectType::COUNT)> excluded{};
    double goal = 0, dropDown = 0, bonus = 0, obstacle = 0, noPopsicle = 0;
    std::array<Case, static_cast<size_t>(GameObjectType::COUNT)> cases{};
  };

  // How to count the pieces that a goal asks for.
  struct ObjectCount {
    GameObjectType type = GameObjectType::NONE;
    bool modifier = false, layers = false, masterString = false, masterData = false;
    int objectCountMul = 0;
  };

  // Squares of four match, and make butterflies.
  bool ENABLE_BUTTERFLY = true;
  // Developers may swap anything with anything.
  bool GOD_MODE_ENABLED = false;
  bool SCORE_REMOVAL_ENABLED = false;
  bool STREAKS_ENABLED = false;
  bool FLASH_SALES_ENABLED = false;
  bool GLASS_AUTO_SHEEN_ENABLED = false;
  bool GLASS_SWAP_EFFECTS_ENABLED = true;
  int HINT_TIME_MILLISECONDS = 5000;
  int FB_CONNECT_OOM_MOVES_GIVEN = 5;
  int SODA_GOAL = 3;

  // Points; every type has its entry or the table's default.
  Scores<MatchType> matchScore{};
  Scores<GameObjectType> objectScore{};
  int pesoPositiveScore = 0;
  int pesoNegativeScore = 0;
  ButterflyScores butterfly;
  std::vector<ObjectCount> objectCounts;
  // The definitions that pieces look up by name, such as what is in a mystery box.
  rt::Value levelEditTemplate;
  // Lists of what a continue brings, "tierOne" to "tierFour".
  rt::Value desperationTiers;

  // As the game's settings and the loaded configs are now.
  static BoardConfig current();
  void readGameBoardConfig(const rt::Value& config);
  void readLevelEditTemplate(const rt::Value& config);
};

}  // namespace match
