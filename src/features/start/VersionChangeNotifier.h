#pragma once

#include <string>

#include "gs/persist/Persistence.h"

namespace match {

// Knows whether this is the first start on the device, the first one after an update, or one like any other.
// An update is announced on the bus, once.
class VersionChangeNotifier final : public rt::Object, public gs::Persistable {
 public:
  // Without a place to keep things every start is the first.
  VersionChangeNotifier(rt::EventDispatcher& bus, gs::Persistence* persistence);

  bool versionChanged() const { return _currentVersion != _previousVersion; }
  const std::string& currentVersion() const { return _currentVersion; }
  const std::string& previousVersion() const { return _previousVersion; }
  bool isInstalled() const { return _isInstalled; }
  void setInstalled(bool installed) { _isInstalled = installed; }

  std::string_view persistableName() const override {
    return "com.vessoria.match.controller.VersionChangeNotifier";
  }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  std::string _currentVersion, _previousVersion;
  bool _isInstalled = false;
};

}  // namespace match
