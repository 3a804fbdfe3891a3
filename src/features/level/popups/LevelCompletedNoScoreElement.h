#pragma once

#include "features/level/popups/LevelCompletedElement.h"

namespace match {

// The same where stars count in place of points: the fewer tries it took, the more there are. Whoever won at
// the first or second one reads it below them.
class LevelCompletedNoScoreElement : public LevelCompletedElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  std::string_view treeLayout() const override { return "LevelCompletedNoScoreLayout"; }
  // Here a hard level always shows.
  bool isHard() const override { return _level && _level->hard(); }
  int stars() const override;
  void initResult() override;
  void runResult(double) override {}
  void showResult() override {}

 private:
  rt::Ref<rt::Container> _tries;
  rt::Ref<rt::Button> _ftw, _stw;
  rt::Ref<rt::DisplayObject> _completeIcon;
};

}  // namespace match
