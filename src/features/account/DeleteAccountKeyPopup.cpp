/*
 * Lets a player request the deletion only after copying the deleter's number. The number is put
 * into the message, each change of the input is compared with it and switches the delete button,
 * and a press hands over to AccountDeleter through the callback of the close.
 */
#include "features/account/DeleteAccountKeyPopup.h"

#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/account/AccountDeleter.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view KEY_PLACE = "%v0";
constexpr double DIGITS = 44;

AccountDeleter& deleter() {
  return *Singleton::instance().accountDeleter();
}

}  // namespace

const rt::Class& DeleteAccountKeyPopup::type() {
  using Me = DeleteAccountKeyPopup;
  static const rt::Class& type = rt::Class::define<Me>("com.vessoria.match.ui.popup.DeleteAccountKeyPopup",
                                                       DeleteAccountBasePopup::type())
                                     .fields<&Me::_textInput, &Me::_description>();
  return type;
}
RT_CLASS(DeleteAccountKeyPopup)
USES_LAYOUT(DeleteAccountKeyPopup, Layouts::DELETE_ACCOUNT_KEY)

DeleteAccountKeyPopup::DeleteAccountKeyPopup() : DeleteAccountBasePopup(Layouts::DELETE_ACCOUNT_KEY) {}

void DeleteAccountKeyPopup::init(bool refresh) {
  // A refresh runs init again and builds the layout anew, so what was typed is carried over. The
  // first time there is no input yet.
  const std::string typed = _textInput ? _textInput->text() : "";
  DeleteAccountBasePopup::init(refresh);
  std::string text = TextManager().getText("account_delete_second_message");
  if (const size_t at = text.find(KEY_PLACE); at != std::string::npos)
    text.replace(at, KEY_PLACE.size(), deleter().deleteKey());
  _description->setText(text);
  _textInput->field().setFontSize(DIGITS);
  _textInput->setText(typed);
  _textInput->on<&DeleteAccountKeyPopup::onChange>("change", *this);
  // Called by hand, as the button has to be off before anything is typed.
  onChange();
}

bool DeleteAccountKeyPopup::isCopied() const {
  return _textInput->text() == deleter().deleteKey();
}

void DeleteAccountKeyPopup::onDelete() {
  // Checked again, whatever state the button is in.
  if (isCopied()) closePopUp([] { deleter().requestDeleteAccount(); });
}

}  // namespace match
