#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "assets/AssetManager.h"
#include "config/MatchColors.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/engine/Engine.h"
#include "runtime/motion/Timeline.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"

namespace match {

// Everything that moves without the board waiting for it: looping timelines, particles and blinking eyes,
// each under a name that its owner chooses (see `animId`), so that a screen can end all that it started with
// one call. There is one for the whole program.
class AnimationToolkit : public rt::Object {
 public:
  using Names = std::vector<std::string>;
  using TimeLines = std::vector<rt::Ref<rt::Timeline>>;
  using Call = std::function<void()>;

  AnimationToolkit(rt::Engine& engine, AssetManager& assets);

  rt::Engine& engine() const { return _engine; }
  AssetManager& assets() const { return _assets; }

  // ## By name. What had the name before is ended first; an unknown name does nothing.
  void addTimeLines(const std::string& name, TimeLines timelines);
  const TimeLines& getActiveTimelines(std::string_view name) const;
  void killTimeLines(std::string_view name);
  // Gives everything the values of the end; the timelines stay known.
  void setTimelinesToEnd(std::string_view name, bool suppressEvents = true);
  void setAnimationToEnd(const Names& names, bool suppressEvents = true);
  void addFrameRoutine(const std::string& name, bool on);
  void removeFrameRoutine(std::string_view name);
  rt::ParticleSystem* getParticle(std::string_view name) const;
  void killParticle(std::string_view name);
  // Timelines, particles and routines of all these names. Empties the list.
  void disposeAnimations(Names& names);
  // A name that nobody else has.
  static std::string animId();
  // A whole number between two bounds, both included.
  static double randRange(double min, double max);

  // ## Pictures shown one after the other. Times in milliseconds.
  void characterBlink(std::vector<rt::Ref<rt::Container>> eyes, const std::string& name, double frequency);
  void animateFrames(rt::Container& frames, bool hold, double delay);
  void animateFramesReverse(rt::Container& frames, bool hold, double delay);
  void animateFramesPingPong(rt::Container& frames, bool hold, double delay, double holdTime);
  static void hideFrames(rt::Container& frames);
  void killFrameTimeouts();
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

 protected:
  void onDispose() override;

 private:
  rt::Engine& _engine;
  AssetManager& _assets;
};

}  // namespace match
