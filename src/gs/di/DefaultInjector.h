#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "gs/di/Injector.h"

namespace gs {

// Builds services by a map from their keys to what serves them:
//
//   "com.orvo.Timid"                  the service of that key, or else one object of that class
//   "*com.orvo.Timid"                 a new object each time
//   {"class": "…", "singleton": false}  the same, where a key has the class's name
//   {"ref": "…"}                      the service of that key
class DefaultInjector : public Injector {
 public:
  explicit DefaultInjector(const rt::Value& serviceMap);

  void initService(std::string_view key, rt::Ref<rt::Object> service) override;
  bool providesService(std::string_view key) const override;
  rt::Ref<rt::Object> getService(std::string_view key) override;
  using Injector::getService;
  std::vector<rt::Ref<rt::Object>> services() const override;
  void loadPrioritySingletons() override;

 protected:
  // Whatever was built ends, the last one first.
  void onDispose() override;

 private:
  rt::Ref<rt::Object> build(const std::string& key);
  rt::Ref<rt::Object> construct(const std::string& key, std::string_view className, bool isSingleton);

  std::map<std::string, rt::Value, std::less<>> _map;
  std::map<std::string, rt::Ref<rt::Object>, std::less<>> _services;
  std::vector<rt::Ref<rt::Object>> _built;
  std::set<std::string, std::less<>> _inProgress;
};

}  // namespace gs
