#include "features/promotions/kit/Image.h"

#include <algorithm>
#include <cmath>

#include "app/MathUtil.h"
#include "features/promotions/popups/CachingPopupFactory.h"
#include "gs/GS.h"
#include "runtime/core/Numbers.h"
#include "ui/UiKit.h"

namespace match::popup {
namespace {

constexpr double LARGEST_NUMBER = 4096;

promotions::BasePopupFactory* pictures() {
  if (!gs::GS::isInitialized()) return nullptr;
  try {
    return dynamic_cast<promotions::BasePopupFactory*>(
        gs::GS::api().service<promotions::PopupFactory>().get());
  } catch (const gs::APIError&) {
    return nullptr;  // nobody offers anything here
  }
}

}  // namespace

double DynamicContent::number(const char* key) const {
  const double number = rt::toNumber(_data[key]);
  return _data[key] && std::isfinite(number) ? std::clamp(number, -LARGEST_NUMBER, LARGEST_NUMBER) : 0;
}

void DynamicContent::fit(rt::DisplayObject& content) const {
  if (const double width = number("width"); width > 0) content.setWidth(width);
  if (const double height = number("height"); height > 0) content.setHeight(height);
}

void Image::init() {
  place();
  const std::string& url = _data["url"].text();
  if (url.starts_with("http://") || url.starts_with("https://")) return load(url);
  // Descriptions come from outside, so they name no files.
  const rt::Ref<rt::Texture> own = url.empty() ? nullptr : UiKit::instance().assets.getTexture(url);
  own ? show(rt::make<rt::Image>(own)) : fail();
}

void Image::load(const std::string& url) {
  promotions::BasePopupFactory* cache = pictures();
  if (!cache) return fail();
  const auto take = [this, cache, url] {
    const auto found = cache->fileCache().find(url);
    if (found == cache->fileCache().end()) return false;
    const auto movie = rt::make<promotions::Movie>(found->second);
    promotions::Content::isMovie(url) ? show(rt::make<AnimatedClip>(movie, _data["swf"], _engine))
                                      : show(movie);
    return true;
  };
  if (take()) return;
  using Event = promotions::PopupEvent;
  const auto end = [this, cache, url, take](rt::Event& event) {
    if (event.data()["asset"] != url || std::exchange(_hasEnded, true)) return;
    const rt::Ref<Image> keep(this);
    if (event.type() == Event::ASSET_LOAD_FAILED || !take()) fail();
  };
  for (const Event::Name each : {Event::ASSET_LOADED, Event::ASSET_LOAD_FAILED}) cache->on(each, *this, end);
  cache->fetch(url);
}

void Image::show(rt::Ref<rt::DisplayObject> content) {
  addChild(content);
  fit(*content);
  finish();
}

// ---- Movies

AnimatedClip::AnimatedClip(rt::Ref<promotions::Movie> movie, const rt::Value& settings, rt::Engine& engine)
    : _movie(std::move(movie)), _settings(settings), _engine(engine) {}

void AnimatedClip::onCreated() {
  rt::Container::onCreated();
  addChild(_movie);
  if (!_settings) return _movie->play();
  constexpr double EVERY = 3;
  const double milliseconds = rt::toNumber(_settings["int"]);
  const double period = milliseconds > 0 ? milliseconds / 1000 : EVERY;
  on("addedToStage", *this, [this, period](rt::Event&) {
    _engine.timers.cancel(_timer);
    _timer = _engine.timers.every(period, *this, [this] { check(); });
  });
  on("removedFromStage", *this, [this](rt::Event&) { _engine.timers.cancel(std::exchange(_timer, 0)); });
  // Once each time; a slow game may pass its last frame by.
  _movie->on("enterFrame", *this, [this, before = 1](rt::Event&) mutable {
    const int frame = _movie->currentFrame();
    if (frame == _movie->totalFrames() || frame < before) _movie->gotoAndStop(1);
    before = _movie->currentFrame();
  });
}

void AnimatedClip::check() {
  constexpr double LIKELY = 0.8;
  const double chance = rt::toNumber(_settings["prob"]);
  if (_movie->currentFrame() == 1 && MathUtil::random(false) < (chance > 0 ? chance : LIKELY))
    _movie->gotoAndPlay(1);
}

}  // namespace match::popup
