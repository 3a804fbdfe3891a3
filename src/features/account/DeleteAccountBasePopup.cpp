/*
 * Builds the layout of a deletion step and wires its buttons: two turn back, the third calls the
 * onDelete of the step.
 */
#include "features/account/DeleteAccountBasePopup.h"

namespace match {

const rt::Class& DeleteAccountBasePopup::type() {
  using Me = DeleteAccountBasePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DeleteAccountBasePopup", BaseGamePopup::type())
          .fields<&Me::_genericExit, &Me::_cancel, &Me::_delete>();
  return type;
}

void DeleteAccountBasePopup::init(bool refresh) {
  // Comes first, as the layout has to supply the buttons that are wired next.
  buildLayout(std::string(_layoutName));
  for (const rt::Ref<rt::Button>& back : {_genericExit, _cancel})
    back->on<&DeleteAccountBasePopup::onExit>("triggered", *this);
  _delete->on<&DeleteAccountBasePopup::onDelete>("triggered", *this);
  BaseGamePopup::init(refresh);
}

}  // namespace match
