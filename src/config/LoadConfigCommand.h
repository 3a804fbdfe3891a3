#pragma once

#include <string_view>

#include "app/ICommand.h"
#include "config/BootstrapConfigLoader.h"

namespace match {

// The step that fills all named configs from the master config, at the start and whenever the server's config
// has changed. The latest one also brings the texts of a language.
class LoadConfigCommand : public ICommand {
 public:
  LoadConfigCommand(rt::Ref<IDownloader> downloader, const BootstrapConfig& embedded);
  ~LoadConfigCommand() override;
  // The latest that is still there; none before the first.
  static LoadConfigCommand* instance();

  void execute() override;
  void loadLang(std::string_view locale);

 private:
  rt::Ref<BootstrapConfigLoader> newLoader();
  void onDataLoaded(rt::Event& event);
  void onComplete();

  rt::Ref<IDownloader> _downloader;
  const BootstrapConfig& _embedded;
  rt::Ref<BootstrapConfigLoader> _loader;
};

}  // namespace match
