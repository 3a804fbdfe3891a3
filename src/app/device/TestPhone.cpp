/*
 * Plays the native libraries of a phone, with answers from a record. install reads the record and
 * registers a factory for each module. Phone answers for the device and passes what it doesn't
 * know to the notification service it derives from; Notebook writes calls down, and Friends plays
 * logins, questions and dialogs. They share one file, where note adds calls under the name of a
 * service. Phone and Friends wrap their results in an object with a status.
 */
#include "app/device/TestPhone.h"

#include <fstream>
#include <memory>
#include <sstream>

#include "app/device/AdNetwork.h"
#include "app/device/Facebook.h"
#include "app/device/OrvoMobile.h"
#include "app/device/TestNotificationService.h"
#include "app/device/TestRatingService.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

constexpr std::string_view BOOKS = "phone.json";

// Reads the whole file and writes it again for each call, so that what other services and earlier
// runs have noted stays. An entry is a pair of the function and its arguments: a share is added
// under "share" as ["share", [...]].
void note(rt::AppFolder& folder, std::string_view service, std::string_view function,
          const rt::Value::List& arguments) {
  rt::Value books = folder.exists(BOOKS) ? folder.readJson(BOOKS) : rt::Value();
  rt::Value calls = books[service];
  calls.push(rt::Value::list({function, rt::Value(arguments)}));
  books.set(service, calls);
  folder.write(BOOKS, rt::writeJson(books, 1));
}

// Answers as the native side of the phone's library does.
class Phone final : public TestNotificationService {
 public:
  Phone(rt::System& system, const rt::Clock& clock, rt::Value record)
      : TestNotificationService(system.data, clock), _system(system), _record(std::move(record)) {}

  rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
    if (function == "setAppObject") return {};
    // exchange gives false only the first time, so the link goes to the game once, with the first
    // call other than setAppObject. The flag is set before callGame, so a call made from within
    // onOpenURL doesn't bring the link again.
    if (_record["link"] && !std::exchange(_isOpened, true)) callGame("onOpenURL", {_record["link"]});
    return rt::Value::object({{"status", 0}, {"result", answer(function, arguments)}});
  }

 private:
  rt::Value answer(std::string_view function, const rt::Value::List& arguments) {
    if (function == "getDeviceInfo") return _record["device"].clone();
    if (function == "writeBytes") {
      std::ofstream file(arguments.at(1).text(), std::ios::binary | std::ios::trunc);
      // The flush makes a failed write show in the stream before it is tested below. An answer
      // without a value means success.
      file << arguments.at(0).text() << std::flush;
      return file ? rt::Value() : rt::Value("it can't be written");
    }
    if (function == "share") {
      note(_system.data, "share", function, arguments);
      callGame("onShareFinished", {"test", NativeShareCompletedEvent::RESULT_COMPLETED});
      return {};
    }
    if (function == "registerAppForAdNetworkAttribution" || function == "registerAdNetworkPurchase") {
      note(_system.data, "adNetwork", function, arguments);
      return rt::Value::object({{"code", 0}, {"logInfo", "registered"}, {"conversionValue", 1}});
    }
    if (function == "showAdNetworkTrackingConsentDialog") {
      note(_system.data, "adNetwork", function, {});
      // The first argument is the game's callback. Without a "consent" in the record the dialog
      // answers AUTHORIZED, while getAdNetworkAuthTrackingStatus gives the entry as it is.
      return arguments.at(0).call({_record["consent"].integer(TrackingStatus::AUTHORIZED)});
    }
    if (function == "getAdNetworkAuthTrackingStatus") return _record["consent"];
    return TestNotificationService::call(function, arguments);
  }

  rt::System& _system;
  const rt::Value _record;
  bool _isOpened = false;
};

// Only writes down what it's told.
class Notebook final : public rt::NativeModule {
 public:
  Notebook(rt::AppFolder& folder, const char* service) : _folder(folder), _service(service) {}
  rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
    // Whoever has the token can write to the phone.
    if (function == "setPushToken") return call("hasPushToken", {true});
    if (function != "setAppObject") note(_folder, _service, function, arguments);
    return {};
  }

 private:
  rt::AppFolder& _folder;
  const char* _service;
};

// The kit of the friends' network. Tokens open accounts, so it writes none down.
class Friends final : public rt::NativeModule {
 public:
  // _isLoggedIn reads the member _script, as the parameter has been moved from by then, so _script
  // has to stay declared before it.
  Friends(rt::AppFolder& folder, rt::Value script)
      : _folder(folder), _script(std::move(script)), _isLoggedIn(_script["isLoggedIn"]) {}

  rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
    if (function == "setAppObject") return {};
    if (function == "applicationId") callGame("onFBInitialized", {});
    return rt::Value::object({{"status", 0}, {"result", answer(function, arguments)}});
  }

 private:
  rt::Value answer(std::string_view function, const rt::Value::List& arguments) {
    if (function == "isSessionValid") return _isLoggedIn;
    if (function == "accessToken") return _isLoggedIn ? _script["accessToken"] : rt::Value();
    if (function == "logout") _isLoggedIn = false;
    // A logout without arguments ends here, with the state changed but nothing noted. Further down
    // the last argument is taken for the callback.
    if (arguments.empty()) return {};
    const rt::Value& callback = arguments.back();
    if (function != "refreshCurrentAccessToken") note(_folder, "friends", function, arguments);
    if (function == "graph") {
      const rt::Value& known = _script["answers"][arguments[0].text()];
      return callback.call({known ? known : rt::Value::object({{"error", "unknown"}})});
    }
    if (function == "showDialog")
      return callback.call({Facebook::DIALOG_SUCCESS, _script["answers"][arguments[0].text()]});
    // Finds "login" as well as "Login" within a name, but not "logout".
    if (function.find("ogin") != function.npos) {
      const rt::Value end = _script["login"].text(SessionEvent::LOGIN);
      // A login that fails or is canceled leaves an open session open; only logout closes it.
      _isLoggedIn |= end == SessionEvent::LOGIN;
      return callback.call({rt::Value::object({{"eventType", end}})});
    }
    return callback.call();
  }

  rt::AppFolder& _folder;
  const rt::Value _script;
  bool _isLoggedIn;
};

}  // namespace

bool TestPhone::install(rt::System& system, const rt::Clock& clock, const std::string& file) {
  std::stringstream text;
  // A file that can't be opened leaves the text empty, and the check for "maker" below then turns
  // it away.
  text << std::ifstream(file).rdbuf();
  rt::ParseError error;
  const rt::Value record = rt::parseJson(text.str(), &error);
  if (!record["maker"].isText()) {
    rt::logError(record.isAbsent() ? error.at(file) : file + ": there is no \"maker\" in it");
    return false;
  }
  system.device.set("maker", record["maker"]);
  // The factory captures the record by value but the system and the clock by reference, so these
  // two have to outlive its use.
  system.modules.add("com.orvo.mobile", "com.orvo.mobile.OrvoMobile",
                     [&system, &clock, record] { return std::make_unique<Phone>(system, clock, record); });
  for (const auto& [id, type, service] :
       {std::tuple("com.orvo.crashlytics", "com.orvo.crashlytics.CrashlyticsLib", "crashes"),
        {"com.orvo.attribution", "com.orvo.attribution.Attribution", "attribution"}})
    system.modules.add(
        id, type, [&system, service = service] { return std::make_unique<Notebook>(system.data, service); });
  if (const rt::Value friends = record["friends"]) {
    system.modules.add(Facebook::EXTENSION_ID, rt::join(Facebook::EXTENSION_ID, '.', Facebook::CONTEXT),
                       [&system, friends] { return std::make_unique<Friends>(system.data, friends); });
  }
  TestRatingService::install(system.modules, system.data);
  return true;
}

}  // namespace match
