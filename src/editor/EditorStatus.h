#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace match {

// What the editor remembers while a level is tried, when there is no editor.
struct EditorStatus {
  // A level is being tried: whoever leaves it comes back to the editor.
  static inline bool testing = false;
  // Of the level that was open, its list and its edits that weren't saved; an event has levels of the same
  // ids.
  static inline std::string currentLevel;
  static inline std::string levelListFilter;
  static inline double levelListScrollPosition = 0;
  static inline bool flipFlag = false;
  static inline rt::Value unsavedLayers;
  static inline bool isUnsavedInEvent = false;
  // No level has been saved since all of them were last exported. That outlasts everything else.
  static inline bool isExported = true;

  static void reset() {
    testing = flipFlag = false;
    currentLevel.clear();
    levelListFilter.clear();
    unsavedLayers = {};
  }
};

}  // namespace match
