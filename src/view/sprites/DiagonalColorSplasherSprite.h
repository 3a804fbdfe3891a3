#pragma once

#include "view/GameSprite.h"

namespace match {

// A flask of dye. A hit makes it froth over; at the end of the move it bursts.
class DiagonalColorSplasherSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

  void showMotion(const Animation& request) override;
  bool showEffect(std::string_view name) override;

 protected:
  void setSprite() override;

 private:
  rt::Ref<rt::Container> toAllCorners(std::string_view name, uint32_t color) const;
  rt::Ref<rt::Image> part(std::string_view name, bool isTinted) const;
  void froth();

  rt::Ref<rt::Container> _flask;
  rt::Ref<rt::Image> _full, _top, _cork;
};

}  // namespace match
