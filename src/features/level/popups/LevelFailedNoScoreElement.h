#pragma once

#include "features/level/popups/LevelFailedElement.h"

namespace match {

// The same where stars count in place of points: a second try still brings two, and a sign says so.
class LevelFailedNoScoreElement : public LevelFailedElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init(bool refresh = false) override;

 protected:
  std::string_view treeLayout() const override { return "LevelFailedPopUpNoScore"; }

 private:
  rt::Ref<rt::Container> _stw;
};

}  // namespace match
