/*
 * Sets up what the game needs before a scene can be shown: clock, configuration, language, fonts,
 * sounds and the asset loader, and takes it down again. Clock, sounds and configuration are
 * reached through static functions, so two shops alive at once would share them, and the first to
 * go would take them from the other.
 */
#include "view/Shop.h"

#include "app/OrvoTimer.h"
#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "config/JSONLoader.h"
#include "config/LoadConfigCommand.h"
#include "config/LocalizationUtil.h"

namespace match {

// Members are initialised in the order of their declaration, so _bus has to be declared before
// _assets, which is given *_bus, and _assets before _loader.
Shop::Shop(rt::Engine& engine)
    : _engine(engine),
      _embedded(engine.system.content),
      _sounds(engine.system.content),
      _assets(rt::make<AssetManager>(engine.system.content, engine.timers, *_bus)),
      _loader(rt::make<FolderAssetLoader>(engine.system.content, *_assets)) {
  OrvoTimer::setClock(&engine.clock);
  readConfigs();
  FontsManager::addFonts(engine.system.content);
  Sounds::start({engine.sounds, _sounds, _setting, *_bus, *engine.stage, {}});
  Sounds::init();
  _assets->enqueueWithName("particles/megapex.xml", AssetManager::PARTICLES);
}

Shop::~Shop() {
  // The destructor's body runs before members are destroyed, so the sounds end while the bus and
  // settings handed to them still exist.
  Sounds::end();
  _assets->dispose();
  // The pointer leads into the engine, which may go next.
  OrvoTimer::setClock(nullptr);
  ConfigsGetter::disposeConfigGetter();
}

void Shop::readConfigs() {
  ConfigsGetter::initConfigGetter(std::make_unique<JSONLoader>(_engine.system.content));
  auto downloader = rt::make<FileDownloader>(_engine.system.content, _engine.system.data, _engine.system.http);
  auto load = rt::make<LoadConfigCommand>(downloader, _embedded);
  load->execute();
  const std::vector<std::string> languages = _engine.system.device.languages();
  // With an empty list deviceLanguage keeps what it held.
  if (!languages.empty()) LocalizationUtil::deviceLanguage = languages.front();
  load->loadLang(LocalizationUtil::mapLanguageAndLocale());
}

void Shop::load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready) {
  // loadScenes() is given no names, so the scenes have to be queued first.
  _loader->enqueuePermanentScenes(scenes);
  _loader->loadScenes(owner, std::move(ready));
}

}  // namespace match
