#pragma once

#include "app/DefaultInjector.h"

namespace match {

// The services of the running game: one of each class, made when somebody first asks for it.
class InjectionManager {
 public:
  rt::Ref<rt::Object> getService(std::string_view name) { return _injector.getService(name); }
  rt::Ref<rt::Object> buildService(std::string_view name) { return _injector.buildService(name); }
  template <class T>
  rt::Ref<T> getService() {
    return _injector.getService<T>();
  }
  void dispose() { _injector.dispose(); }

 private:
  DefaultInjector _injector;
};

}  // namespace match
