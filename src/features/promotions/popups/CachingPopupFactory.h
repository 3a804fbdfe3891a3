#pragma once

#include "features/promotions/PopupFactory.h"
#include "features/promotions/popups/Content.h"
#include "gs/cache/CacheManager.h"
#include "gs/core/Logger.h"
#include "gs/http/HttpManager.h"
#include "gs/system/SystemServices.h"

namespace match::promotions {

// Knows which files a description names, how far each has come, and which kind of popup it means.
class BasePopupFactory : public PopupFactory {
 public:
  Files getFilesForEvent(const rt::Value& event) const override;
  bool filesValid(const Files& files) const override;
  bool filesLoaded(const Files& files) const override;
  rt::Ref<Popup> build(const rt::Value& event) override;
  const Contents& fileCache() const { return _fileCache; }
  // One file, for whoever shows it without a promotion.
  void fetch(const std::string& url);

 protected:
  enum class Status { none, loading, ok, error };

  explicit BasePopupFactory(rt::Ref<gs::SystemServices> system) : _system(std::move(system)) {}
  Status status(const std::string& url) const;
  void set(const std::string& url, Status status) { _status[url] = status; }

  rt::Ref<gs::SystemServices> _system;
  Contents _fileCache;

 private:
  std::map<std::string, Status, std::less<>> _status;
};

// Downloads each file once, and keeps it in the cache for the next run. What has failed is tried again when
// the server names it again.
class CachingPopupFactory final : public BasePopupFactory {
 public:
  // Addresses come from outside.
  static constexpr size_t MOST_FILES = 500;
  // Of all files together, which stay for the whole run.
  static constexpr size_t MOST_BYTES = 100'000'000;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  CachingPopupFactory(rt::Ref<gs::SystemServices> system, rt::Ref<gs::CacheManager> cache,
                      rt::Ref<gs::HttpManager> http)
      : BasePopupFactory(std::move(system)), _cache(std::move(cache)), _http(std::move(http)) {}

  // Those in the cache are read at once, too: a popup is shown only with all of its pictures.
  void updateFileCache(const Files& files) override;

 private:
  static std::string keyOf(std::string url);
  void loadFile(const std::string& url);
  void downloadFile(const std::string& url);
  void loadAsset(const std::string& url, const std::string& bytes);
  void fail(const std::string& url, const char* message, const std::exception& error);

  rt::Ref<gs::CacheManager> _cache;
  rt::Ref<gs::HttpManager> _http;
  size_t _bytes = 0;
  gs::Logger _logger{"com.orvo.gs.popup.CachingPopupFactory"};
};

}  // namespace match::promotions
