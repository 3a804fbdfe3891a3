#pragma once

#include "model/GameObject.h"

namespace match {

// Walls on the sides of a cell that its data list: "top", "right", "bottom", "left".
class CuttingboardObject : public GameObject {
 public:
  using GameObject::GameObject;

  void setData(const rt::Value& data) override;
  bool closes(Direction side) const override { return _sides >> static_cast<int>(side) & 1; }

 private:
  uint16_t _sides = 0;
};

}  // namespace match
