#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "gs/core/ServiceMaker.h"
#include "gs/di/Injector.h"
#include "runtime/core/Class.h"

namespace gs {

// What a constructor gets from the container.
template <class T>
struct Needed {
  rt::Ref<T> service;
  operator rt::Ref<T>() const { return service; }
};

// The class of a service, by name and with the services that its constructor takes, in order:
//
//   const rt::Class& TidyClock::type() {
//     static const rt::Class& type = service<TidyClock, Environment,
//     SystemServices>("com.orvo.gs.TidyClock"); return type;
//   }
//   RT_CLASS(TidyClock)
//
// with the constructor `TidyClock(rt::Ref<Environment>, rt::Ref<SystemServices>)`.
template <class T, class... Needs>
rt::Class::Definition<T> service(std::string_view name) {
  rt::Class::Definition<T> definition = rt::Class::define<T>(name, rt::Object::type());
  definition.template constructor<Needed<Needs>...>().services({std::string(Needs::KEY)...});
  if constexpr (std::is_base_of_v<PriorityService, T>) definition.interface(PriorityService::KEY);
  return definition;
}

}  // namespace gs

template <class T>
struct rt::FromValue<gs::Needed<T>> {
  static gs::Needed<T> get(const Value& value) {
    T* service = value.instance<T>();
    if (!service) throw gs::WrongService{value.instance<Object>(), T::KEY};
    return {service};
  }
};
