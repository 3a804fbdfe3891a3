#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "config/LoadAssetCommand.h"
#include "runtime/stage/Container.h"
#include "runtime/system/Http.h"

namespace match {

// Fetches files from our server, six at a time, and tells of each as it comes: {name, asset, data}, where
// `name` is what the receiver calls the content and `asset` the file. What is queued waits for `load`.
//
// A file "….symbols" is a library of named things to show. `addChildTo` puts one of them on the stage as soon
// as its library is there.
class ResourceManager : public ResourceQueue {
 public:
  // A style sheet comes as an object of its rules: {".title": {"color": "#FFFFFF"}}.
  static constexpr std::string_view CSS_LOADED = "cssLoaded";
  // A library has come; or a file was asked for that is here already.
  static constexpr std::string_view SWF_LOADED = "swfLoaded";
  static constexpr std::string_view PROGRESS = "progress";
  static constexpr int MAX_RETRY_COUNT = 3;

  struct Resource {
    std::string name;
    std::string asset;
  };

  // `address` ends in "/".
  ResourceManager(rt::Http& http, std::string address) : _http(http), _address(std::move(address)) {}

  // A file that is queued already keeps its name.
  void queueAsset(Resource resource);
  void load() override;
  bool isAssetLoaded(std::string_view asset) const { return _loaded.find(asset) != _loaded.end(); }
  // Fetches a file anew. A std::runtime_error once it has been tried too often.
  void retry(std::string_view asset);

  // An instance of a symbol on top of the container's children, with these values for its properties. Of
  // several that one container waits for only the last comes.
  void addChildTo(rt::Container& container, std::string_view name, const rt::Value& values = {});

 protected:
  // The library that holds a symbol. The game keeps nothing on stage there, so it has no list of them.
  virtual std::string getSWFFileFromName(std::string_view name) const;

 private:
  struct Request {
    rt::Weak<rt::Container> container;
    std::string name;
    rt::Value values;
  };

  void fetchNext();
  void arrive(const Resource& resource, const rt::HttpAnswer& answer);
  void tell(std::string_view event, const Resource& resource, rt::Value data = {});
  void fulfil(const Request& request, const rt::Value& library);

  rt::Http& _http;
  std::string _address;
  std::vector<Resource> _queue;
  bool _hasStarted = false;
  // By file.
  std::map<std::string, Resource, std::less<>> _inFlight, _failed, _loaded;
  std::map<std::string, rt::Value, std::less<>> _libraries;
  std::map<std::string, std::vector<Request>, std::less<>> _requests;
  std::map<std::string, int, std::less<>> _retries;
  std::deque<Resource> _waiting;
  size_t _open = 0;
};

}  // namespace match
