#include "features/start/BaseStartupManager.h"

#include "runtime/core/Failure.h"

namespace match {
namespace {

std::string bareName(const ICommand& command) {
  const std::string name = rt::typeName(typeid(command));
  return name.substr(name.rfind(':') + 1);
}

}  // namespace

// A step may end inside its own `execute`, and this is called again before that returns.
void BaseStartupManager::execute() {
  if (const rt::Ref<ICommand> ended = std::exchange(_currentCommand, nullptr)) {
    ended->off<&BaseStartupManager::execute>(COMPLETE, *this);
    _questions.trackEvent("APP_ITEMLOAD_END", rt::Value::object({{"item_id", bareName(*ended)}}));
  }
  if (_commands.empty()) return dispatchEventWith(COMPLETE);
  const rt::Ref<ICommand> next = _commands.front();
  _commands.pop_front();
  _currentCommand = next;
  next->on<&BaseStartupManager::execute>(COMPLETE, *this);
  next->execute();
}

}  // namespace match
