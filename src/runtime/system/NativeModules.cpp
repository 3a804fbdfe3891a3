/*
 * Connects the game with modules built by registered makers. Calls go straight through to the
 * module, while statuses and callbacks wait in two queues until update. Any thread may add a
 * status, so that queue has a mutex; the callbacks have none. NativeModules holds its contexts
 * weakly, so keeping one alive is up to whoever asked for it.
 */
#include "runtime/system/NativeModules.h"

#include <algorithm>
#include <memory>

namespace rt {

Value NativeModule::callGame(std::string_view method, const Value::List& arguments) {
  return _context && _context->_receiver ? _context->_receiver(method, arguments) : Value();
}

void NativeModule::sendStatus(std::string level, std::string code) {
  if (!_context) return;
  std::lock_guard lock(_context->_gate);
  _context->_statuses.emplace_back(std::move(level), std::move(code));
}

NativeContext::NativeContext(std::unique_ptr<NativeModule> module) : _module(module.release()) {
  if (_module) _module->_context = this;
}

Value NativeContext::call(std::string_view function, Value::List arguments) {
  if (!_module) return {};
  for (Value& argument : arguments) {
    // Even a module that calls the function at once then only queues it.
    if (argument.isFunction()) argument = later(std::move(argument));
  }
  // The call may end in the context's disposal.
  Ref<NativeContext> keep(this);
  // Disposal clears _module; this copy keeps the module alive until its call has returned.
  std::shared_ptr<NativeModule> module = _module;
  return module->call(function, arguments);
}

Value NativeContext::later(Value callback) {
  return Value::Function(
      [context = Weak<NativeContext>(this), callback](const Value::List& arguments) mutable {
        // The first call empties callback, so a second one finds nothing to queue.
        Value once = std::exchange(callback, {});
        if (context && !once.isAbsent()) context->_due.emplace_back(std::move(once), arguments);
        return Value();
      });
}

// When a listener throws, the rest waits for the next frame.
void NativeContext::update() {
  Ref<NativeContext> keep(this);
  std::unique_lock lock(_gate);
  // Counted beforehand, so what listeners add waits for the next update. The lock is released
  // while they run, since one of them may lead to sendStatus on this same thread.
  for (size_t count = _statuses.size(); count > 0; --count) {
    const auto [level, code] = std::move(_statuses.front());
    _statuses.pop_front();
    lock.unlock();
    dispatchEventWith(STATUS, false, Value::object({{"level", level}, {"code", code}}));
    lock.lock();
  }
  lock.unlock();
  // Emptiness is checked too, since a callback may dispose the context and clear the queue.
  for (size_t count = _due.size(); count > 0 && !_due.empty(); --count) {
    const auto [callback, arguments] = std::move(_due.front());
    _due.pop_front();
    callback.call(arguments);
  }
}

void NativeContext::onDispose() {
  _module = nullptr;
  _receiver = nullptr;
  _due.clear();
  EventDispatcher::onDispose();
}

void NativeModules::add(std::string_view id, std::string_view type, Make make) {
  _makers[{std::string(id), std::string(type)}] = std::move(make);
}

Ref<NativeContext> NativeModules::create(std::string_view id, std::string_view type) {
  auto maker = _makers.find({std::string(id), std::string(type)});
  Ref<NativeContext> context = make<NativeContext>(maker == _makers.end() ? nullptr : maker->second());
  if (context->isAvailable()) _contexts.emplace_back(context);
  return context;
}

void NativeModules::update() {
  // Goes by index, because a listener may create a context and make the vector grow.
  for (size_t i = 0; i < _contexts.size(); ++i) {
    if (Ref<NativeContext> context = _contexts[i].get()) context->update();
  }
  _contexts.erase(
      std::remove_if(_contexts.begin(), _contexts.end(), [](const auto& context) { return !context; }),
      _contexts.end());
}

}  // namespace rt
