#pragma once

#include <string_view>

#include "features/level/popups/INextToHighScore.h"
#include "model/Board.h"
#include "runtime/text/TextField.h"

namespace match {

// The main element of a popup around a level: its title, and the looks of an ordinary and a hard level.
class LevelPopupElement : public INextToHighScore {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  LevelPopupElement();

  // `sizeLayout` says how large it counts, whatever reaches beyond.
  void build(std::string_view sizeLayout, std::string_view treeLayout);
  virtual bool isHard() const;
  void showTitle(rt::TextField& title) const;

  Board& _board;
  // That on the board, unless a subclass speaks of another.
  rt::Ref<LevelDef> _level;
  rt::Ref<rt::Container> _badge, _originalPopupBg, _ribbonBg, _whiteBg, _behindDlgFx;
};

}  // namespace match
