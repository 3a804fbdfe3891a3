#pragma once

#include "gs/system/Environment.h"

namespace gs {

class DefaultEnvironment : public Environment {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init(const rt::Value& info) override;
  const rt::Value& startupInfo() const override;
  std::string qualify(std::string_view name) const override;
  std::string qualifyPath(std::string_view path) const override;
  std::string qualifyMessage(std::string_view message) const override;

 private:
  rt::Value _info;
  std::string _identifier;
};

}  // namespace gs
