/*
 * Draws one costume with the parts the player has, how many of them there are, and a check while
 * it is worn. onCreated builds the picture, and from then on each COSTUME_UPDATE brings all of it
 * up to date from the current CostumeManager.
 */
#include "features/costumes/SocialPanelCostumeRow.h"

#include "app/NotificationType.h"
#include "assets/ParticleName.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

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
  // May be null if there is no picture for this id, which onCostumeUpdate checks.
  _picture = CostumePicture::costumesOf(*all).child<rt::Container>(_costumeId);
  UiKit::instance().bus.on<&SocialPanelCostumeRow::onCostumeUpdate>(NotificationType::COSTUME_UPDATE, *this);
  onCostumeUpdate();
}

void SocialPanelCostumeRow::onCostumeUpdate() {
  const CostumeManager* costumes = CostumeManager::current();
  const Costume* costume = costumes ? costumes->getCostume(_costumeId) : nullptr;
  // The check itself remembers what was worn before, so the costume hops only when it changes from
  // hidden to visible, and not with every update.
  const bool wasWorn = _check->isVisible();
  _check->setVisible(costume && costumes->getEquipedCostume() == costume);
  if (_check->isVisible() && !wasWorn) celebrate();
  if (!costume || !_picture) return;
  const std::set<int> parts = costume->currentParts();
  CostumePicture::showParts(*_picture, *costume, parts);
  // Parts owned of all parts, as "2/4"; hidden once the costume is complete.
  _text->setText(rt::join(parts.size(), '/', costume->partCount()));
  _textContainer->setVisible(!costume->isComplete());
}

void SocialPanelCostumeRow::celebrate() {
  constexpr double HOP = 26, RISE = 0.13, FALL = 0.15;
  rt::Tweens& tweens = UiKit::tweens();
  _check->setScale(0);
  // Waits 0.28 seconds, the rise and the fall together, so that the check pops up as the costume
  // lands.
  tweens.tween(*_check, 0.3).to("scale", 1).delay(RISE + FALL).ease(rt::Ease::backOut);
  // The fall is started only when the rise has ended, as both move the same y. It ends at 0, where
  // the container has to rest.
  tweens.tween(*_container, RISE).to("y", -HOP).ease(rt::Ease::quadOut).then([this] {
    UiKit::tweens().tween(*_container, FALL).to("y", 0).ease(rt::Ease::quadIn);
  });
  Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
      AnimationToolkit::animId(), *_container,
      {.emitter = ParticleName::midSparklesBurstPS, .texture = ParticleName::whiteFlashCrossPS});
}

}  // namespace match
