#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"

namespace gs {

// Thrown while a constructor's services are handed over: this one isn't what it asks for.
struct WrongService {
  const rt::Object* found;
  std::string_view wanted;
};

// Makes objects of classes that are known by name, with the services that their constructors ask for (see
// rt::Class::services). What can't be made raises an APIError that names it.
class ServiceMaker {
 public:
  static constexpr size_t MOST_ARGUMENTS = 10;
  using Provide = std::function<rt::Ref<rt::Object>(const std::string& key)>;

  ServiceMaker() = delete;
  // "*match::Board" is "match.Board".
  static std::string getClassName(std::string_view name);
  // `key` is what the object is to serve as, where that isn't its class.
  static rt::Ref<rt::Object> make(std::string_view className, const Provide& provide,
                                  std::string_view key = {});
};

}  // namespace gs
