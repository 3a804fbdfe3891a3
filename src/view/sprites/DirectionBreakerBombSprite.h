#pragma once

#include "view/GameSprite.h"

namespace match {

// A bull seen from above. Each hit makes it wilder; in the end it runs.
class DirectionBreakerBombSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

  void showMotion(const Animation& request) override;

 protected:
  void setSprite() override;

 private:
  void build();
  void getWild(int hits);

  rt::Ref<rt::Container> _bull, _body;
  rt::Ref<rt::Image> _legs, _head, _eyes;
  double _heading = 0;
  int _shownHits = 0;
};

}  // namespace match
