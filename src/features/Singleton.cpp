#include "features/Singleton.h"

#include "app/OrvoTimer.h"
#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/InitGameConfig.h"
#include "config/JSONLoader.h"
#include "config/LocalizationUtil.h"

namespace match {
namespace {

constexpr std::string_view DESCRIPTOR = "data/configs/application.xml";

Singleton* current = nullptr;

}  // namespace

Singleton::Singleton(rt::Engine& engine, const BuildConfig& build)
    : _engine(engine),
      _embedded(engine.system.content),
      _build(build),
      _sounds(engine.system.content),
      _assets(rt::make<AssetManager>(engine.system.content, engine.timers, *_bus)),
      _loader(rt::make<FolderAssetLoader>(engine.system.content, *_assets)) {
  if (current) throw std::logic_error("Singleton enforce fail!");
  OrvoTimer::setClock(&engine.clock);
  FontsManager::maker = engine.system.device.maker();
  FontsManager::addFonts(engine.system.content);
  readSettings();
  if (!engine.system.content.exists("sounds"))
    rt::logWarning("there are no sounds in ", engine.system.content.path());
  Sounds::start({engine.sounds, _sounds, _setting, *_bus, *engine.stage, {}});
  Sounds::init();
  _assets->enqueueWithName("particles/megapex.xml", AssetManager::PARTICLES);
  _loader->enqueueFonts();
  current = this;
}

Singleton::~Singleton() {
  current = nullptr;
  Sounds::end();
  _assets->dispose();
  OrvoTimer::setClock(nullptr);
  ConfigsGetter::disposeConfigGetter();
}

Singleton& Singleton::instance() {
  if (!current) throw std::logic_error("the game hasn't been set up");
  return *current;
}

// Who we are, the device, the configs, and last the texts.
void Singleton::readSettings() {
  rt::System& system = _engine.system;
  const rt::Device& device = system.device;
  const std::vector<std::string> languages = device.languages();
  const std::string descriptor = system.content.read(DESCRIPTOR).value_or("");
  rt::ParseError error;
  if (!descriptor.empty() && !rt::parseXml(descriptor, &error)) rt::logError(error.at(DESCRIPTOR));
  GameConfig::loadConfigWithDescriptor(descriptor, device.maker());
  GameConfig::initPerformanceVariables(device.maker(), device.system());
  GameConfig::init(languages.empty() ? "" : languages.front());
  ConfigsGetter::initConfigGetter(std::make_unique<JSONLoader>(system.content));
  const auto downloader = rt::make<FileDownloader>(system.content, system.data, system.http);
  _configs = rt::make<LoadConfigCommand>(downloader, _embedded);
  _configUpdateManager = rt::make<ConfigUpdateManager>(downloader, _embedded, _engine.clock, device);
  _configs->execute();
  rt::make<InitGameConfig>(_engine.clock, device)->execute();
  LocalizationUtil::loadLocals();
}

void Singleton::load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready) {
  _loader->enqueuePermanentScenes(scenes);
  _loader->loadScenes(owner, std::move(ready));
}

}  // namespace match
