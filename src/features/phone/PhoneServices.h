#pragma once

#include <functional>

#include "features/phone/CrashlyticsManager.h"
#include "features/phone/DeepLinkingManager.h"
#include "features/phone/IDFATest.h"
#include "features/phone/InstallManager.h"

namespace match {

class Singleton;

// What only phones have: links that open the game, crash reports, and who finds out which ad has brought a
// player. Elsewhere none of it does anything.
class PhoneServices final : public rt::Object {
 public:
  // The game's services have answered.
  explicit PhoneServices(Singleton& singleton);

  CrashlyticsManager& crashes() const { return *_crashes; }
  DeepLinkingManager& links() const { return *_links; }
  // Who connects the player to friends tells it.
  InstallManager& installs() const { return *_installs; }
  // What a phone wants to know before the game begins; `done` comes when it's known, or at once.
  void askForConsent(std::function<void()> done);

 private:
  void tellAdvertisingId();

  Singleton& _singleton;
  rt::Ref<CrashlyticsManager> _crashes;
  rt::Ref<DeepLinkingManager> _links;
  rt::Ref<InstallManager> _installs;
  rt::Ref<IDFATest> _consent;
};

}  // namespace match
