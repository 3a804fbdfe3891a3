#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "assets/AssetManager.h"
#include "config/MatchColors.h"
#include "runtime/core/Random.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/engine/Engine.h"
#include "runtime/motion/Timeline.h"
#include "runtime/stage/Container.h"

namespace match {

// Everything that moves without the board waiting for it: looping timelines, particles and blinking eyes,
// each under a name that its owner chooses (see `animId`), so that a screen can end all that it started with
// one call. The board has one, the title its own. What moves a disposed object ends with it, whether or not
// somebody ends its name.
//
// Steps for timelines are in MotionSteps, ready-made motions in AnimationFactory.
class AnimationToolkit : public rt::Object {
 public:
  using Names = std::vector<std::string>;
  using TimeLines = std::vector<rt::Ref<rt::Timeline>>;
  using Call = std::function<void()>;

  AnimationToolkit(rt::Engine& engine, AssetManager& assets);

  rt::Engine& engine() const { return _engine; }

  // ## By name. What had the name before is ended first; an unknown name does nothing.
  void addTimeLines(const std::string& name, TimeLines timelines);
  const TimeLines& getActiveTimelines(std::string_view name) const;
  void killTimeLines(std::string_view name);
  // Gives everything the values of the end; the timelines stay known.
  void setTimelinesToEnd(std::string_view name, bool suppressEvents = true);
  void setAnimationToEnd(const Names& names, bool suppressEvents = true);
  // What comes again and again under that name, such as blinking, may go on until it is removed.
  void addFrameRoutine(const std::string& name);
  void removeFrameRoutine(std::string_view name);
  rt::ParticleSystem* getParticle(std::string_view name) const;
  void killParticle(std::string_view name);
  // Timelines, particles and routines of all these names. Empties the list.
  void disposeAnimations(Names& names);
  // A name that nobody else has.
  static std::string animId();

  // Chance for what is only seen.
  static rt::Random& chance();
  // A whole number between two bounds, both included.
  static double randRange(double min, double max);

  // ## Timelines
  // Plays the first one at once, and each further one so many milliseconds after the one before.
  void offsetTimelineAnimations(const TimeLines& timelines, double milliseconds);
  // Squashes and stretches a button every now and then, until it is told to stop. Only where buttons may
  // shake.
  void bounceDown(rt::DisplayObject& target, double timeStep = 0.1, double delay = 0, double baseScaleX = 1,
                  double baseScaleY = 1);
  void killButtonBounceAnimation(rt::DisplayObject& target);

  // ## Pictures shown one after the other: the children of a container, two at least. It ends with them.
  // Times in milliseconds. On hold, the last picture stays.
  void animateFrames(rt::Container& frames, bool hold, double delay);
  void animateFramesReverse(rt::Container& frames, bool hold, double delay);
  void animateFramesPingPong(rt::Container& frames, bool hold, double delay, double holdTime);
  // Closes the eyes for a moment, again and again, as long as there is a routine of that name.
  void characterBlink(std::vector<rt::Ref<rt::Container>> eyes, const std::string& name, double frequency);
  static void hideFrames(rt::Container& frames);
  // In seconds. Afterwards the reset frame shows, none when it is below 0, and the last one beyond the end.
  void animateSpriteFrames(rt::Container& frames, double frameDelay, int resetFrame = 0, Call complete = {});

  // ## Particles
  struct Burst {
    std::string_view emitter, texture;
    double scale = 1;
    double duration = 0.1;
    bool centre = true;
    bool play = true;
    bool disposeContainer = false;
    // After the duration, as long as the container is there.
    Call callback = {};
    double delayFactor = 1;
  };
  // Removes itself when it is over.
  void addSpriteParticleBurst(const std::string& name, rt::Container& container, const Burst& burst);
  struct Flow {
    std::string_view emitter, texture;
    double scale = 1;
    bool centre = true;
    bool play = true;
    int childIndex = -1;
    double alpha = 1;
  };
  // Until its name is ended.
  void addSpriteParticleFlow(const std::string& name, rt::Container& container, const Flow& flow);
  // The same for a caller who puts it somewhere; none when its emitter or its picture isn't there.
  rt::Ref<rt::ParticleSystem> makeParticleFlow(const std::string& name, std::string_view emitter,
                                               std::string_view texture, const ColorTint& color,
                                               rt::Point place, double scale = 1, bool play = true);
  static void setParticlesColor(rt::ParticleSystem& particles, const ColorTint& color);

  struct Confetti {
    rt::ParticleSettings::Color color;
    rt::Point place;
    rt::Point spread{200, 200};
    double startSize = 30, endSize = 15;
    double speed = 360, radialAcceleration = -500;
    bool colorVariance = true;
  };
  // Behind everything else in the parent. It removes itself when the last scrap has fallen.
  rt::Ref<rt::ParticleSystem> addParticleEffect(rt::Container& parent, const Confetti& confetti);
  // A handful of them flies from that point, before everything else in the parent.
  rt::Ref<rt::ParticleSystem> addStars(rt::Container& parent, rt::Point place, double scale = 1);

 protected:
  void onDispose() override;

 private:
  template <class T>
  using Registry = std::map<std::string, T, std::less<>>;

  rt::Ref<rt::ParticleSystem> makeParticles(const std::string& name, std::string_view emitter,
                                            std::string_view texture, double scale);
  rt::Engine& _engine;
  AssetManager& _assets;
  Registry<TimeLines> _activeTimeLines;
  Registry<rt::Ref<rt::ParticleSystem>> _activeParticles;
  // Each owns the calls that are still to come.
  Registry<rt::Ref<rt::Object>> _activeFrameRoutines;
};

}  // namespace match
