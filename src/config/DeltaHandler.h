#pragma once

#include <map>
#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match {

// Lays the server's page of a config's name over that config, for files that are read by name and don't go
// through the parser. A page is an object like the config itself, in which two values mean more than they
// say:
// {"__tuning": value} replaces without merging, and "__del" deletes a member or cuts a list off.
class DeltaHandler : public rt::EventDispatcher {
 public:
  // The server's configs have changed.
  static constexpr std::string_view CHANGE = "change";
  // A config says in which group of a test this player is: {testId, groupId}.
  static constexpr std::string_view AB_TEST_IN_CONFIG = "abTestInConfig";

  // Until they have started there are no pages.
  void setServices(rt::EventDispatcher& services);

  // False when nothing has changed since the page was last written into this config.
  bool isUpdateNeeded(std::string_view config) const;
  void resetConfigTimes() { _written.clear(); }
  rt::Value getGSConfig(std::string_view config) const;
  // Changes `data` in place and hands it back.
  rt::Value applyDeltas(rt::Value data, std::string_view config, bool force = false);
  void onConfigChange();

 private:
  rt::Weak<rt::EventDispatcher> _services;
  // Changes of the server's configs; and how many there had been when a config was written.
  int _changes = 0;
  std::map<std::string, int, std::less<>> _written;
};

}  // namespace match
