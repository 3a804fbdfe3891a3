#pragma once

#include "gs/connection/OOBManager.h"
#include "gs/services/ServerTime.h"

namespace gs {

class DefaultServerTime : public ServerTime, public OOBSource {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit DefaultServerTime(rt::Ref<OOBManager> oob);
  bool initialized() const override { return _time > 0; }

  rt::Value oobBuildRequest() override { return {}; }
  void oobProcessResponse(const rt::Value& answer) override;

 private:
  double _time = 0;
};

}  // namespace gs
