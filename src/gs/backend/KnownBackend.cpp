/*
 * Holds the client's id and announces it whenever it is set; takeClientId sets it before
 * persist(*this), because the saved blob is made from _clientId.
 */
#include "gs/backend/KnownBackend.h"

#include "gs/core/GSEvent.h"

namespace gs {

void KnownBackend::takeClientId(const std::string& id) {
  setClientId(id);
  _persistence->persist(*this);
}

void KnownBackend::setClientId(const std::string& id) {
  _clientId = id;
  dispatchEventWith(GSEvent::CLIENT_ID_CHANGE);
}

void KnownBackend::recover(std::string_view, uint32_t, const rt::Value& blob) {
  setClientId(blob["c"].text());
}

rt::Value KnownBackend::persist(std::string_view) {
  return rt::Value::object({{"c", _clientId.empty() ? rt::Value(nullptr) : rt::Value(_clientId)}});
}

}  // namespace gs
