#pragma once

#include "model/GameObject.h"

namespace match {

// Crawls on by one cell after each move, and trades places with the piece there. A hit makes a butterfly of
// it.
class CaterpillarObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override;
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  // The way that it looks.
  std::string_view id() const override;

  Direction lastDirection = Direction::NONE;
  // Come with this move, it stays for its end.
  bool passThisMoveComplete = false;

 protected:
  void doExplode() override;

 private:
  static constexpr double TO_TAKE_WING = 0.7;

  void onMoveDone();
  void takeWing(const rt::Ref<GameObject>& butterfly);
};

}  // namespace match
