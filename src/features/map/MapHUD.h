#pragma once

#include <vector>

#include "features/map/HUDElement.h"

namespace match {

// The awning along the upper edge of the map, with the player's lives, energy, coins and mail on it. A tap
// leads to more of them.
class MapHUD : public rt::Container {
 public:
  // Anew whenever the stage has got another size.
  void build();
  // None before that.
  HUDElement* counter(HUDElement::Type type) const;

 private:
  void onButtonTriggered(HUDElement& element);
  // False when it has nothing to offer.
  static bool showEnergy();

  std::vector<rt::Ref<HUDElement>> _counters;
};

}  // namespace match
