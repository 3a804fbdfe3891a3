/*
 * Ties a button to an address: it is hidden when that is empty, and "triggered" opens it, with a
 * log entry if the system can't.
 */
#include "ui/buttons/PageLink.h"

#include "app/Logging.h"
#include "runtime/system/Links.h"
#include "ui/UiKit.h"

namespace match {

void PageLink::join(rt::Button& button, const std::string& address) {
  button.setVisible(!address.empty());
  button.on("triggered", button, [address](rt::Event&) { open(address); });
}

void PageLink::open(const std::string& address) {
  if (!UiKit::instance().engine.system.links.open(address))
    Logging::logToKibana({"Unable to load requested document."});
}

}  // namespace match
