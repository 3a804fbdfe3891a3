#pragma once

#include <map>

#include "features/promotions/popups/BasePopup.h"

namespace match::promotions {

// Draws what its description lists, from the bottom up: "img", "btn" and "text". A button counts once; before
// that is told, movies that have an end play it.
class FileCachePopup final : public BasePopup {
 public:
  // Descriptions come from outside.
  static constexpr size_t MOST_ASSETS = 100;
  using BasePopup::BasePopup;

  void listenAgain() override { _isClicked = false; }
  void removeAsset(std::string_view id) override;
  void swapAsset(std::string_view id) override;
  rt::Value getText(std::string_view id) const override;

 protected:
  void buildBase() override;
  void buildAll() override;
  void onDispose() override;

 private:
  rt::Ref<Asset> buildAsset(const rt::Value& entry);
  void bubbleEvent(rt::Event& event);

  std::map<std::string, rt::Ref<Asset>, std::less<>> _shown;
  // Where each stands in the list.
  std::map<std::string, int, std::less<>> _places;
  bool _isClicked = false;
};

// One movie that opens and closes.
class InteractiveImagePopup final : public BasePopup {
 public:
  using BasePopup::BasePopup;

 protected:
  void buildAll() override;
};

}  // namespace match::promotions
