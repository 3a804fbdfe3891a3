/*
 * Shows one fixed picture, whatever state its object is in.
 */
#include "view/sprites/DisplayCaseBaseSprite.h"

namespace match {

void DisplayCaseBaseSprite::setSprite() {
  show(createImage("displaycase_bottom"));
}

}  // namespace match
