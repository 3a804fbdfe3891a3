#include "features/costumes/popups/CostumeWinPopUp.h"

#include "app/display/TweenEffects.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// In seconds.
constexpr double APPEARS = 0.35, ADMIRED = 0.5, FLIGHT = 0.3, FIRST_PART = 0.2, NEXT_PART = 0.16;

AnimationToolkit& toolkit() {
  return *Singleton::instance().viewServices()->toolkit;
}

void rejoice(rt::Container& companion, std::string_view sound) {
  Sounds::playSound(sound);
  TweenEffects::bounceHorizontal(UiKit::tweens(), companion,
                                 {.time = 0.12, .strength = 0.1, .scaleFactor = companion.scaleX()});
  toolkit().addSpriteParticleBurst(
      AnimationToolkit::animId(), companion,
      {.emitter = ParticleName::midSparklesBurstPS, .texture = ParticleName::whiteFlashCrossPS});
}

// The new part is admired for a moment, then it flies to those that were there before.
void joinOthers(rt::Image& part, rt::DisplayObject& placeholder, const rt::Ref<Costume>& costume, int number,
                bool isThere) {
  const rt::Ref<rt::Container> companion = CostumePicture::put(placeholder, costume->id);
  auto* picture = CostumePicture::costumesOf(*companion).child<rt::Container>(costume->id);
  if (!picture) return;
  std::set<int> before = costume->currentParts();
  if (!isThere) before.erase(number);
  CostumePicture::showParts(*picture, *costume, before);
  part.setVisible(!isThere);
  const rt::DisplayObject* place = picture->child(costume->partAsset(number));
  if (isThere || !place) return;
  const double size = part.scaleX();
  part.setScale(0);
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(part, APPEARS).to("scale", size).ease(rt::Ease::backOut);
  tweens.after(APPEARS + ADMIRED, part, [=, &tweens, &part, companion = companion.get()] {
    const rt::Rect aim = place->bounds(part.parent());
    tweens.tween(part, FLIGHT)
        .to("x", aim.centre().x)
        .to("y", aim.centre().y)
        .to("scale", size * aim.width / part.width())
        .ease(rt::Ease::quadIn)
        .then([=, &part] {
          part.setVisible(false);
          CostumePicture::showParts(*picture, *costume, costume->currentParts());
          rejoice(*companion, Sounds::SOUND_POPUP_STAR1);
        });
  });
}

// From all sides, the legs first and the hat last.
void comeTogether(rt::Container& popup, rt::Container& companion, const Costume& costume) {
  constexpr rt::Point WAYS[] = {{-190, 0}, {190, 0}, {0, -200}, {0, -220}};
  const auto* picture = CostumePicture::costumesOf(companion).child<rt::Container>(costume.id);
  if (!picture) return;
  rt::Tweens& tweens = UiKit::tweens();
  double delay = FIRST_PART;
  for (int number = 1; number <= costume.partCount(); ++number, delay += NEXT_PART) {
    rt::DisplayObject* part = picture->child(costume.partAsset(number));
    if (!part) continue;
    const rt::Point home(part->x(), part->y()), way = WAYS[(number - 1) % std::size(WAYS)];
    part->setAlpha(0);
    // Not before: the popup is laid out around what lies in it.
    const auto stepAside = [part, home, way] { part->setPosition(home.x + way.x, home.y + way.y); };
    tweens.tween(*part, FLIGHT)
        .to("x", home.x)
        .to("y", home.y)
        .delay(delay)
        .ease(rt::Ease::quadIn)
        .onStart(stepAside);
    tweens.tween(*part, FLIGHT / 2).to("alpha", 1).delay(delay);
  }
  tweens.after(delay - NEXT_PART + FLIGHT, companion, [&popup, &companion] {
    rejoice(companion, Sounds::SOUND_POPUP_STAR3);
    if (!GameConfig::GENERAL_EFFECT_ENABLED) return;
    const rt::Point middle = companion.bounds(&popup).centre();
    for (const rt::ParticleSettings::Color colour :
         {rt::ParticleSettings::Color{1, 0.3, 0.6, 0.9}, {1, 0.8, 0.2, 0.9}})
      toolkit().addParticleEffect(popup, {.color = colour, .place = middle});
  });
}

}  // namespace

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
  const rt::Ref<Costume> costume(costumes ? costumes->getCostume(_data["id"].text()) : nullptr);
  const bool isPart = _data.has("part");
  _partLayout->setVisible(isPart);
  auto* wholeLayout = _layoutSprite->find<rt::Container>("costumeLayout");
  if (wholeLayout) wholeLayout->setVisible(!isPart);
  rt::DisplayObject& placeholder = *(isPart ? _partLayout.get() : wholeLayout)->find("placeholder");
  if (isPart && costume) {
    const int part = _data["part"].integer();
    const rt::Ref<rt::Image> picture = CostumePicture::putImage(placeholder, costume->partAsset(part));
    if (rt::DisplayObject* others = _partLayout->find("others"))
      joinOthers(*picture, *others, costume, part, refresh);
  } else {
    const rt::Ref<rt::Container> companion = CostumePicture::put(placeholder, _data["id"].text());
    if (costume && !refresh) comeTogether(*this, *companion, *costume);
  }
  // How much of it there is now; the part may have been won days ago.
  auto* progress = _layoutSprite->find<rt::TextField>("progress");
  if (progress && costume)
    progress->setText(isPart ? rt::join(TextManager().getText(costume->name), " ",
                                        costume->currentParts().size(), "/", costume->partCount())
                             : TextManager().getText(costume->name));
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
