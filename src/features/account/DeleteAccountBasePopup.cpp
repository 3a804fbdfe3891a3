#include "features/account/DeleteAccountBasePopup.h"

namespace match {

const rt::Class& DeleteAccountBasePopup::type() {
  using Me = DeleteAccountBasePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DeleteAccountBasePopup", BaseGamePopup::type())
          .field<&Me::_genericExit>("_genericExit")
          .field<&Me::_cancel>("_cancel")
          .field<&Me::_delete>("_delete");
  return type;
}

void DeleteAccountBasePopup::init(bool refresh) {
  buildLayout(std::string(_layoutName));
  for (const rt::Ref<rt::Button>& back : {_genericExit, _cancel})
    back->on<&DeleteAccountBasePopup::onExit>("triggered", *this);
  _delete->on<&DeleteAccountBasePopup::onDelete>("triggered", *this);
  BaseGamePopup::init(refresh);
}

}  // namespace match
