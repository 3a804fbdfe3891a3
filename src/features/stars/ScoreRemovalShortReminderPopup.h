#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// How many stars each try brings, at a glance. Any touch closes it.
class ScoreRemovalShortReminderPopup : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // That button shows it, over the popup in which it lies.
  static void openBy(rt::Button& button);

 protected:
  void init(bool refresh = false) override;

 private:
  void onTouched(rt::Event& event);
};

}  // namespace match
