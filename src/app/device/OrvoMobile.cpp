#include "app/device/OrvoMobile.h"

#include <cmath>
#include <fstream>

#include "app/Logging.h"
#include "runtime/core/Class.h"
#include "runtime/core/Failure.h"

namespace match {
namespace {

constexpr double TABLET_INCHES = 6;

// What the native side sends as text; it hears of it when that is no JSON.
rt::Value parsed(const rt::Value& text) {
  rt::ParseError error;
  rt::Value value = rt::parseJson(text.text(), &error);
  if (value.isAbsent()) throw std::invalid_argument(error.at("a native message"));
  return value;
}

}  // namespace

DisplayCutoutMode::DisplayCutoutMode(int value) : value(value) {
  if (value < DEFAULT || value > NEVER) throw std::invalid_argument("The display cutout mode is invalid");
}

// By name, for those who lie too low to know the class.
const rt::Class& OrvoMobile::type() {
  static const rt::Class& type =
      rt::Class::define<OrvoMobile>("com.orvo.mobile.OrvoMobile", rt::Object::type())
          .operation("deviceInfo", [](const rt::Value::List&) { return deviceInfo(); })
          .operation("log",
                     [](const rt::Value::List& arguments) {
                       log(arguments.at(0).text());
                       return rt::Value();
                     })
          .operation("writeBytes",
                     [](const rt::Value::List& arguments) {
                       writeBytes(arguments.at(0).text(), arguments.at(1).text());
                       return rt::Value();
                     })
          .operation("appInstalled",
                     [](const rt::Value::List& arguments) {
                       return rt::Value(appInstalled(arguments.at(0).text()));
                     })
          // A function of the event's data, for as long as the game runs.
          .operation("addEventListener", [](const rt::Value::List& arguments) {
            addEventListener(
                arguments.at(0).text(), current(),
                [listener = arguments.at(1)](rt::Event& event) { listener.call({event.data()}); });
            return rt::Value();
          });
  return type;
}
RT_CLASS(OrvoMobile)

OrvoMobile& OrvoMobile::current() {
  if (!_current) _current = rt::make<OrvoMobile>();
  return *_current;
}

void OrvoMobile::onCreated() {
  _library = rt::make<NativeLibrary>(*this, "com.orvo.mobile", "OrvoMobile");
}

void OrvoMobile::init(rt::Stage* stage) {
  current()._stage = stage;
  Logging::trace("the phone is ", library().contextAvailable() ? "there" : "missing");
}

rt::Point OrvoMobile::stageSize() {
  const rt::Stage* stage = current()._stage.get();
  return stage ? rt::Point{stage->stageWidth(), stage->stageHeight()} : rt::Point();
}

rt::Value OrvoMobile::call(std::string_view function, const rt::Value::List& arguments) {
  return library().contextAvailable() ? library().call(function, arguments) : rt::Value(nullptr);
}

rt::Value OrvoMobile::record(std::string_view function) {
  rt::Value answer = call(function);
  return answer.isObject() ? answer : rt::Value::object();
}

void OrvoMobile::log(std::string_view message) {
  Logging::trace("NativeLog: ", message);
  call("nativeLog", {message});
}

double OrvoMobile::screenSize() {
  if (library().contextAvailable()) return rt::toNumber(call("screenSize"));
  const rt::Stage* stage = current()._stage.get();
  const rt::System* system = NativePlatform::current.system;
  const double dpi = system ? system->device.fact("dpi").number() : 0;
  if (!stage || dpi <= 0) return 0;
  return std::hypot(stage->stageWidth(), stage->stageHeight()) * stage->contentScale() / dpi;
}

bool OrvoMobile::isTablet() {
  return library().contextAvailable() ? bool(call("isTablet")) : screenSize() >= TABLET_INCHES;
}

// Without an extension the window may still know.
std::optional<SafeAreaInset> OrvoMobile::safeAreaInset() {
  if (const rt::Value inset = call("getSafeAreaInset")) {
    return SafeAreaInset{inset["top"].integer(), inset["bottom"].integer(), inset["left"].integer(),
                         inset["right"].integer()};
  }
  if (!NativePlatform::current.system) return {};
  const rt::Device::Insets inset = NativePlatform::current.system->device.insets();
  if (!inset.top && !inset.bottom && !inset.left && !inset.right) return {};
  return SafeAreaInset{inset.top, inset.bottom, inset.left, inset.right};
}

void OrvoMobile::addEventListener(std::string_view type, rt::Object& owner, rt::EventDispatcher::Call call) {
  library().on(type, owner, call);
  replayLinks(type, call);
}

void OrvoMobile::replayLinks(std::string_view type, const rt::EventDispatcher::Call& call) {
  if (type != EVENT_OPEN_URL) return;
  // A listener may make more of them.
  const std::vector<std::string> links = current()._links;
  for (const std::string& link : links) {
    rt::Event event(EVENT_OPEN_URL, false, link);
    call(event);
  }
}

void OrvoMobile::showNativePopup(std::string_view title, std::string_view message,
                                 const std::vector<std::string>& buttons, Answer callback) {
  current()._dialogCallback = std::move(callback);
  rt::Value::List arguments = {title, message};
  for (size_t i = 0; i < 3; ++i) arguments.push_back(i < buttons.size() ? rt::Value(buttons[i]) : nullptr);
  call("showNativePopup", arguments);
}

void OrvoMobile::requestPlatformPermissions(const std::vector<std::string_view>& names, Answer callback) {
  current()._permissionCallback = callback;
  rt::Value list = rt::Value::list();
  for (std::string_view name : names) list.push(name);
  call("requestPlatformPermissions", {list, rt::Value::Function([callback](const rt::Value::List& answer) {
                                        if (callback && !answer.empty()) callback(answer[0]);
                                        return rt::Value();
                                      })});
}

void OrvoMobile::writeBytes(std::string_view bytes, const std::string& path) {
  if (library().contextAvailable()) {
    const rt::Value error = call("writeBytes", {bytes, path});
    if (error) throw std::runtime_error("Failed to write data at " + path + " , e: " + rt::toText(error));
    return;
  }
  std::ofstream file(path, std::ios::binary | std::ios::trunc);
  file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  file.close();
  if (!file) throw std::runtime_error("Failed to write data at " + path);
}

void OrvoMobile::onStatus(std::string_view level, std::string_view code) {
  if (level == "DEVICE_INFO_READY") {
    _library->dispatchEventWith(EVENT_DEVICE_INFO_READY, false, "");
  } else if (level == "LOW_MEMORY_WARNING") {
    _library->dispatchEventWith(EVENT_LOW_MEMORY_WARNING, false, "");
  } else if (level == CONNECTIVITY_CHANGED) {
    _library->dispatchEventWith(CONNECTIVITY_CHANGED, false, rt::Value::object({{"connectionType", code}}));
  }
}

rt::Value OrvoMobile::onCall(std::string_view method, const rt::Value::List& arguments) {
  const rt::Value first = arguments.empty() ? rt::Value() : arguments.front();
  if (method == "onOpenURL") {
    onOpenURL(first.text());
  } else if (method == "onEventReceived") {
    onEventReceived(parsed(first));
  } else if (method == "onCallbackReceived") {
    onCallbackReceived(parsed(first));
  } else {
    return ExtensionOwner::onCall(method, arguments);
  }
  return {};
}

void OrvoMobile::onOpenURL(const std::string& link) {
  _links.push_back(link);
  _library->dispatchEventWith(EVENT_OPEN_URL, false, link);
}

void OrvoMobile::onEventReceived(const rt::Value& event) {
  if (event["event"].text() == DISPLAY_CUTOUT_CHANGED_EVENT)
    _library->dispatchEventWith(DISPLAY_CUTOUT_CHANGED_EVENT);
}

void OrvoMobile::onCallbackReceived(const rt::Value& answer) {
  try {
    const rt::Value response = parsed(answer["Data"])["response"];
    const int id = answer["CallbackId"].integer();
    // It may ask the next question, which takes its place.
    const Answer callback = id == DIALOG_CALLBACK    ? _dialogCallback
                            : id == REQUEST_CALLBACK ? _permissionCallback
                                                     : Answer([](const rt::Value&) {});
    callback(response);
  } catch (const std::exception& error) {
    log(error.what());
  }
}

}  // namespace match
