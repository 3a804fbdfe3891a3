#pragma once

#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"
#include "runtime/system/Http.h"

namespace rt {

// Knows when the device's network has changed, and finds out whether an address can be reached.
class Network : public EventDispatcher {
 public:
  // An interface or an address of the device came or went.
  static constexpr const char* CHANGED = "networkChange";
  // A probe has ended; the data tell whether its address answered, with whatever status.
  static constexpr const char* STATUS = "networkStatus";

  explicit Network(Http& http);
  ~Network() override;

  // One probe at a time: while one runs, further calls do nothing.
  void probe(std::string_view url);
  bool isProbing() const { return _isProbing; }
  // Looks for changes; once a frame.
  void update();

 private:
  Http& _http;
  int _news;
  bool _isProbing = false;
};

}  // namespace rt
