#include "features/costumes/popups/CostumeFullPagePopup.h"

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& CostumeFullPagePopup::type() {
  using Me = CostumeFullPagePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CostumeFullPagePopup", BaseGamePopup::type())
          .fields<&Me::_title, &Me::_eventBody, &Me::_costumeName, &Me::_greenButton>();
  return type;
}
RT_CLASS(CostumeFullPagePopup)
USES_LAYOUT(CostumeFullPagePopup, "CostumesFullPagePopupLayout", "costumePlaceholder")

void CostumeFullPagePopup::init(bool refresh) {
  buildLayout("CostumesFullPagePopupLayout");
  CostumePicture::put(*_layoutSprite->find("costumePlaceholder"), _data["id"].text());
  const TextManager texts;
  const rt::Value& own = GameConfig::COSTUME_POPUP_KEYS;
  const rt::Value& shown = ModelManager::instance().data(ModelManager::COSTUME_CONFIG)["fullPagePopup"];
  if (own["enabled"]) _title->setText(texts.getText(own["title"].text()));
  if (const std::string key = (own["enabled"] ? own : shown)["description"].text(); !key.empty())
    _eventBody->setText(texts.getText(key));
  _costumeName->setText(texts.getText(_data["name"].text()));
  _greenButton->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
  BaseGamePopup::init(refresh);
}

}  // namespace match
