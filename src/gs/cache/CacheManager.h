#pragma once

#include "runtime/core/EventDispatcher.h"

namespace gs {

// Something in the cache, or not: the data are its "key", the "asset", and an "error" if something went
// wrong.
struct CacheEvent {
  using Name = std::string_view;
  static constexpr Name ASSET_CACHE_SUCCESS = "gsCacheWriteSuccess",
                        ASSET_CACHE_FAILURE = "gsCacheWriteFailure",
                        ASSET_DELETE_SUCCESS = "gsCacheDeleteSuccess",
                        ASSET_DELETE_FAILURE = "gsCacheDeleteFailure", ASSET_FOUND = "gsCacheReadHit",
                        ASSET_MISSING = "gsCacheReadMiss";
};

class CacheAsset : public rt::Object {
 public:
  virtual void del() = 0;
  // In milliseconds; below 0 once it's out of date.
  virtual double ttl() const = 0;
  virtual const std::string& object() const = 0;
};

// Keeps what was downloaded, for a time and as far as there is room. Each question ends in a CacheEvent,
// which may come before the call returns.
class CacheManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.cache.CacheManager";

  virtual bool hasAsset(std::string_view key) const = 0;
  virtual void getAsset(std::string_view key) = 0;
  virtual void deleteAsset(std::string_view key) = 0;
  virtual void cache(std::string_view key, const std::string& data) = 0;
};

}  // namespace gs
