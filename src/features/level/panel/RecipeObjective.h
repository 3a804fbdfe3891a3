#pragma once

#include <string>
#include <string_view>

#include "model/level/LevelRequirementDef.h"
#include "ui/BaseUiElement.h"
#include "ui/text/VSTextField.h"

namespace match {

// One goal: the picture of its piece and how many are still to come, or a check mark. The number runs behind
// the board, which counts at once, until the pieces that fly here have landed.
class RecipeObjective : public BaseUiElement {
 public:
  explicit RecipeObjective(rt::Ref<LevelRequirementDef> goal);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  const LevelRequirementDef& goal() const { return *_goal; }
  // The name of its picture.
  const std::string& target() const { return _target; }
  int value() const { return _value; }
  void setValue(int value);
  // A piece has landed.
  void animate();
  void forceComplete();

 private:
  int remaining() const;
  void countDown();

  rt::Ref<LevelRequirementDef> _goal;
  std::string _target;
  int _value = 0;
  double _itemScale = 1;
  rt::Ref<rt::DisplayObject> _item;
  rt::Ref<rt::DisplayObject> _check;
  rt::Ref<VSTextField> _countText;
};

}  // namespace match
