/*
 * Provides a shared dispatcher, created when instance() is first called.
 */
#include "app/NotificationsManager.h"

namespace match {

NotificationsManager& NotificationsManager::instance() {
  static NotificationsManager manager;
  return manager;
}

}  // namespace match
