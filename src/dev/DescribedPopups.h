#pragma once

#include "features/promotions/kit/PopupManager.h"

namespace match {

// Puts popups that a record describes over everything else, as large as the window allows. A button with the
// id "close" takes them away.
struct DescribedPopups {
  static void show(const rt::Value& popup);
  // With the game's own pictures, for the page that `--kit` shows.
  static void showCarousel();
};

}  // namespace match
