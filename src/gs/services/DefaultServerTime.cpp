#include "gs/services/DefaultServerTime.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& DefaultServerTime::type() {
  static const rt::Class& type =
      service<DefaultServerTime, OOBManager>("com.orvo.gs.servertime.DefaultServerTime");
  return type;
}
RT_CLASS(DefaultServerTime)

DefaultServerTime::DefaultServerTime(rt::Ref<OOBManager> oob) {
  oob->registerSource("ts", *this);
}

void DefaultServerTime::oobProcessResponse(const rt::Value& answer) {
  if (!answer.has("ts")) return;
  _time = rt::toNumber(answer["ts"]);
  dispatchEventWith(UPDATE, false, _time);
}

}  // namespace gs
