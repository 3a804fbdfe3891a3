/*
 * Each question to the server becomes a command that waits its turn in the queue. Running one
 * starts a timer, sends the request through the client method that fits its name, and leaves the
 * command open. A reply, an exception while asking and the timeout all end in answer(), which
 * passes the result to the callback and then completes the command.
 */
#include "features/profile/GSAsyncQueue.h"

#include "gs/GS.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Numbers.h"

namespace match {

void GSAsyncCommand::execute() {
  _timers.after(LONGEST_WAIT, *this, [this] { fail("Timeout"); });
  try {
    ask();
  } catch (const std::exception& error) {
    rt::Failure::report("a question to the server");
    fail(error.what());
  }
}

bool GSAsyncCommand::isSocial() const {
  return _name == SOCIAL_CONNECT || _name == SOCIAL_SYNC || _name == SOCIAL_DISCONNECT;
}

void GSAsyncCommand::ask() {
  gs::Client& client = gs::GS::api();
  // An answer may come when this has long been given up.
  auto done = [self = rt::Weak<GSAsyncCommand>(this)](const rt::Value& data) {
    if (self) self->answer(data);
  };
  if (_name == SOCIAL_CONNECT) {
    client.socialConnect(_parameters["network"].text(), rt::toText(_parameters["networkId"]), done);
  } else if (_name == SOCIAL_SYNC) {
    client.socialSync(done);
  } else if (_name == SOCIAL_DISCONNECT) {
    client.socialDisconnect(done);
  } else {
    client.asyncOp(_name, _parameters, done);
  }
}

void GSAsyncCommand::fail(std::string_view message) {
  answer(isSocial() ? rt::Value(false)
                    : rt::Value::object({{"_error", rt::Value::object({{"message", message}})}}));
}

void GSAsyncCommand::answer(const rt::Value& data) {
  // The first outcome counts: a reply that comes after the timeout finds the flag set and is
  // dropped, so the callback and complete() run once.
  if (std::exchange(_isAnswered, true)) return;
  // The callback or complete() may let go of the last other reference while this method still
  // runs.
  const rt::Ref<GSAsyncCommand> keep(this);
  if (_callback) rt::Failure::guard("an answer of the server", [&] { _callback(data); });
  complete();
}

void GSAsyncQueue::add(std::string_view name, const rt::Value& parameters,
                       GSAsyncCommand::Callback callback) {
  addCommand(rt::make<GSAsyncCommand>(_timers, name, parameters, std::move(callback)));
  if (!running()) start();
}

}  // namespace match
