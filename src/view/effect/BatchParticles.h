#pragma once

#include <array>
#include <vector>

#include "runtime/effects/ParticleSystem.h"
#include "view/GameSprite.h"

namespace match {

// The particle systems that the whole board shares: one for each kind of burst sends out its bits wherever
// something breaks, so that dozens of breaks in one frame cost no more than a few systems. Each is built when
// a level first wants it, and lies on top of the board from then on.
class BatchParticles {
 public:
  // What there is to send out; shards and coloured stars in the order of MATCH_COLORS.
  enum Batch : uint8_t {
    STARS,
    DOTS,
    SUGAR,
    BUTTER,
    MARSHMALLOW,
    CAGE,
    ROCK_CANDY,
    GATE = ROCK_CANDY + MATCH_COLOR_COUNT,
    GATE_DUST,
    KEY,
    SMOKE,
    PIECE_SPARKLE,
    PIECE_SPARKLE_EXPLODE,
    COLOR_STARS,
    COUNT = COLOR_STARS + MATCH_COLOR_COUNT
  };

  explicit BatchParticles(ViewServices& services) : _services(services) {}
  ~BatchParticles() { clear(); }

  // On the board and ready to start; none without a board.
  rt::ParticleSystem* get(Batch batch);
  void burst(Batch batch, rt::Point place);
  // What the sprite leaves behind as its request begins.
  void burst(const GameSprite& sprite);

  // Nothing of the last board is to fly over the next one.
  void clear();
  // How many particles each may have alive, as a share of what it is made for or as a number. The coloured
  // stars always have all of theirs.
  void adjustMaxParticleNumbers(double scaleNumber, bool forceActualNumber);

 private:
  struct Shared {
    rt::Ref<rt::ParticleSystem> system;
    int maxParticles = 0;  // as it is made
  };

  void build(Batch batch);
  void adjustMaxParticleNumber(Batch batch);

  ViewServices& _services;
  std::array<Shared, COUNT> _shared;
  double _scaleNumber = 1;
  bool _forceActualNumber = false;
};

}  // namespace match
