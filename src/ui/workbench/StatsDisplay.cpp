#include "ui/workbench/StatsDisplay.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Log.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

constexpr const char* NAME = "stats";
constexpr std::string_view HORIZONTAL[] = {"left", "center", "right"},
                           VERTICAL[] = {"top", "center", "bottom"};
constexpr int LARGEST_SCALE = 3;
constexpr double EVERY = 0.5, MEGABYTE = 1 << 20;

// How far along its way a word stands; at the beginning for any other.
template <size_t N>
size_t placeOf(const std::string_view (&words)[N], std::string_view word) {
  const auto found = std::find(std::begin(words), std::end(words), word);
  return found == std::end(words) ? 0 : static_cast<size_t>(found - words);
}

}  // namespace

StatsDisplay* StatsDisplay::of(const rt::Engine& engine) {
  return engine.stage->front().child<StatsDisplay>(NAME);
}

void StatsDisplay::show(rt::Engine& engine, std::string_view horizontalAlign, std::string_view verticalAlign,
                        int scale) {
  StatsDisplay* stats = of(engine);
  if (!stats) {
    const auto created = rt::make<StatsDisplay>(engine);
    engine.stage->front().addChild(created);
    stats = created.get();
  }
  stats->_horizontal = HORIZONTAL[placeOf(HORIZONTAL, horizontalAlign)];
  stats->_vertical = VERTICAL[placeOf(VERTICAL, verticalAlign)];
  stats->_size = std::clamp(scale, 1, LARGEST_SCALE);
  stats->place();
}

void StatsDisplay::hide(const rt::Engine& engine) {
  if (StatsDisplay* stats = of(engine)) stats->removeFromParent(true);
}

void StatsDisplay::toggle(rt::Engine& engine) {
  of(engine) ? hide(engine) : show(engine);
}

void StatsDisplay::moveOn(rt::Engine& engine) {
  const StatsDisplay* stats = of(engine);
  if (!stats) return;
  const size_t next =
      (placeOf(VERTICAL, stats->_vertical) * 3 + placeOf(HORIZONTAL, stats->_horizontal) + 1) % 9;
  show(engine, HORIZONTAL[next % 3], VERTICAL[next / 3], stats->_size);
}

void StatsDisplay::grow(rt::Engine& engine) {
  const StatsDisplay* stats = of(engine);
  if (!stats) return rt::logWarning("Toggle stats size pressed but no stats shown");
  show(engine, stats->_horizontal, stats->_vertical, stats->_size % LARGEST_SCALE + 1);
}

StatsDisplay::StatsDisplay(rt::Engine& engine) : _engine(engine) {
  setName(NAME);
  setTouchable(false);
}

void StatsDisplay::onCreated() {
  rt::Container::onCreated();
  _paper->setAlpha(0.6);
  addChild(_paper);
  _text->setPosition(4, 0);
  _text->setHAlign("left");
  _text->setColor(0xFFFFFF);
  _text->setFontSize(11);
  _text->setText("FPS\nMEM\nDRW");
  addChild(_text);
  _engine.stage->on<&StatsDisplay::onEnterFrame>("enterFrame", *this);
  _engine.stage->on<&StatsDisplay::place>("resize", *this);
}

void StatsDisplay::place() {
  setScale(_size);
  const rt::Window& window = *_engine.window;
  setPosition(placeOf(HORIZONTAL, _horizontal) / 2.0 * (window.pixelWidth() - 72 * _size),
              placeOf(VERTICAL, _vertical) / 2.0 * (window.pixelHeight() - 42 * _size));
}

// It lies over the rest, so by now all of that has been collected.
void StatsDisplay::draw(rt::Painter& painter) {
  _calls = 0;
  const rt::Recording& recording = painter.recording();
  for (int i = 0; i < recording.layerCount; ++i)
    _calls += static_cast<int>(recording.layers[static_cast<size_t>(i)].batches.size());
  rt::Container::draw(painter);
}

void StatsDisplay::onEnterFrame(rt::Event& event) {
  ++_frames;
  _seconds += event.data().number();
  if (_seconds < EVERY) return;
  _text->setText(rt::join("FPS ", std::round(_frames / _seconds), "\nMEM ",
                          std::round(_engine.system.device.memoryUsed() / MEGABYTE), "\nDRW ", _calls));
  _frames = 0;
  _seconds = 0;
}

}  // namespace match
