#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace gs {

// What game and tool say to each other: JSON, each message behind its length, a number of 4 bytes whose
// first is the highest. The tool signs what it sends to everybody.
struct CompanionCommand {
  static constexpr std::string_view READ_CONFIGURATION = "readConfiguration", CONFIGURATION = "configuration",
                                    UPDATE_CONFIGURATION = "update", RESET_CONFIGURATION = "reset",
                                    READ_METRICS = "readMetrics", METRICS = "metrics",
                                    SHOW_STATS = "showStats", PING = "ping", PONG = "pong",
                                    CONNECT = "connect", COMPANION_MSG_ANNOUNCE = "companion";
};

struct CompanionUtils {
  // Tests take another, since others may play on the same machine.
  static inline int PORT = 53474;

  static rt::Value signedMessage(std::string_view id);
  static bool fromCompanionApp(const rt::Value& message);
  static bool isAnnounceMsg(const rt::Value& message);
  // The members that `keyPaths` has too: whole where it has a number, else what the object there names.
  static rt::Value getConfigFromKeyPaths(const rt::Value& config, const rt::Value& keyPaths);
};

// Cuts a stream into messages, however it comes.
class SocketDataReader {
 public:
  // Longer ones are a mistake, or none of ours.
  static constexpr size_t LARGEST_MESSAGE = 4 << 20;

  static std::string frame(const rt::Value& message);
  // The text of the one message that the bytes are; throws a std::runtime_error for anything else.
  static std::string unframe(std::string_view bytes);

  // Throws for a message that is too long: nothing behind it can be understood.
  void read(std::string_view bytes, const std::function<void(const std::string& text)>& complete);
  void reset() { _bytes.clear(); }

 private:
  std::string _bytes;
};

}  // namespace gs
