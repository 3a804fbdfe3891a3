#pragma once

#include "features/promotions/popups/Assets.h"
#include "features/promotions/popups/CachingPopupFactory.h"

namespace match::promotions {

// A popup whose files may still be on their way. It's built when the last of them has come; that it can't be
// is told like a file that can't be had.
class BasePopup : public Popup {
 public:
  BasePopup(BasePopupFactory& factory, const rt::Value& data, PopupFactory::Files files,
            rt::Ref<gs::SystemServices> system);

  bool isLoaded() const override;
  bool hasDisplayObject() const override { return true; }
  rt::Ref<rt::EventDispatcher> displayObject() const override { return _root; }
  const rt::Value& data() const override { return _data; }
  void removeAsset(std::string_view) override {}
  void swapAsset(std::string_view) override {}
  rt::Value getText(std::string_view) const override { return nullptr; }

 protected:
  void onCreated() override;
  void onDispose() override;
  virtual void buildBase() {}
  virtual void buildAll() {}
  AssetServices services() const;

  const rt::Ref<rt::Container> _root = rt::make<rt::Container>();
  const rt::Value _data;

 private:
  void onAssetLoaded();
  void onAssetFailed();
  void stopListening();

  rt::Ref<BasePopupFactory> _factory;
  const PopupFactory::Files _files;
  rt::Ref<gs::SystemServices> _system;
};

// Draws nothing itself: whoever shows the panel takes its pictures.
class SocialPanelPopup final : public BasePopup {
 public:
  using BasePopup::BasePopup;
  bool hasDisplayObject() const override { return false; }
};

}  // namespace match::promotions
