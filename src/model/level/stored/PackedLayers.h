#pragma once

#include "runtime/core/Value.h"

namespace match {

// Level files keep a run of equal cells as one cell with a "repeat". Cells count up their column and on from
// the bottom of the next one, so a board can have ten columns and ten rows at most. Neither way changes its
// argument.

rt::Value compressPieces(const rt::Value& layers, int height);
rt::Value expandPieces(const rt::Value& layers, int height);

}  // namespace match
