/*
 * Shows one booster with the number the player owns, and turns a tap into a request to purchase
 * it. onCreated() fills the layout once; after that refreshCount() has to be called from outside
 * whenever the number changes, since nothing here listens for it.
 */
#include "features/panel/BoostInventory.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/profile/GSUser.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& BoostInventory::type() {
  using Boost = BoostInventory;
  static const rt::Class& type =
      rt::Class::define<Boost>("match.BoostInventory", BaseUiElement::type())
          .fields<&Boost::_item, &Boost::_countText, &Boost::_glow, &Boost::_boostslot_containerButton>();
  return type;
}
RT_CLASS(BoostInventory)
USES_LAYOUT(BoostInventory, "BoostInventoryLayout")

void BoostInventory::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("BoostInventoryLayout");
  // Without a texture the layout's own picture stays.
  if (const rt::Ref<rt::Texture> picture = _assetManager.getTexture(_booster->asset))
    _item->setTexture(picture);
  _glow->setVisible(false);
  _boostslot_containerButton->on<&BoostInventory::onTap>("triggered", *this);
  refreshCount();
}

void BoostInventory::refreshCount() {
  const int count = Singleton::instance().userBoostersManager()->getBooster(_booster->type, _booster->name);
  // Zero and less are shown as a dash.
  _countText->setText(count > 0 ? std::to_string(count) : "-");
}

void BoostInventory::onTap() {
  Singleton& singleton = Singleton::instance();
  TrackingManager& tracking = singleton.tracking();
  // Set before the event is tracked, and not cleared here afterwards.
  tracking.fromInventory = true;
  tracking.trackEvent(TrackingManager::APP_ITEM_CLICKED,
                      rt::Value::object({{"item_id", "inv_" + _booster->name},
                                         {"level_cd", singleton.gsUser()->currentLevel()},
                                         {"room_id", 0}}));
  // The booster goes along, so the receiver knows which one is wanted.
  singleton.bus().dispatchEventWith(NotificationType::PURCHASE_ITEM, false, _booster);
}

}  // namespace match
