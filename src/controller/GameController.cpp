#include "controller/GameController.h"

namespace match {

void GameController::onDispose() {
  rt::Object::onDispose();
}

}  // namespace match
