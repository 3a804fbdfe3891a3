#include "features/tutorial/CharacterPanel.h"

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

using Type = NotificationType;

const CharacterPanel::Speaker CharacterPanel::BELISANDE = {
    "addBelisande", "tutorial_belisande", Layouts::UIBELISANDE_TUTORIAL_LAYOUT,
    Type::BELISANDE_TUTORIAL_COMMAND, Type::BELISANDE_TUTORIAL_NEXT};
const CharacterPanel::Speaker CharacterPanel::WICKWRIGHT = {
    "addWickwright", "tutorial_wickwright", Layouts::UIWICKWRIGHT_TUTORIAL_LAYOUT,
    Type::WICKWRIGHT_TUTORIAL_COMMAND, Type::WICKWRIGHT_TUTORIAL_NEXT};
// Steps place things beside either of the two by one name.
const CharacterPanel::Speaker CharacterPanel::RAVELL = {
    "addRavell", "tutorial_wickwright", Layouts::UIRAVELL_TUTORIAL_LAYOUT, Type::RAVELL_TUTORIAL_COMMAND,
    Type::RAVELL_TUTORIAL_NEXT};

const rt::Class& CharacterPanel::type() {
  static const rt::Class& type =
      rt::Class::define<CharacterPanel>("match.CharacterPanel", BaseUiElement::type())
          .fields<&CharacterPanel::_container, &CharacterPanel::_tutorialText,
                  &CharacterPanel::_tutorialButton>()
          .field<&CharacterPanel::_poses>("_wickwrights")
          .field<&CharacterPanel::_poses>("_ravells");
  return type;
}
RT_CLASS(CharacterPanel)
USES_LAYOUT(CharacterPanel, Layouts::UIBELISANDE_TUTORIAL_LAYOUT, "belisande2")
USES_LAYOUT(CharacterPanel, Layouts::UIWICKWRIGHT_TUTORIAL_LAYOUT)
USES_LAYOUT(CharacterPanel, Layouts::UIRAVELL_TUTORIAL_LAYOUT)

void CharacterPanel::onCreated() {
  BaseUiElement::onCreated();
  setName(std::string(_speaker.name));
  buildLayout(_speaker.layout);
  if (rt::DisplayObject* second = _container->child("belisande2")) second->setVisible(false);
  if (_poses && _poses->childCount() > 0) DisplayUtils::showOnly(*_poses, _poses->childAt(0)->name());
  apply(_data);
  rt::EventDispatcher& bus = UiKit::instance().bus;
  _tutorialButton->on("triggered", *this, [&](rt::Event&) { bus.dispatchEventWith(_speaker.next); });
  bus.on<&CharacterPanel::onCommand>(_speaker.command, *this);
}

void CharacterPanel::onCommand(rt::Event& event) {
  apply(event.data());
}

void CharacterPanel::apply(const rt::Value& data) {
  const std::string &text = data["text"].text(), &hidden = data["hide"].text(), &shown = data["show"].text();
  if (!text.empty()) _tutorialText->setText(TextManager().getText(text));
  if (rt::DisplayObject* picture = hidden.empty() ? nullptr : _container->child(hidden))
    picture->setVisible(false);
  if (shown.empty()) return;
  if (_poses) {
    if (_poses->child(shown)) DisplayUtils::showOnly(*_poses, shown);
  } else if (rt::DisplayObject* picture = _container->child(shown)) {
    picture->setVisible(true);
  }
}

}  // namespace match
