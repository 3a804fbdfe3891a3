#pragma once

#include "app/device/LocalNotification.h"
#include "app/device/NativeLibrary.h"

namespace match {

// A part of the friends' network that is there for games. Without the network's kit every question has a
// harmless answer at once.
class GamingService {
 public:
  using Answer = std::function<void(const rt::Value& answer)>;
  explicit GamingService(rt::Ref<NativeLibrary> kit) : _kit(std::move(kit)) {}

 protected:
  rt::Value call(std::string_view function, const rt::Value::List& arguments = {}) const {
    return _kit ? _kit->call(function, arguments) : rt::Value();
  }
  // An empty record answers where there is no kit.
  void ask(std::string_view function, const rt::Value& question, Answer callback) const;

  rt::Ref<NativeLibrary> _kit;
};

class InAppAds : public GamingService {
 public:
  using GamingService::GamingService;
  void loadRewardedVideo(std::string_view placementId, Answer callback) const {
    ask("gg_cg_ads_loadRewardedVideo", placementId, std::move(callback));
  }
  void showRewardedVideo(std::string_view placementId, Answer callback) const {
    ask("gg_cg_ads_showRewardedVideo", placementId, std::move(callback));
  }
  void loadInterstitialAd(std::string_view placementId, Answer callback) const {
    ask("gg_cg_ads_loadInterstitialAd", placementId, std::move(callback));
  }
  void showInterstitialAd(std::string_view placementId, Answer callback) const {
    ask("gg_cg_ads_showInterstitialAd", placementId, std::move(callback));
  }
};

class CloudGames : public GamingService {
 public:
  using GamingService::GamingService;
  void init() const { call("gg_cg_init"); }
  bool initialized() const { return bool(call("gg_cg_initialized")); }
  // Of the notification that has opened the game; absent without one.
  rt::Value openingNotificationPayload() const;
  // What is wrong with it comes as the answer's "error".
  void scheduleLocalNotification(const LocalNotification& notification, Answer callback = {}) const;
  InAppAds ads() const { return InAppAds(_kit); }
};

class GamingServices : public GamingService {
 public:
  using GamingService::GamingService;
  bool isConnected() const { return bool(call("gg_isConnected")); }
  void uploadMedia(std::string_view title, std::string_view path, bool isVideo, bool shareOnComplete) const {
    call("gg_uploadMedia", {title, path, isVideo, shareOnComplete});
  }
  CloudGames cloudGames() const { return CloudGames(_kit); }
};

}  // namespace match
