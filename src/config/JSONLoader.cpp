/*
 * Finds JSON configs by name and hands them out from a cache. The constructor only lists the
 * folders and notes paths; getConfig reads a file at the first request and answers later ones from
 * memory. ConfigsGetter owns the single loader, so initConfigGetter must come before getConfig,
 * and disposeConfigGetter before another init.
 */
#include "config/JSONLoader.h"

#include <memory>
#include <stdexcept>

#include "runtime/core/Class.h"

namespace match {
namespace {

constexpr std::string_view FOLDERS[] = {"data/configs", "data/configs/LevelsConfig/EpisodeConfig",
                                        "data/configs/LevelsConfig/LevelsConfig"};

}  // namespace

JSONLoader::JSONLoader(const rt::Folder& content) : _content(content) {
  for (std::string_view folder : FOLDERS) {
    for (const std::string& file : _content.list(folder)) {
      if (file.ends_with('/')) continue;
      // "level7.v2.json" gets the name "level7"; emplace keeps the first entry, so an earlier
      // folder wins.
      _files.emplace(file.substr(0, file.find('.')), std::string(folder).append("/").append(file));
    }
  }
}

const rt::Value& JSONLoader::getConfig(std::string_view name) {
  static const rt::Value none;
  if (const auto known = _configs.find(name); known != _configs.end()) return known->second;
  const auto file = _files.find(name);
  if (file == _files.end()) return none;
  rt::Value config = _content.readJson(file->second);
  if (const std::string& className = config["className"].text(); !className.empty()) {
    const rt::Class* type = rt::Class::find(className);
    if (type && type->canCreate()) config = type->create({config["data"]});
  }
  // A failed read is kept too and not tried again. Map nodes don't move, so references given out
  // earlier stay valid.
  return _configs.emplace(std::string(name), std::move(config)).first->second;
}

void ConfigsGetter::initConfigGetter(std::unique_ptr<JSONLoader> loader) {
  if (_loader) throw std::logic_error("ConfigsGetter already initialized");
  _loader = std::move(loader);
}

const rt::Value& ConfigsGetter::getConfig(std::string_view name) {
  if (!_loader) throw std::logic_error("ConfigsGetter not initialized");
  return _loader->getConfig(name);
}

// Ends the life of the values that getConfig has returned by reference.
void ConfigsGetter::disposeConfigGetter() {
  _loader = nullptr;
}

}  // namespace match
