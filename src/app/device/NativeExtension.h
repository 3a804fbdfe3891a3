#pragma once

#include <functional>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

#include "runtime/core/Timers.h"
#include "runtime/system/NativeModules.h"
#include "runtime/system/System.h"

namespace match {

// What wrappers of native modules stand on. The program sets it once; without it every module is missing.
struct NativePlatform {
  rt::System* system = nullptr;
  rt::Timers* timers = nullptr;

  static NativePlatform current;
};
inline NativePlatform NativePlatform::current;

// A wrapper's own side of its extension: whom the native side tells and calls.
class ExtensionOwner {
 public:
  virtual ~ExtensionOwner() = default;
  // A status that means something to this wrapper only.
  virtual void onStatus(std::string_view /*level*/, std::string_view /*code*/) {}
  virtual rt::Value onCall(std::string_view method, const rt::Value::List& /*arguments*/) {
    throw std::invalid_argument("there is no method " + std::string(method));
  }
};

// A function for the native side, which answers with one value.
rt::Value nativeCallback(std::function<void(const rt::Value& answer)> callback);
// What it sends as JSON; it hears of it when that is none.
rt::Value nativeMessage(const rt::Value& text);

// Who an extension says it is.
struct ANEInfo {
  std::string id;
  std::string version;
  std::string description;
  bool isSnapshot() const { return description.find('*') != std::string::npos; }
};

// The game's end of a native extension whose functions answer with plain values. It hands out tickets, keeps
// values for the native side until they are released, and tells it what a value is. Whether there is such an
// extension is settled when this is made.
class NativeExtension : public rt::EventDispatcher {
 public:
  // `type` is the class of the extension's context, "Ratings".
  NativeExtension(ExtensionOwner& owner, std::string_view id, std::string_view type);

  bool contextAvailable() const { return _context && _context->isAvailable(); }
  // Absent without an extension.
  virtual rt::Value call(std::string_view function, const rt::Value::List& arguments = {});

 protected:
  void onCreated() override;
  void onDispose() override;

  virtual void onStatus(std::string_view level, std::string_view code);
  // What the native side calls by name.
  virtual rt::Value onCall(std::string_view method, const rt::Value::List& arguments);
  bool answer(std::string_view method, const rt::Value::List& arguments, rt::Value& result);

  ExtensionOwner& _owner;
  const std::string _id;

 private:
  void onStatusEvent(rt::Event& event);

  const std::string _type;
  rt::Ref<rt::NativeContext> _context;
  std::map<int, rt::Value> _pool;
  int _lastId = 0;
};

}  // namespace match
