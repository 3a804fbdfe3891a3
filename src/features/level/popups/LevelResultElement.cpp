/*
 * Builds a result popup's frame from two layouts, dresses it as ordinary or hard and writes the
 * level's title. No level is stored here: build() and showTitle() each ask the board, so they
 * speak of whatever level it holds at that moment. The tree has to be built before the holders are
 * aligned and themed.
 */
#include "features/level/popups/LevelResultElement.h"

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/level/popups/LevelTheme.h"

namespace match {

const rt::Class& LevelResultElement::type() {
  static const rt::Class& type =
      rt::Class::define<LevelResultElement>("match.LevelResultElement", BaseUiElement::type())
          .field<&LevelResultElement::_badge>("_badge")
          .field<&LevelResultElement::_originalPopupBg>("_originalPopupBg")
          .field<&LevelResultElement::_ribbonBg>("_ribbonBg")
          .field<&LevelResultElement::_whiteBg>("_whiteBg")
          .field<&LevelResultElement::_behindDlgFx>("_behindDlgFx");
  return type;
}

LevelResultElement::LevelResultElement() : _board(Singleton::instance().gameController()->board()) {}

void LevelResultElement::build(std::string_view sizeLayout, std::string_view treeLayout) {
  useLayout(sizeLayout);
  buildLayout(treeLayout);
  LevelTheme::align(*_layoutSprite, *_originalPopupBg);
  // A board without a level counts as ordinary, so the popup still gets a look.
  const bool isHard = LevelTheme::isHard(_board.level());
  if (isHard) LevelTheme::glow(*_behindDlgFx, 1.25);
  LevelTheme::show(
      isHard, {_badge.get(), _originalPopupBg.get(), _ribbonBg.get(), _whiteBg.get(), _behindDlgFx.get()});
}

void LevelResultElement::showTitle(rt::TextField& title) const {
  // The title stays as it was when the board has no level, since there is no number to put in.
  if (const LevelDef* level = _board.level())
    title.setText(StringUtil::replace(TextManager().getText("level_title_v0"), {level->numericId}));
}

}  // namespace match
