/*
 * Registers the scripted backend and state under the names by which a test's descriptor asks the
 * container for them.
 */
#include "gs/Library.h"

namespace gs {

const rt::Class& ScriptedBackend::type() {
  static const rt::Class& type = service<ScriptedBackend>("test.ScriptedBackend");
  return type;
}
RT_CLASS(ScriptedBackend)

const rt::Class& ScriptedState::type() {
  static const rt::Class& type = service<ScriptedState>("test.ScriptedState");
  return type;
}
RT_CLASS(ScriptedState)

}  // namespace gs
