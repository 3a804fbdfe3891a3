#pragma once

#include "view/sprites/FieldSprite.h"

namespace match {

// A big button with eight lights. When all are lit it rises, and a hand shows what to do.
class ButtonSprite : public FieldSprite {
 public:
  using FieldSprite::FieldSprite;

  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  rt::Ref<rt::Image> part(rt::Container& whole, const std::string& name) const;
  void build();
  void buildLights();
  void light(int number);
  void activate();

  rt::Ref<rt::Container> _whole, _base, _arcs, _flash;
  rt::Ref<rt::Image> _on, _off, _glow, _hand;
  std::vector<rt::Ref<rt::Image>> _lights;
  int _lit = 0;
};

// The tile that it sets off. Sparks run over it.
class ButtonTileSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  bool _isBuilt = false;
};

}  // namespace match
