/*
 * Measures how long the builder takes to turn a description of forty nodes into display objects,
 * as an average over 500 builds. The engine, the shared pictures and the parsed description are
 * ready before the clock starts, so neither loading nor parsing counts.
 */
#include <filesystem>
#include <stdexcept>

#include "Bench.h"
#include "features/Singleton.h"
#include "runtime/core/Json.h"
#include "runtime/engine/Driver.h"

namespace bench {
namespace {

constexpr int buttonCount = 13, builds = 500;

// A root with thirteen buttons of three objects each: forty in all.
rt::Value fortyNodes() {
  constexpr const char* button = R"({"cls":"com.orvo.uicomponents.button.ContainerButton",
    "params":{"x":320,"y":60,"pivotX":120,"pivotY":44},"children":[
    {"cls":"rt.SlicedImage","constructorParams":[{"cls":"SlicedTexture","textureName":"generic_button_green"}],
     "params":{"width":240,"height":88}},
    {"cls":"rt.TextField","constructorParams":[{"value":200},{"value":60},{"value":""},
      {"value":"Headline_Size55_StrokeGray"},{"value":42},{"value":16777215}],
     "params":{"autoScale":true,"x":20,"y":8},"customParams":{"localizeKey":"keep_playing"}}]})";
  rt::Value children = rt::Value::list();
  // Parsed anew for each button, so that the list holds thirteen separate values.
  for (int i = 0; i < buttonCount; ++i) children.push(rt::parseJson(button));
  return rt::Value::object(
      {{"layout", rt::Value::object({{"cls", "rt.Container"}, {"children", children}})}});
}

}  // namespace

void popup() {
  const std::filesystem::path data = std::filesystem::temp_directory_path() / "velloran-bench";
  rt::Engine::Settings settings;
  settings.places.data = data.string();
  settings.isSimulated = true;
  rt::Engine engine(settings);
  match::Singleton singleton(engine);
  bool isReady = false;
  // The callback sets a local flag by reference, and the loop below moves the engine on until it
  // is set, for at most ten seconds of game time.
  singleton.load({"common"}, *engine.stage, [&] { isReady = true; });
  rt::Driver driver(engine, singleton.bus());
  for (int i = 0; i < 100 && !isReady; ++i) driver.wait(0.1);
  if (!isReady) throw std::runtime_error("the pictures can't be loaded; ./workshop builds them");

  match::UIBuilder& builder = match::UiKit::instance().uiBuilder();
  const rt::Value document = fortyNodes();
  const double start = now();
  for (int i = 0; i < builds; ++i) {
    const rt::Ref<rt::DisplayObject> built = builder.create(document);
    // Part of the measured time, and it keeps 500 popups from piling up.
    built->dispose();
  }
  // Seconds for the whole loop become milliseconds for one build: half a second in all would be 1
  // ms each.
  say("a popup of 40 nodes is built in", 1000 * (now() - start) / builds, "ms");
}

}  // namespace bench
