/*
 * Builds a popup's parts from its description and passes their clicks on. buildAll files each part
 * it draws by id in _shown, and its position in the list in _places; removeAsset and swapAsset
 * work on these later. A click runs through bubbleEvent, which first lets the parts play their
 * endings and then dispatches it. InteractiveImagePopup has one image and passes its clicks on at
 * once.
 */
#include "features/promotions/popups/FileCachePopup.h"

#include <algorithm>
#include <stdexcept>

#include "features/promotions/popups/InteractiveImage.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match::promotions {
namespace {

std::string textIn(const rt::Value& entry, const char* key) {
  return entry[key] ? rt::toText(entry[key]) : std::string();
}

}  // namespace

void FileCachePopup::buildBase() {
  _root->setClip({0, 0, rt::toNumber(_data["width"]), rt::toNumber(_data["height"])});
}

void FileCachePopup::buildAll() {
  const rt::Value& entries = _data["assets"];
  if (entries.size() > MOST_ASSETS) throw std::invalid_argument("It has too many parts");
  for (size_t i = 0; i < entries.size(); ++i) {
    const rt::Value& entry = entries[i];
    // A part without an id is called after its position, so the third is "#2".
    const std::string given = textIn(entry, "id"), id = given.empty() ? rt::join("#", i) : given;
    _places[id] = static_cast<int>(i);
    // A part whose "defaultAsset" is false isn't drawn at first, but its position is already noted
    // for a swap.
    if (entry.has("defaultAsset") && !entry["defaultAsset"]) continue;
    const rt::Ref<Asset> asset = buildAsset(entry);
    _shown[id] = asset;
    _root->addChild(asset);
  }
  _root->on("removedFromStage", *this, [this](rt::Event&) {
    // Holds the popup until dispose is through, even if nobody else does by then.
    const rt::Ref<FileCachePopup> popup(this);
    popup->dispose();
  });
}

rt::Ref<Asset> FileCachePopup::buildAsset(const rt::Value& entry) {
  const rt::Value& type = entry["type"];
  if (type == "img") return rt::make<Image>(entry, services());
  if (type == "text") return rt::make<Text>(entry);
  if (type != "btn") throw std::invalid_argument("Invalid Asset Type - " + rt::toText(type));
  const auto button = rt::make<Button>(entry, services());
  for (const PopupEvent::Name click : {PopupEvent::BUTTON_CLICK, PopupEvent::TRANSITION_BUTTON_CLICK})
    button->on<&FileCachePopup::bubbleEvent>(click, *this);
  return button;
}

// ---- Clicks

void FileCachePopup::bubbleEvent(rt::Event& event) {
  const std::string type(event.type());
  // A second button click is dropped until listenAgain; transitions aren't counted.
  if (type == PopupEvent::BUTTON_CLICK && std::exchange(_isClicked, true)) return;
  const rt::Value data = event.data();
  // All endings are counted before the first starts: with two, the count goes 2, 1, 0, and only
  // the last one dispatches.
  const auto waiting = std::make_shared<int>(0);
  for (const auto& [id, asset] : _shown) *waiting += asset->hasOutro();
  if (*waiting == 0) return dispatchEventWith(type, false, data);
  // A copy, since a listener may change _shown while the loop runs.
  const auto shown = _shown;
  for (const auto& [id, asset] : shown) {
    if (!asset->hasOutro()) continue;
    asset->once(Asset::COMPLETE, *this, [this, type, data, waiting](rt::Event&) {
      if (--*waiting == 0) dispatchEventWith(type, false, data);
    });
    asset->triggerOutro();
  }
}

// ---- Changes

void FileCachePopup::removeAsset(std::string_view id) {
  const auto found = _shown.find(id);
  if (found == _shown.end()) return;
  const rt::Ref<Asset> asset = found->second;
  _shown.erase(found);
  asset->removeFromParent(true);
}

void FileCachePopup::swapAsset(std::string_view id) {
  if (isDisposed()) return;
  for (const rt::Value& entry : _data["assets"].items()) {
    if (textIn(entry, "id") != id) continue;
    const std::string place = textIn(entry, "swapId");
    removeAsset(place);
    const rt::Ref<Asset> asset = buildAsset(entry);
    // The newcomer takes over the id it replaces, so the next swap finds it there. Its position
    // may be past the children there are now; then it goes on top.
    _shown[place] = asset;
    const int index = _places.emplace(place, _root->childCount()).first->second;
    _root->addChildAt(asset, std::min(index, _root->childCount()));
  }
}

rt::Value FileCachePopup::getText(std::string_view id) const {
  const auto found = _shown.find(id);
  const auto* text = found == _shown.end() ? nullptr : dynamic_cast<const Text*>(found->second.get());
  return text ? rt::Value(text->text()) : rt::Value(nullptr);
}

void FileCachePopup::onDispose() {
  _shown.clear();
  BasePopup::onDispose();
}

void InteractiveImagePopup::buildAll() {
  const auto image = rt::make<InteractiveImage>(_data, services());
  image->on(PopupEvent::BUTTON_CLICK, *this,
            [this](rt::Event& event) { dispatchEventWith(event.type(), false, event.data()); });
  _root->addChild(image);
}

}  // namespace match::promotions
