#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace rt {

// What makes sounds heard. It follows what the sound system says, and nothing waits for it: without a device
// it swallows all that it is told.
class Speaker {
 public:
  using Id = uint64_t;
  struct Voice {
    Id id = 0;
    std::string path;
    double fromSeconds = 0;
    bool loops = false;
    double volume = 1;
  };

  virtual ~Speaker() = default;
  virtual void start(const Voice& voice) = 0;
  virtual void setVolume(Id id, double volume) = 0;
  virtual void stop(Id id) = 0;
  // Rises when everything that sounded has been lost and can be started anew, as when another device took
  // over.
  virtual int restarts() const = 0;

  // The machine's own, on a thread that decodes and feeds it.
  static std::unique_ptr<Speaker> open();
};

}  // namespace rt
