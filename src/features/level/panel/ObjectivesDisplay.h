#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/level/panel/RecipeObjective.h"
#include "model/Board.h"
#include "ui/BaseUiElement.h"

namespace match {

// What the level in play asks for: a tile for each kind of piece that is counted, or a line of text where
// none is. The panel above the board has one, banners show another.
class ObjectivesDisplay : public BaseUiElement {
 public:
  // Modes: what is to be done, only what is still open of it, or what was missing when the level was lost.
  static constexpr std::string_view NORMAL = "normal", OPEN = "open", FAILED = "failed";
  // The tiles lie where the layout has places for them, or in a row around the middle.
  static constexpr std::string_view OBEY = "Obey", HORIZONTAL_CENTER = "HCenter";

  // `gap` is the room between the tiles of a row.
  explicit ObjectivesDisplay(const Board& board, std::string_view mode = NORMAL,
                             std::string_view layoutStrategy = OBEY, int gap = 1);
  // The tiles of a level that isn't in play yet, in a row; none where nothing is counted.
  explicit ObjectivesDisplay(const LevelDef& level, int gap);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // The tile with this picture, or of this goal; none when there is none. Goals may look alike.
  RecipeObjective* getObjectiveByTarget(std::string_view target) const;
  RecipeObjective* getObjective(const LevelRequirementDef& goal) const;
  const std::vector<rt::Ref<RecipeObjective>>& objectives() const { return _recipeObjectives; }

 private:
  void addText(std::string_view key, std::string_view align);
  void addObjectives(const std::vector<rt::Ref<LevelRequirementDef>>& goals, bool inRow, bool isOpen);
  void layOutRow(int gap);
  void centreSlots();

  std::vector<rt::Ref<RecipeObjective>> _recipeObjectives;
};

}  // namespace match
