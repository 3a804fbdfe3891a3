#pragma once

#include "gs/backend/Backend.h"

namespace gs {

// Sends nothing and answers nothing: requests wait for ever.
class NullBackend : public Backend {
 public:
  static const rt::Class& type();
  bool isConnected() const override { return false; }
  std::string clientId() const override { return {}; }
  void connect(Connected, Failed) override {}
  void sendRequest(const BackendRequest&) override {}
  void cancelRequest(uint32_t) override {}
};

}  // namespace gs
