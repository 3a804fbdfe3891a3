#pragma once

#include "view/GameSprite.h"

namespace match {

// A pane that is whole until only one hit is left. Light runs over it now and then.
class GlassSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;
  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  rt::Ref<rt::Container> _light;
};

}  // namespace match
