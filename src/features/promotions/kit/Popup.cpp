#include "features/promotions/kit/Popup.h"

#include <stdexcept>

#include "features/promotions/kit/Elements.h"

namespace match::popup {

void Popup::init() {
  if (_data["assets"].size() > MOST_ASSETS) throw std::invalid_argument("It has too many parts");
  if (_data["bgImg"]) {
    rt::Value look = rt::Value::object({{"url", _data["bgImg"]}, {"swf", _data["bgSwf"]}});
    for (const char* side : {"width", "height"}) look.set(side, _data[side]);
    _background = rt::make<Image>(look, _engine);
    expect(*_background);
  }
  for (const rt::Value& entry : _data["assets"].items()) {
    const rt::Ref<DynamicContent> part = build(entry);
    if (!part) continue;
    _parts.push_back(part);
    expect(*part);
  }
  if (_expected == 0) return finish();
  const std::vector<rt::Ref<DynamicContent>> parts = _parts;
  for (const rt::Ref<DynamicContent>& part : parts) part->init();
  if (_background) _background->init();
}

rt::Ref<DynamicContent> Popup::build(const rt::Value& entry) {
  const std::string& type = entry["type"].text();
  if (type == "text") return rt::make<Text>(entry, _engine);
  if (type == "image") return rt::make<Image>(entry, _engine);
  if (type == "timer") {
    const auto timer = rt::make<Timer>(entry, _engine);
    timer->on(TimerEvent::COMPLETE, *this, [this](rt::Event&) { dispatchEventWith(TimerEvent::COMPLETE); });
    return timer;
  }
  if (type != "button") return {};
  const auto button = rt::make<Button>(entry, _engine);
  button->on(ButtonEvent::CLICK, *this,
             [this](rt::Event& event) { dispatchEventWith(ButtonEvent::CLICK, false, event.data()); });
  return button;
}

void Popup::expect(DynamicContent& part) {
  ++_expected;
  part.on<&Popup::onReport>(PopupEvent::FINISHED, *this);
  part.on(PopupEvent::ERROR, *this, [this](rt::Event&) { fail(); });
}

void Popup::onReport() {
  if (++_reported != _expected) return;
  if (_background) addChild(_background);
  for (const rt::Ref<DynamicContent>& part : _parts) addChild(part);
  finish();
}

std::optional<int> Popup::getTimeLeft() const {
  for (const rt::Ref<DynamicContent>& part : _parts) {
    if (const auto* timer = dynamic_cast<const Timer*>(part.get())) return timer->getTimeLeft();
  }
  return {};
}

void Popup::onDispose() {
  for (const rt::Ref<DynamicContent>& part : _parts) part->dispose();
  if (_background) _background->dispose();
  DynamicContent::onDispose();
}

}  // namespace match::popup
