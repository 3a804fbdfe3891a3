#include "features/costumes/SocialPanelCostumeRow.h"

#include "app/NotificationType.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SocialPanelCostumeRow::type() {
  using Me = SocialPanelCostumeRow;
  static const rt::Class& type = rt::Class::define<Me>("match.SocialPanelCostumeRow", BaseUiElement::type())
                                     .fields<&Me::_container, &Me::_textContainer, &Me::_check, &Me::_text>();
  return type;
}
RT_CLASS(SocialPanelCostumeRow)
USES_LAYOUT(SocialPanelCostumeRow, "SocialPanelCostumeRowLayout", "placeholder")

void SocialPanelCostumeRow::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SocialPanelCostumeRowLayout");
  const rt::Ref<rt::Container> all = CostumePicture::put(*_container->find("placeholder"), _costumeId);
  _picture = CostumePicture::costumesOf(*all).child<rt::Container>(_costumeId);
  UiKit::instance().bus.on<&SocialPanelCostumeRow::onCostumeUpdate>(NotificationType::COSTUME_UPDATE, *this);
  onCostumeUpdate();
}

void SocialPanelCostumeRow::onCostumeUpdate() {
  const CostumeManager* costumes = CostumeManager::current();
  const Costume* costume = costumes ? costumes->getCostume(_costumeId) : nullptr;
  _check->setVisible(costume && costumes->getEquipedCostume() == costume);
  if (!costume || !_picture) return;
  const std::set<int> parts = costume->currentParts();
  const auto white = rt::make<rt::ColorFilter>();
  white->setBrightness(1);
  for (int part = 1; part <= costume->partCount(); ++part) {
    auto* image = _picture->child<rt::Image>(costume->partAsset(part));
    if (!image) continue;
    const bool isOwned = parts.count(part) > 0;
    image->setColor(parts.empty() ? 0x000000 : 0xFFFFFF);
    image->setFilter(isOwned || parts.empty() ? nullptr : white);
    if (isOwned) _picture->setChildIndex(*image, _picture->childCount() - 1);
  }
  _text->setText(rt::join(parts.size(), '/', costume->partCount()));
  _textContainer->setVisible(!costume->isComplete());
}

}  // namespace match
