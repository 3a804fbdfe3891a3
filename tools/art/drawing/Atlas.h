#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Picture.h"

namespace art {

// One page of a texture atlas and what lies where on it.
struct Page {
  int width = 0, height = 0;
  std::vector<std::uint32_t> pixels;
  std::vector<std::pair<const Picture*, Box>> regions;

  // The description that the game reads; `image` is the page's file name.
  std::string xml(const std::string& image) const;
};

// Lays pictures on as few pages as it can. Neighbours in the list, which tend to be seen together, share a
// page. Pictures with the same pixels share a place.
std::vector<Page> layOut(const std::vector<const Picture*>& pictures);

}  // namespace art
