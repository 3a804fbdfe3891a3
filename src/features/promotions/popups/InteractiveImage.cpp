/*
 * Keeps a movie closed on its first frame or open and playing, and turns touches into an opening
 * or a click. onCreated picks what calls activate; deactivate comes from a timer or the button.
 * setOpen changes the flag, the movie's touches and the strip together, so that they agree.
 */
#include "features/promotions/popups/InteractiveImage.h"

#include <stdexcept>

#include "features/promotions/Popup.h"
#include "runtime/stage/Touch.h"

namespace match::promotions {

InteractiveImage::InteractiveImage(const rt::Value& data, const AssetServices& services)
    : _data(data), _system(services.system) {
  const std::string& url = data["url"].text();
  if (url.empty()) throw std::invalid_argument("Missing url for asset");
  const auto content = services.contents.find(url);
  if (content == services.contents.end()) throw std::invalid_argument("Mising file for url " + url);
  if (!Content::isMovie(url)) throw std::invalid_argument("The movie at " + url + " cannot be loaded");
  _movie = rt::make<Movie>(content->second);
  if (data["deactivateBtn"]) _deactivate = rt::make<Button>(data["deactivateBtn"], services);
}

void InteractiveImage::onCreated() {
  Asset::onCreated();
  setPosition(_data["x"].number(), _data["y"].number());
  _movie->gotoAndStop(1);
  addChild(_movie);
  const double height = _data["inactiveHeight"].number();
  _strip = rt::make<rt::Quad>(_data["inactiveWidth"].number(), height, 0u);
  // At the bottom of the open area: with an active height of 400 and an inactive one of 50 it
  // starts at 350.
  _strip->setY(_data["activeHeight"].number() - height);
  _strip->setAlpha(0);
  addChild(_strip);
  setOpen(false);
  on<&InteractiveImage::onTouch>("touch", *this);
  for (const PopupEvent::Name click : {PopupEvent::BUTTON_CLICK, PopupEvent::TRANSITION_BUTTON_CLICK})
    if (_deactivate) _deactivate->on<&InteractiveImage::deactivate>(click, *this);
  // Types other than "time" and "click", or none, open it at once.
  const rt::Value& type = _data["activateType"];
  if (type == "time")
    _system->setTimeout(*this, _data["activateTime"].number(), [this] { activate(); });
  else if (type == "click")
    _waitsForClick = true;
  else
    activate();
}

void InteractiveImage::activate() {
  // It opens once: after deactivate, _wasActive stays set and later calls do nothing.
  if (std::exchange(_wasActive, true)) return;
  setOpen(true);
  _waitsForClick = false;
  if (_data["deactivateTime"])
    _system->setTimeout(*this, _data["deactivateTime"].number(), [this] { deactivate(); });
  if (_deactivate) addChild(_deactivate);
  _movie->play();
}

void InteractiveImage::setOpen(bool is) {
  _isActive = is;
  _movie->setTouchable(is);
  _strip->setVisible(!is);
}

void InteractiveImage::deactivate() {
  // Timer and button may both get here; the second finds it closed.
  if (!_isActive) return;
  setOpen(false);
  if (_deactivate) _deactivate->removeFromParent();
  _movie->gotoAndStop(1);
}

void InteractiveImage::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *this);
  // A tap on the button is left to deactivate.
  if (!touch || touch->phase() != rt::TouchPhase::began ||
      (_deactivate && rt::Touch::on(event, *_deactivate)))
    return;
  if (_waitsForClick) return activate();
  // Once closed again, a "click" movie no longer reports taps; the others do, closed or open.
  if (_isActive || _data["activateType"] != "click")
    dispatchEventWith(PopupEvent::BUTTON_CLICK, false, rt::Value::object({{"id", _data["id"]}}));
}

}  // namespace match::promotions
