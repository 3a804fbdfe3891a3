#include "view/GameSprite.h"

#include "model/GameObjectUtil.h"
#include "model/level/TextureName.h"
#include "runtime/stage/Image.h"
#include "view/AnimationManager.h"
#include "view/effect/GameEffectManager.h"

namespace match {

GameSprite::GameSprite(ViewServices& services, GameObject* model) : _services(services), _model(model) {
  if (!model) return;
  _spriteContainer = rt::make<rt::Container>();
  _spriteContainer->setPivot(HALF, CELL);
  _spriteContainer->setPosition(HALF, CELL);
  addChild(_spriteContainer);
}

const rt::Class& GameSprite::type() {
  static const rt::Class& type = rt::Class::define<GameSprite>("match.GameSprite", rt::Container::type());
  return type;
}
RT_CLASS(GameSprite)

GameSprite* GameSprite::of(const GameObject* object) {
  auto* sprite = object ? dynamic_cast<GameSprite*>(object->view.get()) : nullptr;
  return sprite && !sprite->isDisposed() ? sprite : nullptr;
}

void GameSprite::onCreated() {
  const GameObject* shown = model();
  if (!shown) return;
  setName(std::string(toText(shown->type())));
  setPivot(HALF, HALF);
  update();
  // Nothing else ever sparkles, and most pieces are nothing else.
  if (GameObjectUtil::isBonusObject(*shown)) sparkleLater();
}

void GameSprite::onDispose() {
  cleanUp();
  rt::Container::onDispose();
}

void GameSprite::update() {
  if (const GameObject* shown = model())
    setPosition(GameObjectUtil::fromXGridToX(shown->xGrid()),
                GameObjectUtil::fromYGridToY(shown->yGrid(), shown->board()));
  setSprite();
  setText();
  setMod();
}

void GameSprite::shrink() {
  _shrunk = everShrunk = true;
  if (!_spriteContainer) return;
  _spriteContainer->setScale(GameConfig::SHRINK_PCT);
  _spriteContainer->setY(CELL * (1 + GameConfig::SHRINK_PCT) / 2);
}

void GameSprite::expand() {
  _shrunk = false;
  if (!_spriteContainer) return;
  _spriteContainer->setScale(1);
  _spriteContainer->setY(CELL);
}

void GameSprite::refreshScale() {
  _shrunk ? shrink() : expand();
}

void GameSprite::setAnimation(rt::Ref<Animation> animation) {
  _animation = std::move(animation);
  if (_animation) {
    _services.animationManager->queueAnimation(this);
  } else if (GameObject* shown = model()) {
    shown->resetAnimationOffset();
  }
}

void GameSprite::finalExplodeAnimation() {
  cleanUp();
  setAnimation(Animation::create(AnimationType::SHRINK));
}

void GameSprite::noneAnimation() {
  setAnimation(Animation::create(AnimationType::NONE));
}

void GameSprite::cleanUp() {
  rt::Tweens& tweens = _services.engine.plain;
  tweens.killTweensOf(*this);
  if (_spriteContainer) tweens.killTweensOf(*_spriteContainer);
  _services.animationManager->removeAnim(*this);
}

void GameSprite::sparkleLater() {
  _sparkle = _services.engine.plain.after(_services.random.between(0, 10), *this, [this] {
    if (_services.gameEffectManager->sparkle(*this)) sparkleLater();
  });
}

void GameSprite::killSparkle() {
  _sparkle.kill();
}

void GameSprite::setTextureMask() {
  setClip({0, CELL, CELL, -CELL});
}

void GameSprite::setMod() {
  if (_modContainer) _modContainer->removeFromParent(true);
  _modContainer = nullptr;
  const GameObjectModifier* worn = model() ? model()->modifier() : nullptr;
  if (!worn) return;
  rt::Ref<rt::Texture> picture = texture(TextureName{worn->type()}.get());
  if (!picture) return;
  auto image = rt::make<rt::Image>(std::move(picture));
  image->setOwnSize(CELL, CELL);
  _modContainer = rt::make<rt::Container>();
  _modContainer->addChild(image);
  addChild(_modContainer);
}

void GameSprite::setTextWith(const std::string& text) {
  if (!_text) {
    const char* font =
        text == "B" ? "Headline_Size55_StrokeGray" : "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth";
    _text = rt::make<rt::TextField>(CELL, CELL, text, font, 30, 0xFFFFFF);
    _text->setAutoScale(true);
    _textContainer = rt::make<rt::Container>();
    _textContainer->addChild(_text);
    addChildAt(_textContainer, 1);
  }
  _text->setText(text);
}

}  // namespace match
