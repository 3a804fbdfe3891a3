#pragma once

#include <string_view>

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// One of those who run the fair speaks to the player, who answers with a tap. While it is shown, the
// speaker's command on the game's bus can give it another `text`, by key, and `show` or `hide` pictures by
// name.
class CharacterPanel : public BaseUiElement {
 public:
  struct Speaker {
    // The command that adds it, what it is called on the stage, and its layout.
    std::string_view add, name, layout;
    // What it hears, and what it says once it was tapped.
    std::string_view command, next;
  };
  // Only the last one of the pictures that were asked for is seen, but for Belisande's, which add up.
  static const Speaker BELISANDE, WICKWRIGHT, RAVELL;

  CharacterPanel(const Speaker& speaker, rt::Value data) : _speaker(speaker), _data(std::move(data)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  void onCommand(rt::Event& event);
  void apply(const rt::Value& data);

  const Speaker& _speaker;
  const rt::Value _data;
  rt::Ref<rt::Container> _container, _poses;
  rt::Ref<rt::TextField> _tutorialText;
  rt::Ref<rt::DisplayObject> _tutorialButton;
};

}  // namespace match
