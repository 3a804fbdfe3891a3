#pragma once

#include "runtime/controls/LayoutGroup.h"

namespace match {

// The plain controls that developers' tools are made of, each once and at work.
class WorkbenchPage : public rt::LayoutGroup {
 public:
  static void open();

 protected:
  void onCreated() override;

 private:
  void onCloseWindow(rt::Event& event);
  void fit();

  rt::Value _values =
      rt::Value::object({{"moves", 25}, {"title", "Snow"}, {"colour", "green"}, {"open", true}});
  bool _refuses = false;
};

}  // namespace match
