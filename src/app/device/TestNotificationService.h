#pragma once

#include "runtime/core/Clock.h"
#include "runtime/system/Files.h"
#include "runtime/system/NativeModules.h"

namespace match {

// Keeps notifications where there is no phone that does, on the disk and whatever happens to the game. It
// shows none. Those whose time has come are given to the game when that cancels all of them, which it does at
// its start and when the player returns: as if the player had come by the last one. Whoever asks to be
// allowed to notify is allowed.
class TestNotificationService : public rt::NativeModule {
 public:
  TestNotificationService(rt::AppFolder& folder, const rt::Clock& clock);
  // Where there is no other one. The game has to be started after this.
  static void install(rt::NativeModules& modules, rt::AppFolder& folder, const rt::Clock& clock);

  rt::Value call(std::string_view function, const rt::Value::List& arguments) override;

 private:
  void write();
  void plan(rt::Value notification);
  void giveDue();
  void allow();
  void addChannel(const rt::Value& channel);
  void removeChannel(std::string_view id);

  rt::AppFolder& _folder;
  const rt::Clock& _clock;
  // "planned" notifications, "channels", the icon's "badge", and whether the player "allowed" them.
  rt::Value _books;
};

}  // namespace match
