/*
 * Holds back the building of a popup until the factory has its files, then tells the outcome by an
 * event. buildBase() runs at once, buildAll() only when the files are there.
 */
#include "features/promotions/popups/BasePopup.h"

#include "runtime/core/Log.h"

namespace match::promotions {

BasePopup::BasePopup(BasePopupFactory& factory, const rt::Value& data, PopupFactory::Files files,
                     rt::Ref<gs::SystemServices> system)
    : _data(data), _factory(&factory), _files(std::move(files)), _system(std::move(system)) {}

AssetServices BasePopup::services() const {
  return {_factory->fileCache(), _system};
}

bool BasePopup::isLoaded() const {
  return !isDisposed() && _factory->filesLoaded(_files);
}

void BasePopup::onCreated() {
  Popup::onCreated();
  buildBase();
  // With the files there already no event is sent, and what buildAll() throws goes up from here,
  // so whoever waits for an event has to ask isLoaded() first.
  if (_factory->filesLoaded(_files)) return buildAll();
  _factory->on<&BasePopup::onAssetLoaded>(PopupEvent::ASSET_LOADED, *this);
  _factory->on<&BasePopup::onAssetFailed>(PopupEvent::ASSET_LOAD_FAILED, *this);
}

void BasePopup::stopListening() {
  _factory->off<&BasePopup::onAssetLoaded>(PopupEvent::ASSET_LOADED, *this);
  _factory->off<&BasePopup::onAssetFailed>(PopupEvent::ASSET_LOAD_FAILED, *this);
}

// Whoever shows it must hear of a fault, or the screen would stay dark.
void BasePopup::onAssetLoaded() {
  // The news may be of another popup's file, so each call checks its own list.
  if (!_factory->filesLoaded(_files)) return;
  stopListening();
  try {
    buildAll();
  } catch (const std::exception& error) {
    rt::logWarning("a promotion can't be shown: ", error.what());
    return dispatchEventWith(PopupEvent::POPUP_LOAD_FAILED);
  }
  dispatchEventWith(PopupEvent::POPUP_LOADED);
}

void BasePopup::onAssetFailed() {
  // Another popup's file may have failed; this one goes on waiting while its own are valid.
  if (_factory->filesValid(_files)) return;
  stopListening();
  dispatchEventWith(PopupEvent::POPUP_LOAD_FAILED);
}

void BasePopup::onDispose() {
  _root->dispose();
  Popup::onDispose();
}

}  // namespace match::promotions
