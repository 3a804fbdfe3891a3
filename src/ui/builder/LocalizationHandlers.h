#pragma once

#include "ui/builder/Interfaces.h"

namespace match {

// Keeps texts that have no fixed size in the middle of their place.
class DefaultLocalizationHandler : public ILocalizationHandler {
 public:
  void localize(rt::DisplayObject& object, std::string_view text, const LayoutNodes* nodes,
                std::string_view locale) override;
};

// Gives texts the font and the colours of their language, and labels of buttons some room at the edges.
class CustomLocalizationHandler : public ILocalizationHandler {
 public:
  // Left and right together.
  static constexpr double FRAME_WIDTH = 40;

  void localize(rt::DisplayObject& object, std::string_view text, const LayoutNodes* nodes,
                std::string_view locale) override;
};

}  // namespace match
