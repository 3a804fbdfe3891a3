#include "dev/kvo/UncaughtErrorOverlay.h"

#include "runtime/core/Log.h"

namespace match::kvo {
namespace {

constexpr uint32_t TERMINAL_GREEN = 0x30FF30;

}  // namespace

// Measured in points, as the stage is: pixels would be tiny on a phone.
UncaughtErrorOverlay::UncaughtErrorOverlay(rt::Stage& stage)
    : _stage(stage),
      _backdrop(rt::make<rt::Quad>(1.0, 1.0, 0u)),
      _window(rt::make<rt::ScrollContainer>()),
      _log(rt::make<rt::Label>()),
      _button(rt::make<rt::Container>()) {
  setName("uncaughtErrors");
  setVisible(false);
  _backdrop->setAlpha(0.6);
  _log->field().setColor(TERMINAL_GREEN);
  _log->field().setFontSize(18);
  _log->setName("uncaughtErrorLog");
  _window->setHorizontalPolicy(rt::ScrollPolicy::off);
  _window->addChild(_log);
  const auto plate = rt::make<rt::Quad>(150.0, 75.0);
  plate->setAlpha(0.8);
  _button->setName("clearErrors");
  _button->addChild(plate);
  _button->addChild(rt::make<rt::TextField>(150.0, 75.0, "Clear", "", 24.0, 0u));
  for (const rt::Ref<rt::DisplayObject>& each :
       std::initializer_list<rt::Ref<rt::DisplayObject>>{_backdrop, _window, _button})
    addChild(each);
  _button->on("touch", *this, [this](rt::Event& event) {
    if (rt::Touch::tapped(event)) clear();
  });
  stage.on<&UncaughtErrorOverlay::fit>("resize", *this);

  // There is one listener only, and whoever reports crashes has to go on hearing of them.
  const rt::Weak<UncaughtErrorOverlay> self(this);
  rt::Failure::listener = [self, before = rt::Failure::listener](const rt::Failure& failure) {
    if (before) before(failure);
    if (self) self->onError(failure);
  };
}

void UncaughtErrorOverlay::onError(const rt::Failure& failure) {
  const std::string error =
      failure.error ? rt::join(failure.type, ": ", failure.error->what(), failure.stack) : failure.type;
  log("uncaughtError: %s", error);
}

void UncaughtErrorOverlay::append(const std::string& entry) {
  // An error may come with every frame, and the game has to go on below.
  constexpr size_t MOST = 30;
  _entries.push_back(entry);
  if (_entries.size() > MOST) _entries.pop_front();
  std::string text;
  for (const std::string& each : _entries) text += each;
  _log->setText(text);
  setVisible(true);
  fit();
}

void UncaughtErrorOverlay::clear() {
  _entries.clear();
  _log->setText("");
  setVisible(false);
}

void UncaughtErrorOverlay::fit() {
  const double width = _stage.stageWidth(), height = _stage.stageHeight();
  setScale(_stage.contentScale());
  _backdrop->setOwnSize(width, height);
  _window->setWidth(width);
  _window->setHeight(height);
  _log->setWidth(width);
  _button->setPosition(width - 200, height - 150);
}

}  // namespace match::kvo
