#pragma once

#include <string>

#include "editor/popups/BasePopupDev.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/ScrollContainer.h"
#include "ui/workbench/FieldTable.h"

namespace match {

// A window with a form, "OK" and "Cancel". What is typed goes into plain values of the popup; only "OK" hands
// them on.
class FormPopup : public BasePopupDev {
 public:
  FormPopup();

 protected:
  // Fills the form; call it last in the constructor.
  void setRows(const FieldTable::Rows& rows, double labelWidth = 0);
  // How wide it may get, and as high as its form then; else it takes most of the stage.
  void setRoom(double width) { _room = width; }
  // In place of "OK" and "Cancel".
  void setButtons(const FieldTable::Row& buttons) { _buttons->setRows({buttons}); }
  // Hands on what was typed. Whatever it throws is shown, and the popup stays.
  virtual void accept() = 0;
  virtual void cancel() { remove(); }
  void setMessage(const std::string& text);
  FieldTable& table() const { return *_table; }
  void fit() override;

 private:
  void onOk();

  double _room = 0;
  rt::Ref<FieldTable> _buttons, _table = rt::make<FieldTable>();
  rt::Ref<rt::Label> _message = rt::make<rt::Label>();
  rt::Ref<rt::ScrollContainer> _form = rt::make<rt::ScrollContainer>(rt::make<rt::VerticalLayout>());
};

}  // namespace match
