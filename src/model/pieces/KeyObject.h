#pragma once

#include "model/GameObject.h"

namespace match {

class GateObject;

// Falls like a piece. Broken, it flies to the gate of its number and opens it.
class KeyObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord& record) override;
  void setData(const rt::Value& data) override;
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  std::string_view id() const override { return _id; }
  int keyNumber() const { return _keyNumber; }

 protected:
  void doExplode() override;

 private:
  GateObject* findGate() const;

  int _keyNumber = 0;
  std::string _id = "0";
};

}  // namespace match
