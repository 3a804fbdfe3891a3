#include "features/map/MapDecorations.h"

#include <algorithm>

#include "animation/DragonBoneObject.h"
#include "config/GameConfig.h"
#include "features/map/Chicken.h"
#include "features/map/MapAnimObject.h"
#include "features/map/MapGoat.h"
#include "runtime/effects/ParticleSystem.h"

namespace match {
namespace {

using Made = rt::Ref<rt::DisplayObject>;
using Record = MapSceneObject;

rt::TweenMaker tween(rt::DisplayObject& object, double seconds) {
  return UiKit::tweens().tween(object, seconds);
}

double between(double low, double high) {
  return AnimationToolkit::chance().between(low, high);
}

// ---- Each of these goes on as long as its object is there

void flicker(rt::DisplayObject& light) {
  tween(light, between(0.1, 0.25)).to("alpha", between(0.2, 0.7)).then([&light] { flicker(light); });
}

void glow(rt::DisplayObject& light) {
  tween(light, 1.4).to("alpha", 0).repeat(-1).yoyo();
}

void swayTo(rt::DisplayObject& ray, double angle) {
  tween(ray, between(2, 4)).to("rotation", angle).then([&ray, angle] { swayTo(ray, -angle); });
}

void sway(rt::DisplayObject& ray) {
  swayTo(ray, 0.33);
}

template <bool isRising>
void pulse(rt::DisplayObject& fire) {
  tween(fire, between(0.5, 1.5)).to("alpha", isRising ? between(0.6, 0.9) : between(0.1, 0.3)).then([&fire] {
    pulse<!isRising>(fire);
  });
}

void twinkle(rt::DisplayObject& star) {
  constexpr double seconds = 1.5;
  star.setAlpha(0);
  star.setScale(0);
  star.setRotation(0);
  const double wait = between(0, 5);
  tween(star, 2 * seconds).to("rotation", between(-5, 5)).delay(wait);
  tween(star, seconds).to("alpha", 1).to("scale", between(0.25, 0.75)).delay(wait).then([&star] {
    tween(star, seconds).to("alpha", 0).to("scale", 0.5).then([&star] { twinkle(star); });
  });
}

// ---- What there is

using Motion = void (*)(rt::DisplayObject&);

// Its middle lies where it is put.
Made light(std::string_view name, rt::Point scale, double alpha, Motion motion) {
  const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(name);
  if (!texture) return nullptr;
  const auto light = rt::make<rt::Image>(texture);
  light->setPivot(light->width() / 2, light->height() / 2);
  light->setScaleX(scale.x);
  light->setScaleY(scale.y);
  light->setAlpha(alpha);
  light->setBlendMode(rt::BlendMode::add);
  motion(*light);
  return light;
}

// It stands on its foot.
Made ray(std::string_view name, const Record& record, double alpha) {
  const Made ray = light(name, {record.scale1, record.scale2}, alpha, sway);
  if (ray) ray->setPivotY(2 * ray->pivotY());
  return ray;
}

rt::Ref<rt::ParticleSystem> particles(std::string_view emitter, std::string_view texture) {
  const UiKit& kit = UiKit::instance();
  auto made = rt::make<rt::ParticleSystem>(kit.assets.getPex(emitter), kit.assets.getTexture(texture));
  made->settings().startSize.value = 25;
  kit.engine.frames.add(*made);
  made->start(-1);
  return made;
}

Made waterSparkle(const Record& record) {
  const auto made = particles("sparklePS", "whiteFlashCrossPS");
  made->settings().emitterVariance = {double(record.xVar), double(record.yVar)};
  made->settings().maxParticles = std::max(record.max, 1);
  return made;
}

Made animObject(const Record& record) {
  Made made = rt::make<MapAnimObject>(record.layoutName, record.layer, record.animName);
  if (record.size > 0) made->setScale(record.size);
  return made;
}

Made figure(const Record& record) {
  if (auto* figures = DragonBoneAnimationManager::current()) {
    figures->queueEmbedSkeleton(record.skeleton);
    figures->queueAtlas(record.skeleton);
  }
  const auto made = rt::make<DragonBoneObject>(record.armature);
  if (record.size > 0) made->setScale(record.size);
  made->playByTime(record.animName, 0, 0);
  UiKit::tweens().after(record.delay, *made,
                        [figure = made.get(), name = record.animName] { figure->play(name); });
  return made;
}

constexpr struct {
  std::string_view asset;
  Made (*make)(const Record&);
} KINDS[] = {
    {"candle",
     [](const Record&) {
       return light("SoftGlow", {2, 2}, between(0, 0.5), flicker);
     }},
    {"glowFace",
     [](const Record& face) {
       return light(face.textureName, {face.scale1, face.scale1}, 1, glow);
     }},
    {"rays", [](const Record& record) { return ray("MapRay", record, 0.7); }},
    {"blueRays", [](const Record& record) { return ray("BlueGlow", record, 0.5); }},
    {"leftFireGlow",
     [](const Record& fire) {
       return light("LeftGlowForgotten", {fire.scale1, fire.scale2}, 0.9, pulse<true>);
     }},
    {"rightFireGlow",
     [](const Record& fire) {
       return light("RightGlowForgotten", {fire.scale1, fire.scale2}, 0.9, pulse<false>);
     }},
    {"sparkle",
     [](const Record&) {
       return light("GlowStar", {1, 1}, 1, twinkle);
     }},
    {"waterSparkle", waterSparkle},
    {"snowAsh", [](const Record&) -> Made { return particles("snowash", "Ash"); }},
    {"chicken", [](const Record&) -> Made { return rt::make<Chicken>(); }},
    {"goat", [](const Record&) -> Made { return rt::make<MapGoat>(); }},
    {"animobject", animObject},
    {"figure", figure},
};

}  // namespace

MapDecorations::Objects MapDecorations::createSceneElements(int episode, const std::vector<Record>& records) {
  Objects objects;
  if (!GameConfig::MAP_ANIMATION_ENABLED) return objects;
  for (const Record& record : records) {
    if (Made object = processSceneObject(record, episode)) objects.push_back(std::move(object));
  }
  return objects;
}

Made MapDecorations::processSceneObject(const Record& record, int episode) {
  const auto* kind = std::find_if(std::begin(KINDS), std::end(KINDS),
                                  [&](const auto& each) { return each.asset == record.asset; });
  Made object = kind == std::end(KINDS) ? nullptr : kind->make(record);
  if (!object) return nullptr;
  object->setTouchable(false);
  if (record.rotation != 0) object->setRotation(record.rotation);
  if (record.flipped) object->setScaleX(-object->scaleX());
  if (const rt::DisplayObject* button = _buttonOf(episode, record.level)) {
    const rt::Point place{button->x() + record.x, button->y() + record.y};
    const rt::Point onLayer = button->parent()->matrixTo(_layer.get()).apply(place);
    object->setPosition(onLayer.x, onLayer.y);
    _layer->addChild(object);
  }
  return object;
}

void MapDecorations::onDispose() {
  _layer->removeFromParent(true);
  rt::Object::onDispose();
}

}  // namespace match
