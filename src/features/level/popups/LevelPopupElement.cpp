/*
 * Builds the common part of a level popup from two layouts and gives it the ordinary or the hard
 * look. A subclass calls build() before it touches the holders, then showTitle() with its own text
 * field. Both go by _level, so a subclass that speaks of another level must replace it before
 * build().
 */
#include "features/level/popups/LevelPopupElement.h"

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/level/popups/LevelTheme.h"

namespace match {

const rt::Class& LevelPopupElement::type() {
  static const rt::Class& type =
      rt::Class::define<LevelPopupElement>("match.LevelPopupElement", BaseUiElement::type())
          .fields<&LevelPopupElement::_badge, &LevelPopupElement::_originalPopupBg,
                  &LevelPopupElement::_ribbonBg, &LevelPopupElement::_whiteBg,
                  &LevelPopupElement::_behindDlgFx>();
  return type;
}

LevelPopupElement::LevelPopupElement()
    : _board(Singleton::instance().gameController()->board()), _level(_board.level()) {}

void LevelPopupElement::build(std::string_view sizeLayout, std::string_view treeLayout) {
  useLayout(sizeLayout);
  buildLayout(treeLayout);
  // Must follow buildLayout(), because the holder it measures from comes out of that tree.
  LevelTheme::align(*_layoutSprite, *_originalPopupBg);
  if (isHard()) LevelTheme::glow(*_behindDlgFx, 1.25);
  LevelTheme::show(
      isHard(), {_badge.get(), _originalPopupBg.get(), _ribbonBg.get(), _whiteBg.get(), _behindDlgFx.get()});
}

bool LevelPopupElement::isHard() const {
  return LevelTheme::isHard(_level.get());
}

void LevelPopupElement::showTitle(rt::TextField& title) const {
  // Without a level the title keeps the text it had.
  if (_level)
    title.setText(StringUtil::replace(TextManager().getText("level_title_v0"), {_level->numericId}));
}

}  // namespace match
