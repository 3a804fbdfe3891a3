/*
 * Shows the title with its button when nothing more has to load, and turns the title's "complete"
 * into START_GAME on the bus.
 */
#include "features/title/TitleScreen.h"

#include "app/NotificationType.h"
#include "features/title/LoadingGameScreen.h"
#include "ui/UiKit.h"

namespace match {

const rt::Class& TitleScreen::type() {
  static const rt::Class& type =
      rt::Class::define<TitleScreen>("com.vessoria.match.ui.TitleScreen", BaseUiScreen::type());
  return type;
}
RT_CLASS(TitleScreen)

void TitleScreen::onCreated() {
  BaseUiScreen::onCreated();
  _title = rt::make<LoadingGameScreen>(true);
  // Listens before the title is started, so that no "complete" is missed.
  _title->on("complete", *this, [](rt::Event&) {
    UiKit::instance().bus.dispatchEventWith(NotificationType::START_GAME);
  });
  addChild(_title);
  _title->completeLoad();
  _title->postLoadActions();
}

}  // namespace match
