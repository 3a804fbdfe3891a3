#pragma once

#include <functional>
#include <map>

#include "features/promotions/popups/Asset.h"
#include "features/promotions/popups/Movie.h"
#include "gs/system/SystemServices.h"

namespace match::promotions {

// How many frames are due by the clock. What comes late is left out.
class FrameClock {
 public:
  // None due, ever, for a rate that isn't above 0.
  void start(double frameRate, double now);
  int due(double now);

 private:
  double _period = 0, _last = 0, _time = 0;
};

// Plays through, and perhaps again: the entry's "movie" has a "frameRate", a "delay" before the start, and
// how often it's decided ("int") and how likely it is ("prob") that it plays once more. Milliseconds.
class MovieAsset : public Asset {
 public:
  MovieAsset(rt::Ref<Movie> movie, const rt::Value& settings, rt::Ref<gs::SystemServices> system);

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void init();
  void onEnterFrame();
  void updateFrame(int due);
  void end();
  void checkStart();

  rt::Ref<Movie> _movie;
  const rt::Value _settings;
  rt::Ref<gs::SystemServices> _system;
  FrameClock _clock;
  gs::SystemServices::TimerId _timer = 0;
  // Counted from 0.
  int _frame = 0;
  bool _isPlaying = false, _isOver = false;
};

// Some frames of a movie, from "bounds" 0 to 1.
class Phase : public rt::Object {
 public:
  using Done = std::function<void(Phase& phase)>;
  Phase(std::string id, rt::Ref<Movie> movie, const rt::Value& data, rt::Ref<gs::SystemServices> system);

  const std::string id;
  const rt::Value data;
  bool isIdle() const { return id.starts_with("idle"); }
  int weight() const;
  void play(Done done);

 private:
  void internalPlay();
  void onEnterFrame();

  rt::Ref<Movie> _movie;
  rt::Ref<gs::SystemServices> _system;
  FrameClock _clock;
  Done _done;
  int _frame = 1;
  bool _isPlaying = false;
};

// Plays its "intro", then one "idle" phase after the other, by chance and weight, and its "outro" once it was
// clicked.
class PhasedMovieAsset : public Asset {
 public:
  PhasedMovieAsset(rt::Ref<Movie> movie, const rt::Value& phases, const std::string& url,
                   rt::Ref<gs::SystemServices> system);

  bool hasOutro() const override { return _phases.contains("outro"); }
  void triggerOutro() override;

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  rt::Ref<Phase> getIdlePhase() const;
  void playPhase(rt::Ref<Phase> phase);
  rt::Ref<Phase> after(const Phase& phase) const;

  rt::Ref<Movie> _movie;
  rt::Ref<gs::SystemServices> _system;
  std::map<std::string, rt::Ref<Phase>, std::less<>> _phases;
  std::vector<rt::Ref<Phase>> _idle;
  int _idleWeight = 0;
  rt::Ref<Phase> _current;
  bool _isClicked = false;
};

}  // namespace match::promotions
