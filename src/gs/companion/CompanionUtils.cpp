/*
 * Picks parts out of configurations, marks and recognises messages, and packs JSON texts behind a
 * length of 4 bytes. What frame writes, unframe takes back from one whole message, while read
 * gathers pieces of a stream until a message is complete.
 */
#include "gs/companion/CompanionUtils.h"

#include <stdexcept>

#include "runtime/core/Json.h"

namespace gs {
namespace {

constexpr const char *SIGNATURE_KEY = "signature", *SIGNATURE = "companion";
constexpr size_t HEAD = 4;

size_t lengthIn(std::string_view bytes) {
  size_t length = 0;
  // The bytes 0, 0, 1, 2 give 258. Callers check that 4 bytes are there, and the cast keeps bytes
  // from 128 up from turning negative.
  for (size_t i = 0; i < HEAD; ++i) length = length << 8 | static_cast<unsigned char>(bytes[i]);
  if (length > SocketDataReader::LARGEST_MESSAGE) throw std::runtime_error("the message is too long");
  return length;
}

}  // namespace

rt::Value CompanionUtils::signedMessage(std::string_view id) {
  return rt::Value::object({{"id", id}, {SIGNATURE_KEY, SIGNATURE}});
}

bool CompanionUtils::fromCompanionApp(const rt::Value& message) {
  return message[SIGNATURE_KEY] == SIGNATURE;
}

bool CompanionUtils::isAnnounceMsg(const rt::Value& message) {
  return message["id"] == CompanionCommand::COMPANION_MSG_ANNOUNCE;
}

rt::Value CompanionUtils::getConfigFromKeyPaths(const rt::Value& config, const rt::Value& keyPaths) {
  rt::Value selection = rt::Value::object();
  for (const auto& [key, wanted] : keyPaths.members()) {
    if (!config.has(key)) continue;
    // From {a: 1, b: {c: 2, d: 3}} the paths {b: {c: 1}, z: 1} select {b: {c: 2}}; the number's
    // value doesn't matter.
    selection.set(key, wanted.isNumber() ? config[key].clone() : getConfigFromKeyPaths(config[key], wanted));
  }
  return selection;
}

std::string SocketDataReader::frame(const rt::Value& message) {
  const std::string text = rt::writeJson(message);
  std::string bytes;
  for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(text.size() >> shift & 0xFF);
  return bytes + text;
}

std::string SocketDataReader::unframe(std::string_view bytes) {
  if (bytes.size() < HEAD || lengthIn(bytes) != bytes.size() - HEAD)
    throw std::runtime_error("the message has another length");
  return std::string(bytes.substr(HEAD));
}

void SocketDataReader::read(std::string_view bytes,
                            const std::function<void(const std::string& text)>& complete) {
  _bytes += bytes;
  while (_bytes.size() >= HEAD) {
    // When this throws, the bytes stay, so each later read throws again until reset is called.
    const size_t length = lengthIn(_bytes);
    if (_bytes.size() < HEAD + length) return;
    const std::string text = _bytes.substr(HEAD, length);
    // Taken out before complete is called, so the callback may call reset, and a throw from it
    // doesn't bring the same message again.
    _bytes.erase(0, HEAD + length);
    if (!text.empty()) complete(text);
  }
}

}  // namespace gs
