#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Value.h"

namespace rt {

class NativeContext;

// The platform's side of a native module: what a phone's system, or a stand-in for it, can do for the game.
class NativeModule {
 public:
  virtual ~NativeModule() = default;
  virtual Value call(std::string_view function, const Value::List& arguments) = 0;

 protected:
  // Calls the game's side by name; on the game's thread only.
  Value callGame(std::string_view method, const Value::List& arguments);
  // From any thread.
  void sendStatus(std::string level, std::string code);

 private:
  friend class NativeContext;
  NativeContext* _context = nullptr;
};

// The game's side of a native module. Without one behind it, every call answers with an absent value, which
// reads as false, 0, "" or an empty list. A function among the arguments is called in a later frame, and once
// at most.
class NativeContext : public EventDispatcher {
 public:
  // The data hold "level" and "code".
  static constexpr const char* STATUS = "status";
  using Receiver = std::function<Value(std::string_view method, const Value::List& arguments)>;

  explicit NativeContext(std::unique_ptr<NativeModule> module);

  bool isAvailable() const { return _module != nullptr; }
  Value call(std::string_view function, Value::List arguments = {});
  // Answers what the module calls by name.
  void setReceiver(Receiver receiver) { _receiver = std::move(receiver); }
  void update();

 protected:
  void onDispose() override;

 private:
  friend class NativeModule;
  Value later(Value callback);

  std::shared_ptr<NativeModule> _module;
  Receiver _receiver;
  std::deque<std::pair<Value, Value::List>> _due;
  std::mutex _gate;
  std::deque<std::pair<std::string, std::string>> _statuses;
};

// The modules that this platform has, by id and type.
class NativeModules {
 public:
  using Make = std::function<std::unique_ptr<NativeModule>()>;

  void add(std::string_view id, std::string_view type, Make make);
  // Always a context; it is not available when there is no such module.
  Ref<NativeContext> create(std::string_view id, std::string_view type);
  // Brings status events and callbacks; once a frame.
  void update();

 private:
  std::map<std::pair<std::string, std::string>, Make> _makers;
  std::vector<Weak<NativeContext>> _contexts;
};

}  // namespace rt
