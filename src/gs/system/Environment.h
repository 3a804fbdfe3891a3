#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// What the instance was started with, and how its names differ from those of other instances.
class Environment : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.environment.Environment";

  virtual void init(const rt::Value& info) = 0;
  // The descriptor: the instance's own copy, the same object for every service.
  virtual const rt::Value& startupInfo() const = 0;
  // "name-two" for the instance "two"; the game's own uses plain names.
  virtual std::string qualify(std::string_view name) const = 0;
  virtual std::string qualifyPath(std::string_view path) const = 0;
  virtual std::string qualifyMessage(std::string_view message) const = 0;
};

}  // namespace gs
