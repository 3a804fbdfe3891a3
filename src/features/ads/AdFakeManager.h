#pragma once

#include "features/ads/AdFeatureManager.h"
#include "features/ads/IAd.h"

namespace match {

// Where no network of ads exists. There are no videos, unless a developer wants them everywhere; those count
// as seen at once.
class AdFakeManager final : public IAd {
 public:
  void init() override {}
  bool isInitialized() const override { return true; }
  void reInit() override {}
  bool isV4VCAvailable(std::string_view) const override { return AdFeatureManager::ForceAds; }
  void playV4VC(Callback callback, std::string_view, std::string_view) override {
    if (callback) callback(true);
  }
  std::string videoServiceName() const override { return "AdFake"; }
};

}  // namespace match
