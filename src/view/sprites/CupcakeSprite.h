#pragma once

#include "view/GameSprite.h"

namespace match {

// A cupcake, with cream on it as long as it takes more than one hit. It loses the cream first, and jumps when
// the match beside it is of another colour.
class CupcakeSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;
  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  void loseCream();

  rt::Ref<rt::Container> _base, _cupcake, _icing;
};

}  // namespace match
