/*
 * Shows one object of the model, at its place on the grid. The picture sits in _spriteContainer,
 * any text right above it and a modifier on top, and update brings all of them in line with the
 * model. Whether the piece is shown smaller is kept in _shrunk, which setMod decides and to which
 * press and letGo relate their sizes. setAnimation is the one way by which an animation begins or
 * ends here: it hands the sprite to the animation manager and catches up on what a replaced
 * animation had left undone.
 */
#include "view/GameSprite.h"

#include "model/GameObjectUtil.h"
#include "model/level/TextureName.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

// The case itself is left out, as it would find itself at its own place.
bool isInDisplayCase(const GameObject& object) {
  constexpr GameObjectType CASE = GameObjectType::DISPLAY_CASE;
  return object.type() != CASE && object.board().getObject(object.xGrid(), object.yGrid(), CASE);
}

}  // namespace

// Pivot and position are the middle of the cell's lower edge, so a smaller picture keeps to that
// line while at full size nothing moves. Without a model there is no container, which the methods
// below check for.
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
  // Null for no object, for a view of another kind and for a sprite that is already disposed of.
  auto* sprite = object ? dynamic_cast<GameSprite*>(object->view.get()) : nullptr;
  return sprite && !sprite->isDisposed() ? sprite : nullptr;
}

rt::Point GameSprite::placeOf(const GameObject& object) {
  return {GameObjectUtil::fromXGridToX(object.xGrid()),
          GameObjectUtil::fromYGridToY(object.yGrid(), object.board())};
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
  endStreams();
  _animation = nullptr;
  rt::Container::onDispose();
}

// A piece can be touched anywhere in its cell, even where its picture has nothing. Parts that are
// hit themselves come first; other layers, and pieces that mayHit refuses, are hit only by their
// parts.
rt::DisplayObject* GameSprite::hitTest(rt::Point point, bool forTouch) {
  const bool isPiece = model() && model()->layer() == Layer::PIECES;
  if (!isPiece || !mayHit(point, forTouch)) return rt::Container::hitTest(point, forTouch);
  rt::DisplayObject* part = rt::Container::hitTest(point, forTouch);
  return part || !rt::Rect{0, 0, CELL, CELL}.contains(point) ? part : this;
}

void GameSprite::update() {
  const GameObject* shown = model();
  if (!shown) return;
  const rt::Point place = placeOf(*shown);
  setPosition(place.x, place.y);
  setSprite();
  setText();
  setMod();
}

// The flag is set even without a container, as setMod compares with it.
void GameSprite::shrink() {
  _shrunk = true;
  if (!_spriteContainer) return;
  _spriteContainer->setScale(usualScale());
  _spriteContainer->setY(usualFloor());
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

// Nothing is to be seen yet of one that waits for its entrance.
void GameSprite::press() {
  // Measured from the usual scale, so that a shrunk piece grows from its own size: 0.5 would
  // become 0.56.
  if (_spriteContainer && !_animation)
    _services.engine.plain.tween(*_spriteContainer, 0.06).to("scale", 1.12 * usualScale());
}

void GameSprite::letGo() {
  // A short tap is over before it has grown.
  if (_spriteContainer && (!_animation || _spriteContainer->scale() > usualScale()))
    _services.engine.plain.tween(*_spriteContainer, 0.18).to("scale", usualScale()).ease(rt::Ease::backOut);
}

// Null ends the animation and resets the object's offset; anything else is queued.
void GameSprite::setAnimation(rt::Ref<Animation> animation) {
  // Both are asked before _animation is replaced, as they depend on the old one.
  const bool wasBreaking = isModBreaking();
  const bool wasDyed = _animation && _animation->type == AnimationType::CHANGE_COLOR;
  _animation = std::move(animation);
  // Moved on before its new colour was seen.
  if (wasDyed && _animation) refreshSprite();
  if (wasBreaking && _animation) refreshMod();
  if (_animation) {
    _services.animationManager->queueAnimation(this);
  } else if (GameObject* shown = model()) {
    shown->resetAnimationOffset();
  }
}

void GameSprite::finalExplodeAnimation() {
  // Has to come first: afterwards it would take the new animation away from the manager again.
  cleanUp();
  setAnimation(Animation::create(AnimationType::SHRINK));
}

void GameSprite::noneAnimation() {
  setAnimation(Animation::create(AnimationType::NONE));
}

void GameSprite::cleanUp() {
  _services.engine.plain.killTweensOf(*this);
  _services.animationManager->removeAnim(*this);
}

// Waits for up to ten seconds, and again after each sparkle. The first time that sparkle returns
// false, the chain ends. _sparkle holds the current wait, which is how killSparkle stops it.
void GameSprite::sparkleLater() {
  _sparkle = _services.engine.plain.after(_services.random.between(0, 10), *this, [this] {
    if (_services.gameEffectManager->sparkle(*this)) sparkleLater();
  });
}

void GameSprite::killSparkle() {
  _sparkle.kill();
}

// Null if there is no such texture, which callers have to check.
rt::Ref<rt::Image> GameSprite::createImage(std::string_view name, double width, double height) const {
  rt::Ref<rt::Texture> found = texture(name);
  if (!found) return nullptr;
  auto image = rt::make<rt::Image>(std::move(found));
  image->setOwnSize(width, height);
  return image;
}

// The particles belong to the view and not to this sprite, so they go on when it is gone; place is
// therefore in the view's terms. The name is empty if there is no view.
std::string GameSprite::burst(AnimationToolkit::Burst burst, rt::Point place) const {
  if (!_services.view) return {};
  const auto holder = rt::make<rt::Container>();
  holder->setPosition(place.x, place.y);
  _services.view->addBlast(holder);
  burst.disposeContainer = true;
  std::string name = AnimationToolkit::animId();
  _services.toolkit->addSpriteParticleBurst(name, *holder, burst);
  return name;
}

// Unlike a burst this lives within a part of the sprite, and its name is kept so that endStreams
// can stop it. A negative childIndex puts it on top.
rt::ParticleSystem* GameSprite::stream(rt::Container& part, rt::Point place,
                                       const AnimationToolkit::Flow& flow) {
  const auto holder = rt::make<rt::Container>();
  holder->setPosition(place.x, place.y);
  part.addChildAt(holder, flow.childIndex < 0 ? part.childCount() : flow.childIndex);
  _streams.push_back(AnimationToolkit::animId());
  _services.toolkit->addSpriteParticleFlow(
      _streams.back(), *holder, {flow.emitter, flow.texture, flow.scale, false, flow.play, -1, flow.alpha});
  return _services.toolkit->getParticle(_streams.back());
}

void GameSprite::endStreams() {
  if (!_streams.empty()) _services.toolkit->disposeAnimations(_streams);
}

// Replaces whatever was shown; null just leaves the container empty.
void GameSprite::show(rt::Ref<rt::DisplayObject> picture) {
  if (!_spriteContainer) return;
  _spriteContainer->removeChildren(0, -1, true);
  if (picture) _spriteContainer->addChild(std::move(picture));
}

// It is gone from the object already, but it is still to be seen how.
bool GameSprite::isModBreaking() const {
  return _animation && _animation->type == AnimationType::BREAK_MODIFIER;
}

// Needs a model. While a modifier breaks, its old picture has to stay, and setAnimation refreshes
// it when another animation follows.
void GameSprite::setMod() {
  if (isModBreaking()) return;
  if (_modContainer) _modContainer->removeFromParent(true);
  _modContainer = nullptr;
  const GameObjectModifier* worn = model()->modifier();
  const bool mustFit = (worn && worn->shrinks()) || isInDisplayCase(*model());
  // Only a change sets the size, so an ordinary update doesn't cut short a scale that is being
  // animated.
  if (mustFit != _shrunk) mustFit ? shrink() : expand();
  // After the sizing, as a piece in a display case shrinks without wearing anything.
  if (!worn) return;
  const rt::Ref<rt::Image> picture = createImage(worn->textureName());
  if (!picture) return;
  _modContainer = rt::make<rt::Container>();
  _modContainer->addChild(picture);
  addChild(_modContainer);
}

void GameSprite::setTextWith(const std::string& text) {
  if (!_text) {
    // The font is chosen by the first text and kept for all later ones.
    const char* font =
        text == "B" ? "Headline_Size55_StrokeGray" : "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth";
    _text = rt::make<rt::TextField>(CELL, CELL, text, font, 30, 0xFFFFFF);
    _text->setAutoScale(true);
    _textContainer = rt::make<rt::Container>();
    _textContainer->addChild(_text);
    // Right above the picture, and so below a modifier, which is added at the end.
    addChildAt(_textContainer, 1);
  }
  _text->setText(text);
}

}  // namespace match
