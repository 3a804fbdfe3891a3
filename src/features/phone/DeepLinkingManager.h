#pragma once

#include <string_view>

#include "runtime/core/Class.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// Links that open the game on Apple's phones, "velloran://open/a/b/shop". What the last one wants happens
// when the game has got there: the store and the developers' view on the map, the events' page too.
class DeepLinkingManager final : public rt::Object {
 public:
  using Name = std::string_view;
  static constexpr Name DEEP_LINKING_NONE = "deep_linking_none", DEEP_LINKING_SHOP = "deep_linking_shop",
                        DEEP_LINKING_EVENT = "deep_linking_event",
                        DEEP_LINKING_DEV_DELTA = "deep_linking_dev_delta";

  DeepLinkingManager();
  ~DeepLinkingManager() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // None where links don't open the game.
  static DeepLinkingManager* instance() { return _instance; }

  void setupListener();
  Name deepLinkingEffect() const { return _effect; }
  bool hasDeepLinkingEffect() const { return _effect != DEEP_LINKING_NONE; }
  void clear() { _effect = DEEP_LINKING_NONE; }

  static bool popupFlowShow();
  // What the server has changed in the configs. False when there is nothing to show.
  static bool deltaInfoPopup();

 private:
  void onOpenURL(rt::Event& event);
  void onMapReady();

  static inline DeepLinkingManager* _instance = nullptr;
  Name _effect = DEEP_LINKING_NONE;
};

}  // namespace match
