#pragma once

#include <functional>

#include "app/device/AdNetwork.h"
#include "features/tracking/TrackingManager.h"
#include "gs/persist/Persistence.h"

namespace match {

// Apple's phones ask their players once whether ads may follow them. The start goes on when they have
// answered.
class IDFATest final : public rt::Object, public gs::Persistable {
 public:
  // `complete` comes once, and at once where there is nothing to ask.
  IDFATest(TrackingManager& tracking, gs::Persistence* persistence, std::function<void()> complete);
  void displayNativePopup();
  // How the friends' network is to know.
  std::function<void(bool)> setAdvertiserTracking;

  // The phone's registration for ads that bring players, which comes first.
  static void registerApp(TrackingManager& tracking);

  std::string_view persistableName() const override { return "com.vessoria.match.IDFATest"; }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  static void tell(TrackingManager& tracking, const AdNetworkEvent& event);
  void onAnswer(const AdNetworkATTEvent* event);

  TrackingManager& _tracking;
  gs::Persistence* _persistence;
  std::function<void()> _complete;
  bool _popupShown = false;
};

}  // namespace match
