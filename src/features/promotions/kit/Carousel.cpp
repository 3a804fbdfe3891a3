#include "features/promotions/kit/Carousel.h"

#include <stdexcept>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match::popup {

void Carousel::init() {
  const rt::Value &own = _data["carousel"], &events = _data["events"];
  if (!own["bgImg"] || events.size() == 0) return fail();
  if (events.size() > MOST_PAGES) throw std::invalid_argument("It has too many pages");
  _background = rt::make<Image>(
      rt::Value::object({{"url", own["bgImg"]}, {"width", _data["width"]}, {"height", _data["height"]}}),
      _engine);
  expect(*_background);
  addButton("close", [this] { tell(CarouselEvent::CLICK, "close", nullptr); });
  for (const rt::Value& event : events.items()) addPage(event);
  const bool hasMore = events.size() > 1;
  if (hasMore && own["pageCount"]) {
    rt::Value look = own["pageCount"];
    look.set("text", rt::join("? of ", events.size()));
    _pageCount = rt::make<Text>(look, _engine);
    _pageCount->init();
  }
  if (hasMore) {
    addButton("leftArrow", [this] { turn(-1); });
    addButton("rightArrow", [this] { turn(1); });
  }
  const auto buttons = _buttons;
  buttons[0]->init();
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i].popup->init();
  for (size_t i = 1; i < buttons.size(); ++i) buttons[i]->init();
  _background->init();
}

rt::Ref<Button> Carousel::addButton(const char* key, std::function<void()> pressed) {
  const rt::Value& look = _data["carousel"][key];
  if (!look.isObject()) throw std::invalid_argument(rt::join("the carousel has no ", key));
  const auto button = rt::make<Button>(look, _engine);
  button->setName(key);
  button->on(ButtonEvent::CLICK, *this, [pressed = std::move(pressed)](rt::Event&) { pressed(); });
  expect(*button);
  _buttons.push_back(button);
  return button;
}

void Carousel::addPage(const rt::Value& event) {
  if (!event["popup"].isObject()) throw std::invalid_argument("a page without a popup");
  const auto popup = rt::make<Popup>(event["popup"], _engine);
  popup->on(ButtonEvent::CLICK, *this,
            [this, event](rt::Event& click) { tell(CarouselEvent::CLICK, click.data()["id"], event); });
  popup->on(TimerEvent::COMPLETE, *this,
            [this, event](rt::Event&) { tell(CarouselEvent::TIMER_COMPLETE, nullptr, event); });
  expect(*popup);
  _pages.push_back({popup, event});
}

void Carousel::expect(DynamicContent& part) {
  ++_expected;
  part.on<&Carousel::onReport>(PopupEvent::FINISHED, *this);
  part.on(PopupEvent::ERROR, *this, [this](rt::Event&) { fail(); });
}

void Carousel::onReport() {
  if (++_reported != _expected) return;
  addChild(_background);
  addChild(_buttons[0]);
  if (_pageCount) addChild(_pageCount);
  for (size_t i = 1; i < _buttons.size(); ++i) addChild(_buttons[i]);
  show(0);
  finish();
}

void Carousel::turn(int by) {
  show((_page + _pages.size() + by) % _pages.size());
}

// It fills its place, whatever its own size is.
void Carousel::show(size_t page) {
  _pages[_page].popup->removeFromParent();
  _page = page;
  if (_pageCount) _pageCount->setText(rt::join(page + 1, " of ", _pages.size()));
  Popup& popup = *_pages[page].popup;
  const rt::Value& place = _data["carousel"]["popup"];
  addChild(rt::Ref<Popup>(&popup));
  popup.setPosition(rt::toNumber(place["x"]), rt::toNumber(place["y"]));
  if (place["width"]) popup.setWidth(rt::toNumber(place["width"]));
  if (place["height"]) popup.setHeight(rt::toNumber(place["height"]));
}

void Carousel::tell(std::string_view what, const rt::Value& id, const rt::Value& event) {
  dispatchEventWith(what, false, rt::Value::object({{"id", id}, {"event", event}}));
}

rt::Value Carousel::getTimeLeft() const {
  rt::Value all = rt::Value::list();
  for (const Page& page : _pages) {
    if (const auto left = page.popup->getTimeLeft())
      all.push(rt::Value::object({{"event", page.event}, {"timeLeft", *left}}));
  }
  return all.size() > 0 ? all : rt::Value(nullptr);
}

void Carousel::onDispose() {
  for (const Page& page : _pages) page.popup->dispose();
  for (const rt::Ref<DynamicContent>& button : _buttons) button->dispose();
  if (_pageCount) _pageCount->dispose();
  DynamicContent::onDispose();
}

}  // namespace match::popup
