#pragma once

#include "view/GameSprite.h"

namespace match {

// A bar on each side of a cell that is closed, in the colour of a match that opens it. A side that falls
// leaves scraps.
class WallSprite : public GameSprite {
 public:
  WallSprite(ViewServices& services, GameObject* model) : GameSprite(services, model) { setTouchable(false); }

 protected:
  void setSprite() override;

 private:
  void showFall(rt::Point place) const;

  uint32_t _seenSides = 0;
};

}  // namespace match
