#include "app/device/TestRatingService.h"

#include <memory>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr std::string_view FILE_NAME = "ratings.json";

}  // namespace

void TestRatingService::install(rt::NativeModules& modules, rt::AppFolder& folder) {
  modules.add("com.orvo.ratings", "com.orvo.ratings.Ratings",
              [&folder] { return std::make_unique<TestRatingService>(folder); });
}

TestRatingService::TestRatingService(rt::AppFolder& folder)
    : _folder(folder), _books(folder.exists(FILE_NAME) ? folder.readJson(FILE_NAME) : rt::Value()) {}

void TestRatingService::count(const char* what) {
  _books.set(what, _books[what].integer() + 1);
  rt::FileError error;
  if (!_folder.write(FILE_NAME, rt::writeJson(_books), &error)) rt::logError(error.text);
}

rt::Value TestRatingService::call(std::string_view function, const rt::Value::List& arguments) {
  if (function == "isAppiraterEnabled") return _isEnabled;
  if (function == "setAppiraterEnabled") _isEnabled = arguments.at(0).boolean();
  if (function == "rateApp") count("sent");
  if (function == "showRatePopup") {
    count("asked");
    sendStatus("RATE_STATUS", "kEventDidOptToRemindLater");
  }
  return {};
}

}  // namespace match
