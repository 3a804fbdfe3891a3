#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "config/ObjectDefDictionary.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

// The named configs of the game, each under a fixed name for the whole run. A manager reads its settings
// here:
//
//   const rt::Value& bank = ModelManager::instance().data(ModelManager::PIGGY_BANK_CONFIG);
//
// What no file has told reads as absent, so every reader has a sound default at hand.
class ModelManager {
 public:
  using Name = std::string_view;
#define MODEL(constant, name, mode) static constexpr Name constant = name;
#include "config/Models.def"

  static ModelManager& instance();

  // None for an unknown name.
  ObjectDefDictionary* getModel(Name name) const;
  const rt::Value& data(Name name) const;

  // A name that is taken keeps its old model unless `replaceExisting` says otherwise.
  void addModel(Name name, rt::Ref<ObjectDefDictionary> model, bool replaceExisting = false);
  // std::logic_error for a name that was never added.
  void setModel(Name name, rt::Ref<ObjectDefDictionary> model);
  void removeModel(Name name);
  // Leaves alone the configs that only ever add.
  void clearConfig(Name name);

  // Names that designers gave to kinds of objects, and back; `list` 1 or 2.
  std::string getDisplayName(std::string_view codeName, int list = 1) const;
  std::string getCodeName(std::string_view displayName, int list = 1) const;
  // What the board counts at its start; copies of the chosen entries, or the list itself without a choice.
  rt::Value getExtractedObjectCountList(const rt::Value& objectTypes = {}) const;

 private:
  ModelManager();

  std::map<std::string, rt::Ref<ObjectDefDictionary>, std::less<>> _models;
};

}  // namespace match
