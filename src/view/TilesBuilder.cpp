#include "view/TilesBuilder.h"

namespace match {

void TilesBuilder::buildTiles(const AbstractBoard&) {}

rt::Ref<rt::Container> TilesBuilder::buildMask(const AbstractBoard&, const rt::DisplayObject&) {
  return rt::make<rt::Container>();
}

}  // namespace match
