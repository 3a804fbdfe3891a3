/*
 * Plays movies in two ways, both begun in onCreated and moved on by enterFrame. A MovieAsset plays
 * through and, if its settings say so, waits and draws lots to begin again. A PhasedMovieAsset
 * runs one Phase after another on one shared movie, each calling back at its end so that the next
 * can be picked: the intro, idle phases by weight, and the outro once triggerOutro was called.
 * Where a frame rate is given, FrameClock turns the time passed into frames due, so slow drawing
 * skips pictures and doesn't stretch the movie.
 */
#include "features/promotions/popups/MovieAssets.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match::promotions {
namespace {

constexpr double BETWEEN_CHECKS = 3000, USUAL_CHANCE = 0.8;
constexpr int CHANCES = 1000000, HEAVIEST = 1000000;
constexpr size_t MOST_PHASES = 100;
// In frames, after a long pause.
constexpr double LATEST = 100000;

}  // namespace

void FrameClock::start(double frameRate, double now) {
  // 25 frames a second give a period of 40 ms. A rate of 0 or less gives 0, and due then answers
  // 0.
  _period = frameRate > 0 ? 1000 / frameRate : 0;
  _last = now;
  _time = 0;
}

int FrameClock::due(double now) {
  _time += std::max(now - std::exchange(_last, now), 0.0);
  if (_period == 0) return 0;
  // What is left over counts next time: 100 ms at 40 ms a frame are 2 frames and 20 ms. The limit
  // keeps the cast within an int.
  const double frames = std::floor(_time / _period);
  _time -= frames * _period;
  return static_cast<int>(std::min(frames, LATEST));
}

// ---- One that plays through

MovieAsset::MovieAsset(rt::Ref<Movie> movie, const rt::Value& settings, rt::Ref<gs::SystemServices> system)
    : _movie(std::move(movie)), _settings(settings), _system(std::move(system)) {}

void MovieAsset::onCreated() {
  Asset::onCreated();
  addChild(_movie);
  _movie->gotoAndStop(1);
  on("enterFrame", *this, [this](rt::Event&) { onEnterFrame(); });
  // Who has left doesn't begin again.
  on("removedFromStage", *this, [this](rt::Event&) { _isOver = !_isPlaying && !_movie->isPlaying(); });
  if (_settings["delay"])
    _system->setTimeout(*this, _settings["delay"].number(), [this] { init(); });
  else
    init();
}

void MovieAsset::onDispose() {
  _system->clearTimeout(_timer);
  Asset::onDispose();
}

void MovieAsset::init() {
  _isPlaying = true;
  _frame = 0;
  if (!_settings["frameRate"]) return _movie->gotoAndPlay(1);
  _clock.start(_settings["frameRate"].number(), _system->epochMilliseconds());
}

void MovieAsset::onEnterFrame() {
  if (!_isPlaying) return;
  if (_settings["frameRate"]) return updateFrame(_clock.due(_system->epochMilliseconds()));
  if (_movie->currentFrame() < _movie->totalFrames()) return;
  // The movie would begin anew by itself after this frame, so it's stopped here.
  _movie->stop();
  end();
}

void MovieAsset::updateFrame(int due) {
  // _frame counts from 0, the movie from 1. Of 10 frames, the last is shown at _frame 9 and stays
  // until one more is due, since 9 + 1 >= 10 ends it.
  if (_frame + due >= _movie->totalFrames()) return end();
  if (due == 0) return;
  _frame += due;
  _movie->gotoAndStop(_frame + 1);
}

void MovieAsset::end() {
  _isPlaying = false;
  if (_settings["int"] || _settings["prob"]) checkStart();
}

void MovieAsset::checkStart() {
  const double wait = _settings["int"] ? _settings["int"].number() : BETWEEN_CHECKS;
  _timer = _system->setTimeout(*this, wait, [this] {
    const double chance = _settings["prob"] ? _settings["prob"].number() : USUAL_CHANCE;
    if (_isOver) return;
    // With "prob" at 0.25, a number below 250,000 plays it again; any other waits once more.
    _system->randomInt(0, CHANCES) < chance* CHANCES ? init() : checkStart();
  });
}

// ---- Phases

Phase::Phase(std::string name, rt::Ref<Movie> movie, const rt::Value& settings,
             rt::Ref<gs::SystemServices> system)
    : id(std::move(name)), data(settings), _movie(std::move(movie)), _system(std::move(system)) {
  // One that never moved on would hold the popup for ever.
  if (!(data["frameRate"].number() > 0)) throw std::invalid_argument("Missing frame rate for phase " + id);
  if (!data["bounds"].isList() || data["bounds"].size() != 2)
    throw std::invalid_argument("Missing or invalid bounds for phase " + id);
}

int Phase::weight() const {
  // At least 1, so an idle phase of weight 0 can still be drawn; and 100 phases of 1,000,000 still
  // have a sum that fits an int.
  return std::clamp(rt::toInt(rt::toNumber(data["weight"])), 1, HEAVIEST);
}

void Phase::play(Done done) {
  if (_isPlaying) return;
  _done = std::move(done);
  if (data["startDelay"])
    _system->setTimeout(*this, data["startDelay"].number(), [this] { internalPlay(); });
  else
    internalPlay();
}

void Phase::internalPlay() {
  if (std::exchange(_isPlaying, true)) return;
  _frame = data["bounds"][0].integer();
  _movie->gotoAndStop(_frame);
  _clock.start(data["frameRate"].number(), _system->epochMilliseconds());
  _movie->on<&Phase::onEnterFrame>("enterFrame", *this);
}

void Phase::onEnterFrame() {
  const int due = _clock.due(_system->epochMilliseconds()), last = data["bounds"][1].integer();
  if (due == 0) return;
  _frame += due;
  _movie->gotoAndStop(std::min(_frame, last));
  // With bounds of 5 and 10, picture 10 stays until _frame gets to 11.
  if (_frame <= last) return;
  // All is put back before done is called, as that may play this same phase again and set a new
  // _done.
  _isPlaying = false;
  _movie->off<&Phase::onEnterFrame>("enterFrame", *this);
  if (const Done done = std::exchange(_done, {})) done(*this);
}

PhasedMovieAsset::PhasedMovieAsset(rt::Ref<Movie> movie, const rt::Value& phases, const std::string& url,
                                   rt::Ref<gs::SystemServices> system)
    : _movie(std::move(movie)), _system(std::move(system)) {
  for (const auto& [id, phase] : phases.members())
    if (id != "idle") _phases[id] = rt::make<Phase>(id, _movie, phase, _system);
  for (const rt::Value& phase : phases["idle"].items()) {
    if (_idle.size() >= MOST_PHASES) break;
    _idle.push_back(rt::make<Phase>(rt::join("idle-", _idle.size()), _movie, phase, _system));
    _idleWeight += _idle.back()->weight();
  }
  if (!_phases.contains("intro") && _idle.empty())
    throw std::invalid_argument("Missing intro and idle phases for " + url);
}

void PhasedMovieAsset::onCreated() {
  Asset::onCreated();
  addChild(_movie);
  _movie->stop();
  const auto intro = _phases.find("intro");
  playPhase(intro == _phases.end() ? getIdlePhase() : intro->second);
}

void PhasedMovieAsset::onDispose() {
  for (const auto& [id, phase] : _phases) phase->dispose();
  for (const rt::Ref<Phase>& phase : _idle) phase->dispose();
  Asset::onDispose();
}

rt::Ref<Phase> PhasedMovieAsset::getIdlePhase() const {
  if (_idle.empty()) return {};
  int drawn = _system->randomInt(0, _idleWeight);
  // Each phase takes its weight off the number: with weights 1 and 3, 0 draws the first and 1 to 3
  // the second.
  for (const rt::Ref<Phase>& phase : _idle)
    if ((drawn -= phase->weight()) < 0) return phase;
  return _idle.back();
}

rt::Ref<Phase> PhasedMovieAsset::after(const Phase& phase) const {
  // Only intro and idle phases lead on; after the outro or another phase nothing follows.
  if (phase.id == "outro" || (!phase.isIdle() && phase.id != "intro")) return {};
  const auto outro = _phases.find("outro");
  return _isClicked && outro != _phases.end() ? outro->second : getIdlePhase();
}

void PhasedMovieAsset::playPhase(rt::Ref<Phase> phase) {
  _current = std::move(phase);
  if (!_current) return;
  _current->play([self = rt::Weak<PhasedMovieAsset>(this)](Phase& ended) {
    const rt::Ref<PhasedMovieAsset> asset = self.get();
    if (!asset) return;
    const bool isOutro = ended.id == "outro";
    asset->playPhase(asset->after(ended));
    // Comes last, when _current is already empty, for listeners may take the asset down.
    if (isOutro) asset->dispatchEventWith(COMPLETE);
  });
}

void PhasedMovieAsset::triggerOutro() {
  if (!hasOutro()) return;
  // A phase that is playing isn't cut short: after picks the outro when it ends. With none
  // playing, the outro starts here.
  _isClicked = true;
  if (!_current) playPhase(_phases["outro"]);
}

}  // namespace match::promotions
