#pragma once

#include "app/device/AttributionSdk.h"

namespace match {

// Tells the service that finds out which ad has brought a player what they have reached. "attribution" in the
// gameConfig has the tokens by which it knows the game and the events.
class AdjustManager final : public rt::Object {
 public:
  // Without network what is told waits there.
  void init(bool isOnline);
  bool prepped() const { return _prepped; }

  void onSocial() { send("social"); }
  void onStoreBuy() { send("sale"); }
  // Level 14 and level 24 of the whole map count as steps of signing up.
  void onCompleteGame(int levelId);

 private:
  void send(const char* event);

  const rt::Ref<AttributionSdk> _sdk = rt::make<AttributionSdk>();
  rt::Value _tokens;
  bool _prepped = false;
};

}  // namespace match
