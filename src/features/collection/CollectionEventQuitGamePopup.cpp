#include "features/collection/CollectionEventQuitGamePopup.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/collection/CollectionEventManager.h"
#include "features/events/views/EyeCatcher.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& CollectionEventQuitGamePopup::type() {
  using Me = CollectionEventQuitGamePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CollectionEventQuitGamePopup", BaseGamePopup::type())
          .fields<&Me::_gameObject, &Me::_playButton, &Me::_quitButton, &Me::_quitGameBody>();
  return type;
}
RT_CLASS(CollectionEventQuitGamePopup)
USES_LAYOUT(CollectionEventQuitGamePopup, "CollectionEventQuitGamePopupLayout")

CollectionEventQuitGamePopup::CollectionEventQuitGamePopup(std::string textureName, std::string itemKey,
                                                           Callback quit)
    : _textureName(std::move(textureName)), _itemKey(std::move(itemKey)), _quit(std::move(quit)) {}

void CollectionEventQuitGamePopup::init(bool refresh) {
  const TextManager texts;
  buildLayout("CollectionEventQuitGamePopupLayout");
  const auto picture = _assetManager.getTexture(CollectionEventManager::getTextureName(_textureName));
  _gameObject->setVisible(static_cast<bool>(picture));
  if (picture) DisplayUtils::showInBox(_gameObject->height(), *_gameObject, picture);
  const auto grey = rt::make<rt::ColorFilter>();
  grey->setSaturation(-1);
  _gameObject->setFilter(grey);
  _quitGameBody->setText(
      StringUtil::replace(texts.getText("collection_event_quit"), {texts.getText(_itemKey)}));
  _playButton->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
  EyeCatcher::move(*_playButton, IdlePulse::BUTTON_BOUNCE);
  // The next question may come while this one leaves.
  _quitButton->on("triggered", *this, [this](rt::Event&) {
    closePopUp();
    _quit();
  });
  BaseGamePopup::init(refresh);
}

}  // namespace match
