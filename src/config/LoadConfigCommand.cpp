#include "config/LoadConfigCommand.h"

#include "config/JSONParser.h"

namespace match {
namespace {

LoadConfigCommand* latest = nullptr;

}  // namespace

LoadConfigCommand::LoadConfigCommand(rt::Ref<IDownloader> downloader, const BootstrapConfig& embedded)
    : _downloader(std::move(downloader)), _embedded(embedded) {
  latest = this;
}

LoadConfigCommand::~LoadConfigCommand() {
  if (latest == this) latest = nullptr;
}

LoadConfigCommand* LoadConfigCommand::instance() {
  return latest;
}

void LoadConfigCommand::execute() {
  newLoader().load("MasterConfig");
}

void LoadConfigCommand::loadLang(std::string_view locale) {
  newLoader().loadTextConfig(locale);
}

BootstrapConfigLoader& LoadConfigCommand::newLoader() {
  _loader = rt::make<BootstrapConfigLoader>(_downloader, _embedded);
  _loader->on<&LoadConfigCommand::onDataLoaded>(BoostrapConfigEvent::DATA_LOADED, *this);
  _loader->on<&LoadConfigCommand::onComplete>(BoostrapConfigEvent::COMPLETE, *this);
  return *_loader;
}

void LoadConfigCommand::onDataLoaded(rt::Event& event) {
  const auto& loaded = static_cast<const BoostrapConfigEvent&>(event);
  JSONParser::parse(loaded.name, loaded.text, loaded.file);
}

void LoadConfigCommand::onComplete() {
  // Its own send still runs.
  const rt::Ref<BootstrapConfigLoader> loader = std::move(_loader);
  complete();
}

}  // namespace match
