#pragma once

#include "features/start/BaseStartupManager.h"

namespace match {

class Singleton;

// What has to be done while the title loads, in this order.
class StartupManager : public BaseStartupManager {
 public:
  explicit StartupManager(Singleton& singleton);

 private:
  // Goes on listening to the page.
  rt::Ref<ICommand> _page;
};

// What can wait until the player has gone on from the title.
class PostStartupManager : public BaseStartupManager {
 public:
  explicit PostStartupManager(Singleton& singleton);
};

}  // namespace match
