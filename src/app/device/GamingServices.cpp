/*
 * Sends questions to the network's kit, or answers them with an empty record where there is none.
 * In that case the callback runs before ask() returns, so callers must be ready for it.
 */
#include "app/device/GamingServices.h"

namespace match {

void GamingService::ask(std::string_view function, const rt::Value& question, Answer callback) const {
  if (_kit) {
    _kit->call(function, {question, nativeCallback(std::move(callback))});
  } else if (callback) {
    callback(rt::Value::object());
  }
}

rt::Value CloudGames::openingNotificationPayload() const {
  const rt::Value payload = call("gg_cg_getOpeningNotificationPayload");
  return payload ? nativeMessage(payload) : rt::Value();
}

void CloudGames::scheduleLocalNotification(const LocalNotification& notification, Answer callback) const {
  // Only checked where there is a kit. When errors are found they go to the callback and nothing
  // is scheduled.
  const rt::Value errors = _kit ? notification.validate()["errors"] : rt::Value();
  if (errors.isAbsent())
    return ask("gg_cg_scheduleLocalNotification", notification.obj(), std::move(callback));
  if (callback) {
    callback(rt::Value::object(
        {{"error", rt::Value::object(
                       {{"type", "INVALID_LOCAL_NOTIFICATION"}, {"source", "ANE"}, {"errors", errors}})}}));
  }
}

}  // namespace match
