#pragma once

#include "model/GameObject.h"

namespace match {

// Lies under a piece and waits for the button of its number, which blows both up.
class ButtonTileObject : public GameObject {
 public:
  using GameObject::GameObject;

  // `order` is its place in the row of those that go off.
  void setOff(int order, bool isLast);

 private:
  void goOff(bool isLast);
};

}  // namespace match
