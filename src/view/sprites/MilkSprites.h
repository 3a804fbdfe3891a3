#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// New milk flows in from the cell that it spreads from.
class MilkSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void onCreated() override;
};

// A pot with a spoon, which stirs before new milk comes out.
class MilkGeneratorSprite : public GameSprite {
 public:
  static constexpr double STIRRING = 4 / 12.0;

  using GameSprite::GameSprite;
  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  rt::Ref<rt::Image> _spoon;
};

}  // namespace match
