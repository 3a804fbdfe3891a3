/*
 * Connects the developer tools with the engine's stage. install puts one SceneDebug into the front
 * container, and its constructor makes the shortcut registry, the error overlay, two shortcuts
 * that write to the log, and the panel. The registry has to exist before the rest, because
 * Shortcuts::add does nothing without one.
 */
#include "dev/kvo/SceneDebug.h"

#include "dev/kvo/DisplayListUtils.h"
#include "ui/UiKit.h"

namespace match::kvo {

const rt::Class& SceneDebug::type() {
  static const rt::Class& type = rt::Class::define<SceneDebug>("match.SceneDebug", Container::type())
                                     .operation("install", [](const rt::Value::List&) {
                                       install();
                                       return rt::Value();
                                     });
  return type;
}
RT_CLASS(SceneDebug)

void SceneDebug::install() {
  rt::Engine& engine = UiKit::instance().engine;
  rt::Container& front = engine.stage->front();
  // Found by the name that the constructor sets, so a second call adds nothing.
  if (!front.child("sceneDebug")) front.addChild(rt::make<SceneDebug>(engine));
}

SceneDebug::SceneDebug(rt::Engine& engine) : _stage(*engine.stage), _shortcuts(rt::make<Shortcuts>(_stage)) {
  setName("sceneDebug");
  addChild(rt::make<UncaughtErrorOverlay>(_stage));
  const auto command = [](auto call) {
    return rt::Value::Function([call](const rt::Value::List&) {
      call();
      return rt::Value();
    });
  };
  Shortcuts::add({"^d", command([this] { DisplayListUtils::dumpTree(_stage); })});
  Shortcuts::add({"^p", command([this] { _stage.on<&SceneDebug::pinpoint>("touch", *this); })});
  _panel = rt::make<ShortcutPanel>(_stage, engine.timers);
}

void SceneDebug::pinpoint(rt::Event& event) {
  const auto* touch = event.data().instance<rt::Touch>();
  if (!touch || touch->phase() != rt::TouchPhase::began) return;
  // Taken off at the first touch that begins, so one press of the key tells about one touch.
  // Hovering and moves before it leave the listener in place.
  _stage.off<&SceneDebug::pinpoint>("touch", *this);
  DisplayListUtils::pinpoint(_stage, touch->position());
}

}  // namespace match::kvo
