/*
 * Shows one green button of fixed size with the label from its command, and passes each press on
 * to the game's bus as a tap.
 */
#include "features/tutorial/UIButton.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "ui/UiKit.h"
#include "ui/buttons/VSScaleButtonSquare.h"

namespace match {

UIButton::UIButton(const rt::Value& data) {
  constexpr double WIDTH = 187, HEIGHT = 108;
  setName("tutorial_button");
  const std::string& key = data["text"].text();
  // An empty key leaves the button without a label, and no text is looked up.
  const std::string text = key.empty() ? "" : TextManager().getText(key);
  const auto button = rt::make<VSScaleButtonSquare>(VSScaleButtonSquare::GREEN, text, WIDTH, HEIGHT,
                                                    VSScaleButtonSquare::Look{.text = {.fontSize = 46}});
  button->on("triggered", *this,
             [](rt::Event&) { UiKit::instance().bus.dispatchEventWith(NotificationType::TAP); });
  addChild(button);
}

}  // namespace match
