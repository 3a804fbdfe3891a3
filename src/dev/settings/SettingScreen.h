#pragma once

#include "features/screens/BaseUiScreen.h"
#include "runtime/controls/ScrollContainer.h"
#include "ui/workbench/FieldTable.h"

namespace match {

// Developers put the player into any state here. One section is seen at a time; Sections.h lists them.
class SettingScreen : public BaseUiScreen {
 public:
  SettingScreen();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // By the name that its button has.
  void showSection(std::string_view name);
  void onTweenDone() override { refreshText(*_container); }

 protected:
  void draw() override;

 private:
  rt::Ref<rt::ScrollContainer> _container;
  rt::Ref<FieldTable> _section;
};

}  // namespace match
