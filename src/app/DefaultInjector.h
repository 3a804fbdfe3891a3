#pragma once

#include <map>
#include <string>
#include <string_view>

#include "runtime/core/Class.h"
#include "runtime/core/Object.h"

namespace match {

// Builds objects together with the services that their constructors ask for (see rt::Class::services), and
// keeps one of each class. What can't be built raises a gs::APIError that names the class.
class DefaultInjector {
 public:
  // The app's bus is a plain dispatcher, which has no class of its own.
  static constexpr std::string_view DISPATCHER = "rt.EventDispatcher";

  bool hasService(std::string_view name) const;
  // The one that is there, else a new one.
  rt::Ref<rt::Object> getService(std::string_view name);
  // A new one, which takes the place of an earlier one.
  rt::Ref<rt::Object> buildService(std::string_view name);
  template <class T>
  rt::Ref<T> getService() {
    constexpr bool isDispatcher = std::is_same_v<T, rt::EventDispatcher>;
    return dynamic_cast<T*>(getService(isDispatcher ? DISPATCHER : std::string_view(T::type().name())).get());
  }
  void dispose() { _services.clear(); }

 private:
  std::map<std::string, rt::Ref<rt::Object>, std::less<>> _services;
};

}  // namespace match
