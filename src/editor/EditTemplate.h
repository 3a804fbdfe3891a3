#pragma once

#include "config/ModelManager.h"

namespace match {

// All that the editor offers: its tools, and what new levels, rows and spawners begin with.
inline const rt::Value& editTemplate() {
  return ModelManager::instance().data(ModelManager::LEVEL_EDIT_TEMPLATE);
}

}  // namespace match
