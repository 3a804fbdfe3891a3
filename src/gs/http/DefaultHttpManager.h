#pragma once

#include "gs/core/Debug.h"
#include "gs/http/HttpManager.h"
#include "gs/system/Environment.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The descriptor's "http.timeout" is how long an answer may take, 10 seconds when it says nothing.
class DefaultHttpManager : public HttpManager {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultHttpManager(rt::Ref<Environment> environment, rt::Ref<SystemServices> system, rt::Ref<Debug> debug,
                     rt::Ref<Runtime> runtime);
  void load(rt::Ref<HttpRequest> request) override;

 private:
  struct Transfer;

  rt::Ref<SystemServices> _system;
  rt::Ref<Debug> _debug;
  rt::Ref<Runtime> _runtime;
  double _timeout;
};

}  // namespace gs
