#pragma once

#include <string_view>

namespace match {

// Emitters and their pictures, as effects ask the asset manager for them:
//
//   make<rt::ParticleSystem>(assets.getPex(ParticleName::keyPS), assets.getTexture(ParticleName::keyPS));
struct ParticleName {
#define EMITTER(constant, name) static constexpr std::string_view constant = name;
#define PICTURE(constant, name) static constexpr std::string_view constant = name;
#define EMITTER_AND_PICTURE(constant, name) static constexpr std::string_view constant = name;
#define SPARE(constant, name) static constexpr std::string_view constant = name;
#include "assets/ParticleNames.def"
};

}  // namespace match
