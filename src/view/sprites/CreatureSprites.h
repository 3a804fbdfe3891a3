#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

class SnakeObject;

// A caterpillar, which whirls away as the butterfly comes out.
class CaterpillarSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  bool showEffect(std::string_view name) override;

 protected:
  // Level makers see its colour, players only when it has wings.
  void setSprite() override;
};

// One cell of a snake. A head flicks its tongue now and then.
class SnakeSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void onCreated() override;
  void setSprite() override;

 private:
  const SnakeObject* snake() const;
  void flickLater();
  void flick();
  void stopFlicking();

  rt::Ref<rt::Image> _tongue;
  rt::Ref<rt::Timeline> _flick;
  rt::Tween _next;
};

}  // namespace match
