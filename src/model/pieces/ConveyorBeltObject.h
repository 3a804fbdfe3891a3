#pragma once

#include "model/GameObject.h"

namespace match {

// One cell of a belt, which carries on whatever stands or lies on it after each move (see
// ConveyorBeltManager). Its data say which way it turns.
class ConveyorBeltObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override {
    if (direction().empty()) setData("down");
  }
  const std::string& direction() const { return data().text(); }
  // Where things come from, and where they go.
  Direction from() const;
  Direction to() const;
  // The same of data, and back: what the data of a belt say that leads from one side to another. Empty for a
  // belt that would turn back.
  static Direction endOf(std::string_view direction);
  static std::string_view directionFor(Direction from, Direction to);
  // The belt that takes over; none where the line ends.
  ConveyorBeltObject* getNext() const;

  // Belts of one number move together.
  int groupId = 0;
};

}  // namespace match
