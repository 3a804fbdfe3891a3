/*
 * Asks the loader for the "connect" scene and hands it `ready`; without a loader `ready` runs at
 * once.
 */
#include "features/social/FriendsPopup.h"

#include "assets/FolderAssetLoader.h"

namespace match {

void FriendsPopup::prepare(Call ready) {
  FolderAssetLoader* loader = UiKit::instance().loader;
  if (!loader) return ready();
  loader->enqueuePermanentScenes({"connect"});
  loader->loadScenes(*this, std::move(ready));
}

}  // namespace match
