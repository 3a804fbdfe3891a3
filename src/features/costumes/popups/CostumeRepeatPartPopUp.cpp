#include "features/costumes/popups/CostumeRepeatPartPopUp.h"

#include "runtime/core/Numbers.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& CostumeRepeatPartPopUp::type() {
  static const rt::Class& type =
      rt::Class::define<CostumeRepeatPartPopUp>("com.vessoria.match.ui.popup.CostumeRepeatPartPopUp",
                                                CostumeWinPopUp::type())
          .fields<&CostumeRepeatPartPopUp::_chargeAmount>();
  return type;
}
RT_CLASS(CostumeRepeatPartPopUp)
USES_LAYOUT(CostumeRepeatPartPopUp, "CostumePartRepeatedLayout", "placeholder")

void CostumeRepeatPartPopUp::init(bool refresh) {
  build("CostumePartRepeatedLayout", refresh);
  _chargeAmount->setText('+' + rt::numberText(_data["charge"].number()));
}

}  // namespace match
