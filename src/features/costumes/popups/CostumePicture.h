#pragma once

#include <set>
#include <string_view>

#include "runtime/stage/Image.h"

namespace match {

class Costume;
class Perk;

// The whole companion in a costume, in place of something that a layout keeps free for it.
struct CostumePicture {
  // As high as the placeholder, around its middle and at its depth. `id` is that of the costume.
  static rt::Ref<rt::Container> put(rt::DisplayObject& placeholder, std::string_view id);
  // The costumes in such a picture, a child each.
  static rt::Container& costumesOf(const rt::Container& picture);
  // One of them with only these parts in colour: all else is white paper, or black while there is none.
  static void showParts(rt::Container& picture, const Costume& costume, const std::set<int>& parts);
  // One part of a costume, or any other texture, as large as the placeholder.
  static rt::Ref<rt::Image> putImage(rt::DisplayObject& placeholder, std::string_view texture);
  // What a costume's help has brought, so large, in the middle of `item`.
  static void showGift(rt::Container& item, const Perk& perk, double size);
};

}  // namespace match
