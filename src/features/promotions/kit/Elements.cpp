#include "features/promotions/kit/Elements.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/stage/Shape.h"

namespace match::popup {
namespace {

constexpr double ROUND_CORNER = 7.5;

uint32_t colorOf(const rt::Value& number) {
  return static_cast<uint32_t>(rt::toInt(rt::toNumber(number))) & 0xFFFFFF;
}

std::string twoDigits(int number) {
  return (number < 10 ? "0" : "") + std::to_string(number);
}

// Adds the picture below everything else before it goes on.
template <class Next>
void addBackground(DynamicContent& owner, const rt::Value& data, rt::Engine& engine, const Next& next) {
  const auto picture = rt::make<Image>(
      rt::Value::object({{"url", data["bgImg"]}, {"width", data["width"]}, {"height", data["height"]}}),
      engine);
  picture->on(PopupEvent::FINISHED, owner, [&owner, picture = picture.get(), next](rt::Event&) {
    owner.addChildAt(picture, 0);
    next();
  });
  picture->on(PopupEvent::ERROR, owner, [&owner](rt::Event&) { owner.dispatchEventWith(PopupEvent::ERROR); });
  // Until it has said how it ended.
  owner.on(PopupEvent::FINISHED, *picture, [picture](rt::Event&) {});
  picture->init();
}

}  // namespace

// ---- Text

void Text::init() {
  place();
  if (!_data["text"].isText()) throw std::invalid_argument("a text without words");
  setRotation(number("rotation") * std::numbers::pi / 180);
  rt::Value look = rt::Value::object();
  for (const char* key : {"text", "width", "height", "format", "outline"}) look.set(key, _data[key]);
  // That it's there is enough.
  if (const rt::Value& shadow = _data["shadow"]; !shadow.isNone())
    look.set("shadow", shadow.isObject() ? shadow : rt::Value::object());
  _words = rt::make<promotions::Text>(look);
  const auto show = [this] {
    addChild(_words);
    finish();
  };
  if (_data["bgImg"]) return addBackground(*this, _data, _engine, show);
  if (_data["bgColor"])
    addChild(rt::make<rt::Quad>(number("width"), number("height"), colorOf(_data["bgColor"])));
  show();
}

// ---- Button

class Button::Press : public rt::Button {
 public:
  explicit Press(popup::Button& owner) : _owner(owner) {}
  void setState(const std::string& state) override {
    rt::Button::setState(state);
    _owner.show(state);
  }

 private:
  popup::Button& _owner;
};

void Button::init() {
  place();
  _press = rt::make<Press>(*this);
  _press->setName(rt::toText(_data["id"]));
  _press->on("triggered", *this, [this](rt::Event&) {
    const rt::Value& id = _data["id"];
    dispatchEventWith(ButtonEvent::CLICK, false, rt::Value::object({{"id", id ? id : rt::Value(nullptr)}}));
  });
  addChild(_press);
  if (_data["url"]) {
    load(OVER, "overUrl");
    load(HIT, "hitUrl");
    return load(NORMAL, "url");
  }
  if (!_data["alt"]) return fail();
  draw(_data["alt"]);
  finish();
}

void Button::load(Face face, const char* key) {
  if (!_data[key]) return;
  const auto picture = rt::make<Image>(rt::Value::object({{"url", _data[key]},
                                                          {"width", _data["width"]},
                                                          {"height", _data["height"]},
                                                          {"swf", _data["swf"]}}),
                                       _engine);
  _faces[face] = picture;
  picture->setVisible(false);
  picture->on(PopupEvent::FINISHED, *this, [this, face, picture = picture.get()](rt::Event&) {
    _press->addChild(picture);
    if (face == HIT) _press->setScaleWhenDown(1);
    show(_press->state());
    if (face == NORMAL) finish();
  });
  picture->on(PopupEvent::ERROR, *this, [this, face](rt::Event&) {
    if (face == NORMAL) return fail();
    _faces[face] = nullptr;
  });
  picture->init();
}

void Button::draw(const rt::Value& look) {
  const auto shape = rt::make<rt::Shape>(number("width"), number("height"),
                                         look["shape"] == "roundRect" ? ROUND_CORNER : 0.0);
  shape->setFill(colorOf(look["color"]), 1);
  _press->addChild(shape);
  const auto words = rt::make<Text>(look["text"], _engine);
  words->setTouchable(false);
  words->init();
  _press->addChild(words);
}

// A face that hasn't come yet is none.
void Button::show(const std::string& state) {
  const Face wanted = state == "over" ? OVER : state == "down" ? HIT : NORMAL;
  const auto isThere = [this](Face face) { return _faces[face] && _faces[face]->parent(); };
  const Face shown = isThere(wanted) ? wanted : NORMAL;
  for (const Face face : {NORMAL, OVER, HIT})
    if (_faces[face]) _faces[face]->setVisible(face == shown);
}

// ---- Timer

void Timer::init() {
  on<&Timer::start>("addedToStage", *this);
  on<&Timer::stop>("removedFromStage", *this);
  place();
  const auto show = [this] {
    addTexts();
    finish();
  };
  _data["bgImg"] ? addBackground(*this, _data, _engine, show) : show();
}

void Timer::addTexts() {
  if (rt::Value shared = _data["shared"]; shared) {
    for (const char* side : {"width", "height"}) shared.set(side, _data[side]);
    _shared = addText("shared");
    return;
  }
  _hour = addText("hour");
  _minute = addText("minute");
  _second = addText("second");
}

rt::Ref<Text> Timer::addText(const char* key) {
  rt::Value look = _data[key];
  if (!look) return {};
  look.set("text", "");
  const auto text = rt::make<Text>(look, _engine);
  text->init();
  addChild(text);
  return text;
}

void Timer::onDispose() {
  stop();
  DynamicContent::onDispose();
}

double Timer::now() const {
  return std::ceil(static_cast<double>(_engine.clock.epochMilliseconds()) / 1000);
}

int Timer::getTimeLeft() const {
  const rt::Value& stopped = _data["stopTimestamp"];
  const double away = stopped ? now() - stopped.number() : 0;
  return std::max(0, rt::toInt(rt::toNumber(_data["time"]) - away));
}

void Timer::start() {
  if (std::exchange(_isRunning, true)) return;
  if (_data.has("stopTimestamp")) {
    _data.set("time", getTimeLeft());
    _data.remove("stopTimestamp");
  }
  _ticks = _engine.timers.every(1, *this, [this] { tick(); });
  tick();
}

void Timer::stop() {
  if (!std::exchange(_isRunning, false)) return;
  _data.set("stopTimestamp", now());
  _engine.timers.cancel(std::exchange(_ticks, 0));
}

void Timer::tick() {
  const int time = rt::toInt(rt::toNumber(_data["time"]));
  if (time > 0) {
    showTime(time);
    _data.set("time", time - 1);
    return;
  }
  _engine.timers.cancel(std::exchange(_ticks, 0));
  dispatchEventWith(TimerEvent::COMPLETE);
}

void Timer::showTime(int time) {
  const int hours = time / 3600, minutes = time / 60 % 60, seconds = time % 60;
  if (_shared) {
    const std::string rest = twoDigits(minutes) + ":" + twoDigits(seconds);
    _shared->setText(_data["shared"]["hideHours"] ? rest : rt::join(hours, ":", rest));
  }
  if (_hour) _hour->setText(std::to_string(hours));
  if (_minute) _minute->setText(twoDigits(_hour ? minutes : time / 60));
  if (_second) _second->setText(_hour || _minute ? twoDigits(seconds) : std::to_string(time));
}

}  // namespace match::popup
