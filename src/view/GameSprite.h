#pragma once

#include <numbers>
#include <string>

#include "config/GameConfig.h"
#include "model/GameObject.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "view/Animation.h"
#include "view/ViewServices.h"

namespace match {

// Shows one object of the board. Its own origin is the upper left corner of its cell; its place is the cell's
// centre. Three layers lie in it: the picture, which shrinks towards the cell's floor, a text, and what the
// object wears. The queue moves it, and ends it with the object's last hit.
//
// Families override `setSprite`. It runs for the first time when the whole sprite exists, and never without
// an object.
class GameSprite : public rt::Container {
 public:
  static constexpr double CELL = GameConfig::BLOCK_SIZE;
  static constexpr double HALF = CELL / 2;
  // Of a turn.
  static constexpr double QUARTER = std::numbers::pi / 2;

  // Without an object it is an empty container.
  GameSprite(ViewServices& services, GameObject* model);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // What shows an object on the screen; none when nothing does.
  static GameSprite* of(const GameObject* object);
  // The centre of an object's cell, in the space of the board.
  static rt::Point placeOf(const GameObject& object);

  // None once the object is gone.
  GameObject* model() const { return _model.get(); }
  void setModel(GameObject* model) { _model = model; }

  // Back to its object's cell, and drawn anew.
  virtual void update();
  void refreshSprite() {
    if (model()) setSprite();
  }
  // What the object wears has changed.
  void refreshMod() {
    if (model()) setMod();
  }
  // Small enough to stand within something else.
  void shrink();
  void expand();
  void refreshScale();

  // The finger is on it, and off again.
  void press();
  void letGo();

  Animation* animation() const { return _animation.get(); }
  // Goes on the queue; none takes back what hasn't begun.
  void setAnimation(rt::Ref<Animation> animation);
  // A rule's request that the queue has no routine for. The sprite moves in its own way, for
  // `request.length`.
  virtual void showMotion(const Animation& /*request*/) {}
  // An effect that nobody waits for, by its name; false for one that the sprite has no own way to show.
  // "break" comes with its last hit, "shine" now and then.
  virtual bool showEffect(std::string_view /*name*/) { return false; }
  // The object's last hit.
  virtual void finalExplodeAnimation();
  // A hit that leaves it standing: its next stage shows when the hit's time has come.
  void noneAnimation();
  // Stops whatever moves it. What it shows within goes on, such as the squash after a fall.
  void cleanUp();

  void killSparkle();

  rt::Container* spriteContainer() const { return _spriteContainer.get(); }
  rt::Container* textContainer() const { return _textContainer.get(); }
  rt::Container* modContainer() const { return _modContainer.get(); }

  // A piece is touched anywhere in its cell, whatever its picture looks like.
  rt::DisplayObject* hitTest(rt::Point point, bool forTouch = true) override;

  // On the queue's clock, in milliseconds: when it was queued last.
  int32_t animationStart = 0;
  // Whether its end brings a burst of stars, and whether it brings any effect at all.
  bool circleEffectOn = true;
  bool matchEffectOn = true;

 protected:
  void onCreated() override;
  void onDispose() override;
  virtual void setSprite() {}
  virtual void setText() {}
  virtual void setMod();
  void setTextWith(const std::string& text);
  double usualScale() const { return _shrunk ? GameConfig::SHRINK_PCT : 1; }
  double usualFloor() const { return CELL * (1 + usualScale()) / 2; }
  rt::Ref<rt::Texture> texture(std::string_view name) const { return _services.texture(name); }
  // None when there is no picture of that name.
  rt::Ref<rt::Image> createImage(std::string_view name, double width = CELL, double height = CELL) const;
  // Particles over the board, named for the toolkit. They remove themselves.
  std::string burst(AnimationToolkit::Burst burst, rt::Point place) const;
  // Particles in a part of the picture, until `endStreams` or the piece's end. None where they aren't known.
  rt::ParticleSystem* stream(rt::Container& part, rt::Point place, const AnimationToolkit::Flow& flow);
  void endStreams();
  // In the place of whatever was shown; none clears it.
  void show(rt::Ref<rt::DisplayObject> picture);

  ViewServices& _services;
  rt::Ref<rt::Container> _spriteContainer, _textContainer, _modContainer;

 private:
  void sparkleLater();
  bool isModBreaking() const;

  rt::Weak<GameObject> _model;
  rt::Ref<Animation> _animation;
  rt::Ref<rt::TextField> _text;
  rt::Tween _sparkle;
  AnimationToolkit::Names _streams;
  bool _shrunk = false;
};

}  // namespace match
