/*
 * Turns chat messages into the JSON in which they travel and back, under short keys that both
 * directions must spell alike.
 */
#include "gs/chat/ChatMessage.h"

namespace gs {

ChatMessage::ChatMessage(const rt::Value& json)
    : timestamp(json["ts"].number()),
      tag(json["t"].integer()),
      source(json["s"].text()),
      name(json["n"].text()),
      dest(json["d"].text()),
      body(json["b"].text()),
      item(json["i"].text()),
      request(json["r"].text()),
      user(json["u"].text()),
      userTag(json["ut"].text()),
      userData(json["ud"]) {}

rt::Value ChatMessage::asJSONValue() const {
  rt::Value json = rt::Value::object(
      {{"ts", timestamp}, {"t", tag}, {"s", source}, {"n", name}, {"d", dest}, {"b", body}});
  // These are left out when empty, while the six fields above always go, even as empty text or 0.
  const std::pair<const char*, const std::string&> more[] = {
      {"i", item}, {"r", request}, {"ut", userTag}, {"u", user}};
  for (const auto& [key, text] : more)
    if (!text.empty()) json.set(key, text);
  if (userData) json.set("ud", userData);
  return json;
}

}  // namespace gs
