#pragma once

#include <string>

#include "model/GameObject.h"
#include "model/level/LevelRequirementDef.h"

namespace match {

// The textures that pieces and goals of the first levels show; empty for what isn't seen.
std::string pictureOf(const GameObject& piece);
std::string pictureOf(const LevelRequirementDef& goal);

}  // namespace match
