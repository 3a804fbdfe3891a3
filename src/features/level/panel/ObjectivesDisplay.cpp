#include "features/level/panel/ObjectivesDisplay.h"

#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "features/level/panel/PanelText.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr std::string_view TEXT = "score_element_objectives", SLOT = "recipe_element_instance_";

}  // namespace

const rt::Class& ObjectivesDisplay::type() {
  static const rt::Class& type =
      rt::Class::define<ObjectivesDisplay>("match.ObjectivesDisplay", BaseUiElement::type());
  return type;
}
RT_CLASS(ObjectivesDisplay)
USES_LAYOUT(ObjectivesDisplay, "ObjectivesDisplayLayout", "ObjectivesDisplayObey", "ObjectivesDisplayHCenter",
            TEXT, "recipe_element_instance_0")

ObjectivesDisplay::ObjectivesDisplay(const Board& board, std::string_view mode,
                                     std::string_view layoutStrategy, int gap) {
  setTouchable(false);
  useLayout("ObjectivesDisplayLayout", "ObjectivesDisplay" + std::string(layoutStrategy));
  const LevelDef* level = board.level();
  if (!level || !_layout) return;
  const bool hasFailed = mode == FAILED;
  if (!Board::isItemizedDisplay(*level)) {
    addText(hasFailed ? "levellimit_body_" + board.getRealGameTypeFail()
                      : "playlevel_body_" + Board::getRealGameType(level),
            "center");
    return;
  }
  const bool inRow = layoutStrategy == HORIZONTAL_CENTER;
  addObjectives(board.goals, inRow, mode == OPEN);
  inRow ? layOutRow(gap) : centreSlots();
  if (!hasFailed) return;
  addText("still_need", "top");
  for (const rt::Ref<RecipeObjective>& objective : _recipeObjectives)
    objective->setY(_layout->height - objective->height() / 2);
}

ObjectivesDisplay::ObjectivesDisplay(const LevelDef& level, int gap) {
  setTouchable(false);
  useLayout("ObjectivesDisplayLayout", "ObjectivesDisplay" + std::string(HORIZONTAL_CENTER));
  if (!_layout || !Board::isItemizedDisplay(level)) return;
  addObjectives(LevelRequirementDef::readAll(level.goals), true, false);
  layOutRow(gap);
}

void ObjectivesDisplay::addText(std::string_view key, std::string_view align) {
  // Its letters exist in every language.
  PanelText{TEXT, Fonts::Caption_Size46_Color84253F, 34}
      .addTo(*this, _layout.get(), TextManager().getText(key))
      ->setVAlign(std::string(align));
}

// Those that the layout has no place for get no tile.
void ObjectivesDisplay::addObjectives(const std::vector<rt::Ref<LevelRequirementDef>>& goals, bool inRow,
                                      bool isOpen) {
  for (const rt::Ref<LevelRequirementDef>& goal : goals) {
    if (!goal->isItemizedGoal() || (isOpen && goal->isComplete())) continue;
    const auto objective = rt::make<RecipeObjective>(goal);
    const std::string slot = std::string(SLOT) + std::to_string(_recipeObjectives.size());
    if (!inRow && !LayoutUtils::initAssetWith(slot, _layout.get(), *this, objective)) return;
    _recipeObjectives.push_back(objective);
  }
}

void ObjectivesDisplay::layOutRow(int gap) {
  const SubObject* area = _layout->getChildByName(TEXT);
  if (!area || _recipeObjectives.empty()) return;
  const double width = _recipeObjectives[0]->width(), step = width + gap;
  const double row = step * static_cast<double>(_recipeObjectives.size()) - gap;
  double x = static_cast<int>((area->width - row) / 2) + width / 2;
  for (const rt::Ref<RecipeObjective>& objective : _recipeObjectives) {
    objective->setPivot(width / 2, objective->height() / 2);
    objective->setPosition(x, area->height / 2.0);
    addChild(objective);
    x += step;
  }
}

// A single goal doesn't stand at the edge.
void ObjectivesDisplay::centreSlots() {
  if (_recipeObjectives.empty()) return;
  const double middle = (_recipeObjectives.front()->x() + _recipeObjectives.back()->x()) / 2;
  for (const rt::Ref<RecipeObjective>& objective : _recipeObjectives)
    objective->setX(objective->x() + _layout->width / 2.0 - middle);
}

RecipeObjective* ObjectivesDisplay::getObjectiveByTarget(std::string_view target) const {
  for (const rt::Ref<RecipeObjective>& objective : _recipeObjectives) {
    if (objective->target() == target) return objective.get();
  }
  return nullptr;
}

RecipeObjective* ObjectivesDisplay::getObjective(const LevelRequirementDef& goal) const {
  for (const rt::Ref<RecipeObjective>& objective : _recipeObjectives) {
    if (&objective->goal() == &goal) return objective.get();
  }
  return nullptr;
}

}  // namespace match
