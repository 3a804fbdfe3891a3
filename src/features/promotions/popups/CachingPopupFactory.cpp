/*
 * Brings the files that a promotion's description names into memory, from the cache or the
 * network, and builds the popup that shows them. updateFileCache starts each file, and both ways
 * meet in loadAsset, which ends in an event for success or, through fail, for failure. The two
 * classes share a status for each address and _fileCache; a status of ok means that the content is
 * there. build gives nothing for an event with a failed file, but doesn't wait for those still
 * loading, so filesLoaded has to be asked before.
 */
#include "features/promotions/popups/CachingPopupFactory.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "features/promotions/popups/FileCachePopup.h"
#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"
#include "runtime/core/Log.h"

namespace match::promotions {
namespace {

// In milliseconds: not all at once with what the game itself writes.
constexpr int SOONEST_WRITE = 60000, LATEST_WRITE = 240000;
constexpr double BEFORE_NEXT_TRY = 1000;

// Parts of the other kind of popups, whose descriptions are for the developers' kit.
bool isForKit(const rt::Value& popup) {
  const rt::Value::List& assets = popup["assets"].items();
  // A background or one part of these types is enough. The names differ from those that
  // FileCachePopup draws: "button" means the kit, "btn" means players.
  return popup["bgImg"] || std::any_of(assets.begin(), assets.end(), [](const rt::Value& asset) {
           return asset["type"] == "button" || asset["type"] == "image" || asset["type"] == "timer";
         });
}

// Has nothing to show to players.
class DescribedPopup final : public Popup {
 public:
  explicit DescribedPopup(rt::Value data) : _data(std::move(data)) {}
  bool isLoaded() const override { return true; }
  bool hasDisplayObject() const override { return false; }
  rt::Ref<rt::EventDispatcher> displayObject() const override { return {}; }
  const rt::Value& data() const override { return _data; }
  void removeAsset(std::string_view) override {}
  void swapAsset(std::string_view) override {}
  rt::Value getText(std::string_view) const override { return nullptr; }

 private:
  const rt::Value _data;
};

}  // namespace

// ---- What descriptions say

PopupFactory::Files BasePopupFactory::getFilesForEvent(const rt::Value& event) const {
  Files files;
  const rt::Value& popup = event["popup"];
  const auto add = [&files](const rt::Value& entry, const char* key) {
    if (const std::string& url = entry[key].text(); !url.empty()) files.push_back(url);
  };
  // An interactive popup has one movie and perhaps a button; its "assets" aren't looked at.
  // Missing addresses are left out, and repeated ones stay in the list as often as they are named.
  if (popup["type"] == "interactive") {
    add(popup, "url");
    add(popup["deactivateBtn"], "url");
    return files;
  }
  for (const rt::Value& asset : popup["assets"].items())
    for (const char* key : {"url", "hitUrl", "overUrl"}) add(asset, key);
  return files;
}

void BasePopupFactory::fetch(const std::string& url) {
  updateFileCache({url});
}

BasePopupFactory::Status BasePopupFactory::status(const std::string& url) const {
  const auto found = _status.find(url);
  return found == _status.end() ? Status::none : found->second;
}

// Files not asked for yet or still loading count as valid; only a failure doesn't. An empty list
// is both valid and loaded.
bool BasePopupFactory::filesValid(const Files& files) const {
  return std::none_of(files.begin(), files.end(),
                      [this](const auto& url) { return status(url) == Status::error; });
}

bool BasePopupFactory::filesLoaded(const Files& files) const {
  return std::all_of(files.begin(), files.end(),
                     [this](const auto& url) { return status(url) == Status::ok; });
}

rt::Ref<Popup> BasePopupFactory::build(const rt::Value& event) {
  const Files files = getFilesForEvent(event);
  // This comes before the check for a popup: a failed file gives an empty result, a missing popup
  // throws.
  if (!filesValid(files)) return {};
  if (!event["popup"].isObject()) throw std::invalid_argument("It has no popup");
  // Their memory is for the one that comes now.
  for (const auto& [url, content] : _fileCache) content->rest();
  // Its parts change their names.
  const rt::Value data = gs::DataUtils::cloneData(event["popup"]);
  if (isForKit(data)) return rt::make<DescribedPopup>(data);
  const std::string& type = data["type"].text();
  if (type == "interactive") return rt::make<InteractiveImagePopup>(*this, data, files, _system);
  if (type == "social_panel" || type == "sale_panel")
    return rt::make<SocialPanelPopup>(*this, data, files, _system);
  return rt::make<FileCachePopup>(*this, data, files, _system);
}

// ---- Where files come from

const rt::Class& CachingPopupFactory::type() {
  static const rt::Class& type =
      gs::service<CachingPopupFactory, gs::SystemServices, gs::CacheManager, gs::HttpManager>(
          "com.orvo.gs.popup.CachingPopupFactory");
  return type;
}
RT_CLASS(CachingPopupFactory)

std::string CachingPopupFactory::keyOf(std::string url) {
  // The http and https forms of one address share a key in the cache, while statuses and contents
  // go by the whole address.
  for (const std::string_view scheme : {"http://", "https://"})
    for (size_t at; (at = url.find(scheme)) != std::string::npos;) url.erase(at, scheme.size());
  return url;
}

void CachingPopupFactory::updateFileCache(const Files& files) {
  for (size_t i = 0; i < std::min(files.size(), MOST_FILES); ++i) {
    const std::string& url = files[i];
    // Marked as loading before anything is started, so an answer that comes at once isn't
    // overwritten, and a file named twice isn't started again while it loads.
    if (status(url) != Status::none && status(url) != Status::error) continue;
    set(url, Status::loading);
    _cache->hasAsset(keyOf(url)) ? loadFile(url) : downloadFile(url);
  }
}

void CachingPopupFactory::loadFile(const std::string& url) {
  const std::string key = keyOf(url);
  // Hears the answer for this key, and is gone.
  const auto listener = rt::make<rt::EventDispatcher>();
  // The cache's answers name a key, and it may be another file's, so each load has a listener of
  // its own that waits for its key.
  const auto onAnswer = [self = rt::Weak<CachingPopupFactory>(this), listener, key, url](rt::Event& event) {
    if (event.data()["key"] != key) return;
    const rt::Ref<CachingPopupFactory> factory = self.get();
    // Disposing of the listener may destroy this closure and what it captured, so the factory and
    // the address are copied out first.
    const std::string file = url;
    rt::Ref<rt::EventDispatcher>(listener)->dispose();
    if (!factory) return;
    const auto* asset = event.data()["asset"].instance<gs::CacheAsset>();
    asset ? factory->loadAsset(file, asset->object()) : factory->downloadFile(file);
  };
  // Both answers are listened for before the question is put, so one given within getAsset is
  // heard.
  for (const gs::CacheEvent::Name answer : {gs::CacheEvent::ASSET_FOUND, gs::CacheEvent::ASSET_MISSING})
    _cache->on(answer, *listener, onAnswer);
  _cache->getAsset(key);
}

void CachingPopupFactory::downloadFile(const std::string& url) {
  const auto request = rt::make<gs::SimpleHttpRequest>(url);
  const rt::Weak<CachingPopupFactory> self(this);
  request->successCallback = [self, url](const gs::HttpResponse& response) {
    if (!self) return;
    const rt::Ref<CachingPopupFactory> factory = self.get();
    factory->loadAsset(url, response.body);
    factory->_system->setTimeout(
        *factory, factory->_system->randomInt(SOONEST_WRITE, LATEST_WRITE),
        [cache = factory->_cache, key = keyOf(url), bytes = response.body] { cache->cache(key, bytes); });
  };
  request->errorCallback = [self, url](const gs::HttpError& error) {
    if (self) self->fail(url, "Error while fetching %s", error);
  };
  _http->load(request);
}

void CachingPopupFactory::loadAsset(const std::string& url, const std::string& bytes) {
  // Another app is shown: pictures wait until the player is back.
  if (!rt::Texture::canBeMade()) {
    // The status stays loading meanwhile, so updateFileCache doesn't start the file a second time.
    _system->setTimeout(*this, BEFORE_NEXT_TRY, [this, url, bytes] { loadAsset(url, bytes); });
    return;
  }
  try {
    const rt::Ref<Content> content = Content::read(url, bytes);
    // Counted as downloaded, not as decoded: with 90,000,000 bytes held, a file of 15,000,000 is
    // refused and adds nothing to the sum.
    if (_bytes + content->size() > MOST_BYTES) throw std::invalid_argument("there are too many pictures");
    _bytes += content->size();
    content->rest();
    _fileCache[url] = content;
  } catch (const std::exception& error) {
    // A cached copy that can't be read would fail again on the next try, so it's deleted.
    _fileCache.erase(url);
    if (_cache->hasAsset(keyOf(url))) _cache->deleteAsset(keyOf(url));
    return fail(url, "Error while loading %s", error);
  }
  set(url, Status::ok);
  // Told after the status is set, so a listener that asks filesLoaded finds this file counted.
  dispatchEventWith(PopupEvent::ASSET_LOADED, false, rt::Value::object({{"asset", url}}));
}

void CachingPopupFactory::fail(const std::string& url, const char* message, const std::exception& error) {
  set(url, Status::error);
  rt::logWarning("a promotion's picture, ", url, ": ", error.what());
  _logger.info(message, url, error);
  dispatchEventWith(PopupEvent::ASSET_LOAD_FAILED, false, rt::Value::object({{"asset", url}}));
}

}  // namespace match::promotions
