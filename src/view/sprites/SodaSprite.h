#pragma once

#include "view/GameSprite.h"

namespace match {

// A bottle that lies in the direction in which it will pop. Its liquid rises with each hit; a full one can
// hardly hold it.
class SodaSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

  // Upright and full. Any colour is none.
  struct Bottle {
    rt::Ref<rt::Container> whole, fill;
  };
  static Bottle createSprite(const AssetManager& assets, MatchColor color);

 protected:
  void setSprite() override;

 private:
  void build();
  void shake(bool forEver);

  rt::Ref<rt::Container> _bottle, _fill;
  int _shownHits = 1;
};

}  // namespace match
