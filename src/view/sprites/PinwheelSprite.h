#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// A paper wheel that never quite stands still. With each hit it gives itself a push, and one more blade
// lights up.
class PinwheelSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  void finalExplodeAnimation() override;

 protected:
  void setSprite() override;
  rt::Ref<rt::DisplayObject> createDisplayObjectByName(std::string_view name) override;

 private:
  rt::Ref<rt::Container> createBlades(int lit) const;
  void addBlade();

  rt::Ref<rt::Container> _wheel, _blades;
  int _lit = 0;
};

}  // namespace match
