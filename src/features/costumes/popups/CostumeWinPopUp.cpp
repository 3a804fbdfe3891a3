#include "features/costumes/popups/CostumeWinPopUp.h"

#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& CostumeWinPopUp::type() {
  using Me = CostumeWinPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CostumeWinPopUp", BaseGamePopup::type())
          .fields<&Me::_partLayout, &Me::_closeButton>();
  return type;
}
RT_CLASS(CostumeWinPopUp)
USES_LAYOUT(CostumeWinPopUp, "CostumePartsLayout", "placeholder", "costumeLayout")

void CostumeWinPopUp::init(bool refresh) {
  build("CostumePartsLayout", refresh);
}

void CostumeWinPopUp::build(std::string_view layoutName, bool refresh) {
  buildLayout(layoutName);
  const CostumeManager* costumes = CostumeManager::current();
  const Costume* costume = costumes ? costumes->getCostume(_data["id"].text()) : nullptr;
  const bool isPart = _data.has("part");
  _partLayout->setVisible(isPart);
  auto* wholeLayout = dynamic_cast<rt::Container*>(_layoutSprite->find("costumeLayout"));
  if (wholeLayout) wholeLayout->setVisible(!isPart);
  rt::DisplayObject& placeholder = *(isPart ? _partLayout.get() : wholeLayout)->find("placeholder");
  if (isPart && costume)
    CostumePicture::putImage(placeholder, costume->partAsset(_data["part"].integer()));
  else
    CostumePicture::put(placeholder, _data["id"].text());
  // How much of it there is now; the part may have been won days ago.
  auto* progress = dynamic_cast<rt::TextField*>(_partLayout->find("progress"));
  if (progress && costume)
    progress->setText(rt::join(TextManager().getText(costume->name), " ", costume->currentParts().size(), "/",
                               costume->partCount()));
  _closeButton->on("triggered", *this, [this](rt::Event&) { leave(); });
  BaseGamePopup::init(refresh);
}

void CostumeWinPopUp::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  BaseGamePopup::onDisplayPopUpTweenComplete(actionCallback);
  Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  UiKit::tweens().after(_seconds, *this, [this] { leave(); });
}

void CostumeWinPopUp::onOverlay(rt::Event& event) {
  if (rt::Touch::tapped(event)) leave();
}

}  // namespace match
