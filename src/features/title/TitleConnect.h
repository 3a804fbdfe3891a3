#pragma once

#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"

namespace match {

struct SubObject;

// The title's way to the player's friends. "connected" says that only this is to be seen still: a word that
// the player's progress comes. With "complete" the game may go on, with the friends or without.
class TitleConnect : public rt::Container {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Never above `highest`.
  void place(const SubObject& spot, double highest);

 protected:
  void onCreated() override;

 private:
  void await();
  void connect();
  void onConnected();
  void goOn();
  void onFailed(const rt::Value& event);
  void complete() { dispatchEventWith("complete"); }

  rt::Ref<rt::TextField> _progress;

  // Given by the layout.
  rt::Ref<rt::Button> _connectButton;
  rt::Ref<rt::DisplayObject> _goldFace, _badge, _coinBg;
  rt::Ref<rt::TextField> _buttonText, _coinNumber;
};

}  // namespace match
