#pragma once

#include <string_view>
#include <vector>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// Built when the library starts, not only when somebody asks for it.
class PriorityService {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.di.PriorityService";
  virtual ~PriorityService() = default;
};

// Hears once that the library has started; one that is built later hears it right after it was built.
class Lifecycle {
 public:
  virtual ~Lifecycle() = default;
  virtual void onStartup() = 0;
};

// The container of all services of one instance of the library. A service is known by the key of its
// interface
// (`KEY`), is built when first asked for, and ends with the container.
class Injector : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.di.Injector";
  // The data are the key of the service that has just been built.
  static constexpr std::string_view SERVICE_CREATED = "service created";

  // A service made elsewhere, which the container doesn't end.
  virtual void initService(std::string_view key, rt::Ref<rt::Object> service) = 0;
  virtual bool providesService(std::string_view key) const = 0;
  // Raises an APIError when it can't be built.
  virtual rt::Ref<rt::Object> getService(std::string_view key) = 0;
  // All that the container has built by now, each once.
  virtual std::vector<rt::Ref<rt::Object>> services() const = 0;
  virtual void loadPrioritySingletons() = 0;

  template <class T>
  rt::Ref<T> getService() {
    return dynamic_cast<T*>(getService(T::KEY).get());
  }
  template <class T, class Call>
  void iterateServices(const Call& call) const {
    for (const rt::Ref<rt::Object>& each : services()) {
      if (T* fitting = dynamic_cast<T*>(each.get())) call(*fitting);
    }
  }
};

}  // namespace gs
