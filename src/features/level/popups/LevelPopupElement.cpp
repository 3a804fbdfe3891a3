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
          .field<&LevelPopupElement::_badge>("_badge")
          .field<&LevelPopupElement::_originalPopupBg>("_originalPopupBg")
          .field<&LevelPopupElement::_ribbonBg>("_ribbonBg")
          .field<&LevelPopupElement::_whiteBg>("_whiteBg")
          .field<&LevelPopupElement::_behindDlgFx>("_behindDlgFx");
  return type;
}

LevelPopupElement::LevelPopupElement()
    : _board(Singleton::instance().gameController()->board()), _level(_board.level()) {}

void LevelPopupElement::build(std::string_view sizeLayout, std::string_view treeLayout) {
  useLayout(sizeLayout);
  const UIBuilder::Loaded built = buildLayout(treeLayout);
  UiKit::instance().uiBuilder().tweenBuilder()->start(*_layoutSprite, built.params);
  LevelTheme::align(*_layoutSprite, *_originalPopupBg);
  if (isHard()) LevelTheme::glow(*_behindDlgFx, 1.25);
  LevelTheme::show(
      isHard(), {_badge.get(), _originalPopupBg.get(), _ribbonBg.get(), _whiteBg.get(), _behindDlgFx.get()});
}

bool LevelPopupElement::isHard() const {
  return LevelTheme::isHard(_level.get());
}

void LevelPopupElement::showTitle(rt::TextField& title) const {
  if (_level)
    title.setText(StringUtil::replace(TextManager().getText("level_title_v0"), {_level->numericId}));
}

}  // namespace match
