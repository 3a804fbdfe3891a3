#include "features/update/UpdateGamePopUp.h"

#include "features/update/UpdateGameManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& UpdateGamePopUp::type() {
  using Me = UpdateGamePopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.UpdateGamePopUp", BaseGamePopup::type())
          .fields<&Me::_updateButton>();
  return type;
}
RT_CLASS(UpdateGamePopUp)
USES_LAYOUT(UpdateGamePopUp, "UpdateGameLayout")

UpdateGamePopUp& UpdateGamePopUp::closeCallback(Callback callback) {
  _closeCallback = std::move(callback);
  return *this;
}

void UpdateGamePopUp::init(bool refresh) {
  buildLayout("UpdateGameLayout");
  _updateButton->on<&UpdateGamePopUp::onUpdate>("triggered", *this);
  _exitButton->setVisible(!_forceUpdate);
  BaseGamePopup::init(refresh);
}

void UpdateGamePopUp::onUpdate() {
  if (_forceUpdate) return UpdateGameManager::openUpdatePage();
  closePopUp([] { UpdateGameManager::openUpdatePage(); });
}

void UpdateGamePopUp::onExit() {
  if (!_forceUpdate) closePopUp();
}

void UpdateGamePopUp::onClosed() {
  BaseGamePopup::onClosed();
  if (_closeCallback) _closeCallback();
}

}  // namespace match
