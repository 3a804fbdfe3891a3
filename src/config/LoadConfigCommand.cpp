/*
 * Runs the loading of configs and language texts and feeds each file that arrives to JSONParser.
 * execute and loadLang each make a loader of their own, but both kinds report to onDataLoaded.
 * Commands register themselves in `living`, through which instance finds the newest.
 */
#include "config/LoadConfigCommand.h"

#include <vector>

#include "config/JSONParser.h"

namespace match {
namespace {

std::vector<LoadConfigCommand*> living;

}  // namespace

LoadConfigCommand::LoadConfigCommand(rt::Ref<IDownloader> downloader, const BootstrapConfig& embedded)
    : _downloader(std::move(downloader)), _embedded(embedded) {
  living.push_back(this);
}

LoadConfigCommand::~LoadConfigCommand() {
  std::erase(living, this);
}

LoadConfigCommand* LoadConfigCommand::instance() {
  // When the newest is destroyed, the one made before it takes over again.
  return living.empty() ? nullptr : living.back();
}

void LoadConfigCommand::execute() {
  _loader = newLoader();
  // Only this loader reports its end, so loadLang doesn't complete the step.
  _loader->on<&LoadConfigCommand::onComplete>(BoostrapConfigEvent::COMPLETE, *this);
  _loader->load("MasterConfig");
}

void LoadConfigCommand::loadLang(std::string_view locale) {
  // Comes with the app, so it is there at once; the configs may still be on their way.
  newLoader()->loadTextConfig(locale);
}

rt::Ref<BootstrapConfigLoader> LoadConfigCommand::newLoader() {
  const rt::Ref<BootstrapConfigLoader> loader = rt::make<BootstrapConfigLoader>(_downloader, _embedded);
  loader->on<&LoadConfigCommand::onDataLoaded>(BoostrapConfigEvent::DATA_LOADED, *this);
  return loader;
}

void LoadConfigCommand::onDataLoaded(rt::Event& event) {
  const auto& loaded = static_cast<const BoostrapConfigEvent&>(event);
  JSONParser::parse(loaded.name, loaded.text, loaded.file);
}

void LoadConfigCommand::onComplete() {
  // Its own send still runs.
  const rt::Ref<BootstrapConfigLoader> loader = std::move(_loader);
  // `_loader` is empty by now, so a listener that executes the step again can fill it without
  // losing the new loader here.
  complete();
}

}  // namespace match
