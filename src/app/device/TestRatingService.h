#pragma once

#include "runtime/system/Files.h"
#include "runtime/system/NativeModules.h"

namespace match {

// A store without a page: it notes in "ratings.json" how often the player was "sent" there and how often the
// device has "asked". Its question is always answered with "later".
class TestRatingService final : public rt::NativeModule {
 public:
  explicit TestRatingService(rt::AppFolder& folder);
  // Where there is no other one.
  static void install(rt::NativeModules& modules, rt::AppFolder& folder);

  rt::Value call(std::string_view function, const rt::Value::List& arguments) override;

 private:
  void count(const char* what);

  rt::AppFolder& _folder;
  rt::Value _books;
  bool _isEnabled = false;
};

}  // namespace match
