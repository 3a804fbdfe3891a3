/*
 * Registers NullBackend as a service that needs no other services.
 */
#include "gs/backend/NullBackend.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& NullBackend::type() {
  static const rt::Class& type = service<NullBackend>("com.orvo.gs.backend.NullBackend");
  return type;
}
RT_CLASS(NullBackend)

}  // namespace gs
