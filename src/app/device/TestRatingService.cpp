/*
 * Plays the ratings extension: calls come in by name, and the two that would show something on a
 * phone are counted in a file instead.
 */
#include "app/device/TestRatingService.h"

#include <memory>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr std::string_view RATINGS_FILE = "ratings.json";

}  // namespace

void TestRatingService::install(rt::NativeModules& modules, rt::AppFolder& folder) {
  modules.add("com.orvo.ratings", "com.orvo.ratings.Ratings",
              [&folder] { return std::make_unique<TestRatingService>(folder); });
}

TestRatingService::TestRatingService(rt::AppFolder& folder)
    : _folder(folder), _books(folder.exists(RATINGS_FILE) ? folder.readJson(RATINGS_FILE) : rt::Value()) {}

// Goes on from the number of earlier runs, which the constructor has read: a "sent" of 2 becomes
// 3.
void TestRatingService::count(const char* what) {
  _books.set(what, _books[what].integer() + 1);
  rt::FileError error;
  if (!_folder.write(RATINGS_FILE, rt::writeJson(_books), &error)) rt::logError(error.text);
}

rt::Value TestRatingService::call(std::string_view function, const rt::Value::List& arguments) {
  // This setting isn't written to the file, so a new object starts with false again.
  if (function == "isAppiraterEnabled") return _isEnabled;
  if (function == "setAppiraterEnabled") _isEnabled = arguments.at(0).boolean();
  if (function == "rateApp") count("sent");
  if (function == "showRatePopup") {
    count("asked");
    // Ratings::onStatus turns this pair into CLICK_LATER.
    sendStatus("RATE_STATUS", "kEventDidOptToRemindLater");
  }
  return {};
}

}  // namespace match
