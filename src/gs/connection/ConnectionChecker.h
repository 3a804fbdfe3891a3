#pragma once

#include <string>

#include "gs/system/Runtime.h"

namespace gs {

// Whether the server can be reached, as far as the last transfers tell. Each change is a
// "connectionStatusChangedEvt" with "connectionAvailable".
class ConnectionChecker : public rt::EventDispatcher {
 public:
  // A file at the root of the server that `url` leads to is asked for.
  ConnectionChecker(rt::Ref<Runtime> runtime, std::string_view url);

  // Its outcome is always told.
  void performInitialCheck();
  void notifyStatusChange(bool available, bool force = false);
  bool hasConnectivity() const { return _isAvailable; }

 private:
  rt::Ref<Runtime> _runtime;
  std::string _url;
  bool _isAvailable = false;
};

}  // namespace gs
