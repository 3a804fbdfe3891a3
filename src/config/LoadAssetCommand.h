#pragma once

#include <string_view>

#include "app/ICommand.h"
#include "config/JSONParser.h"

namespace match {

// Files from afar that are waiting to be fetched. Sends "dataLoaded" with {name, data} for each config among
// them and "allAssetsLoaded" at the end, at once when nothing waits.
class ResourceQueue : public rt::EventDispatcher {
 public:
  static constexpr std::string_view DATA_LOADED = "dataLoaded";
  static constexpr std::string_view ALL_ASSETS_LOADED = "allAssetsLoaded";
  virtual void load() = 0;
};

// The step that fetches what is queued and reads the configs among it.
class LoadAssetCommand : public ICommand {
 public:
  explicit LoadAssetCommand(rt::Ref<ResourceQueue> resources) : _resources(std::move(resources)) {}

  void execute() override {
    _resources->on<&LoadAssetCommand::onDataLoaded>(ResourceQueue::DATA_LOADED, *this);
    _resources->on<&LoadAssetCommand::onAllLoaded>(ResourceQueue::ALL_ASSETS_LOADED, *this);
    _resources->load();
  }

 private:
  void onDataLoaded(rt::Event&, const rt::Value& data) {
    JSONParser::parse(data["name"].text(), data["data"].text());
  }
  void onAllLoaded() {
    _resources->off<&LoadAssetCommand::onDataLoaded>(ResourceQueue::DATA_LOADED, *this);
    _resources->off<&LoadAssetCommand::onAllLoaded>(ResourceQueue::ALL_ASSETS_LOADED, *this);
    complete();
  }

  rt::Ref<ResourceQueue> _resources;
};

}  // namespace match
