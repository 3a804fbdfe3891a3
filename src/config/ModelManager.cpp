/*
 * Keeps one dictionary per config name in a map that the constructor fills from the table in
 * Models.def, when the single manager is first asked for. Readers go through data(), which answers
 * an unknown name with an empty value instead of a null pointer; the name and object count lookups
 * read the level edit template that way. Adding, setting and removing change which dictionary a
 * name leads to, while clearConfig empties one in place.
 */
#include "config/ModelManager.h"

#include <stdexcept>

#include "app/Logging.h"

namespace match {
namespace {

constexpr struct {
  ModelManager::Name name;
  ObjectDefDictionary::Mode mode;
} MODELS[] = {
#define MODEL(constant, name, mode) {name, ObjectDefDictionary::Mode::mode},
#include "config/Models.def"
};

}  // namespace

ModelManager& ModelManager::instance() {
  static ModelManager manager;
  return manager;
}

ModelManager::ModelManager() {
  for (const auto& [name, mode] : MODELS) addModel(name, rt::make<ObjectDefDictionary>(mode));
}

ObjectDefDictionary* ModelManager::getModel(Name name) const {
  auto model = _models.find(name);
  return model == _models.end() ? nullptr : model->second.get();
}

const rt::Value& ModelManager::data(Name name) const {
  // Static, because the caller gets a reference that must outlive this call.
  static const rt::Value none;
  const ObjectDefDictionary* model = getModel(name);
  return model ? model->objects() : none;
}

void ModelManager::addModel(Name name, rt::Ref<ObjectDefDictionary> model, bool replaceExisting) {
  // The model goes in as a copy, so it's still whole for the move below when the name turns out to
  // be taken.
  auto [place, added] = _models.try_emplace(std::string(name), model);
  if (added) return;
  if (replaceExisting)
    place->second = std::move(model);
  else
    Logging::logToKibana({rt::join("Trying to add ", name, " without replacing the older one.")});
}

void ModelManager::setModel(Name name, rt::Ref<ObjectDefDictionary> model) {
  auto place = _models.find(name);
  if (place == _models.end()) throw std::logic_error("Models need to be added first.");
  place->second = std::move(model);
}

void ModelManager::removeModel(Name name) {
  if (auto place = _models.find(name); place != _models.end()) _models.erase(place);
}

void ModelManager::clearConfig(Name name) {
  ObjectDefDictionary* model = getModel(name);
  if (model && model->mode() == ObjectDefDictionary::Mode::REPLACES) model->clear();
}

std::string ModelManager::getDisplayName(std::string_view codeName, int list) const {
  // Only 2 picks the second list; any other number reads the first.
  const std::string& name =
      data(LEVEL_EDIT_TEMPLATE)[list == 2 ? "rename_list_2" : "rename_list"][codeName].text();
  return name.empty() ? std::string(codeName) : name;
}

std::string ModelManager::getCodeName(std::string_view displayName, int list) const {
  // Searches from the start, as the list is keyed by code name. If two codes share a display name,
  // the first one met wins, and a name that isn't listed comes back unchanged.
  for (const auto& [code, name] :
       data(LEVEL_EDIT_TEMPLATE)[list == 2 ? "rename_list_2" : "rename_list"].members()) {
    if (name.text() == displayName) return code;
  }
  return std::string(displayName);
}

rt::Value ModelManager::getExtractedObjectCountList(const rt::Value& objectTypes) const {
  const rt::Value& all = data(LEVEL_EDIT_TEMPLATE)["object_count_list"]["data"];
  if (objectTypes.isNone()) return all;
  rt::Value chosen = rt::Value::list();
  for (const rt::Value& entry : all.items()) {
    if (objectTypes.has(entry["type"].text())) chosen.push(entry.clone());
  }
  return chosen;
}

}  // namespace match
