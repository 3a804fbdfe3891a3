#pragma once

#include "model/GameObject.h"

namespace match {

// Has slots that each wait for a colour. A match of it beside the object fills one; a full object goes off.
class ColorFilledObject : public GameObject {
 public:
  struct Slot {
    MatchColor color = MatchColor::ANY;
    bool isFull = false;
  };

  using GameObject::GameObject;

  const std::vector<Slot>& slots() const { return _slots; }
  std::vector<MatchColor> colorsLeftList() const override;

  // Several matches of one step may each bring their colour.
  void explode(double offset = 0) override;
  void onMatchBeside(GameObject& matched) override;
  void colorExplode(MatchColor color) override;
  rt::Ref<GameObject> clone() const override;

 protected:
  void setSlots(const std::vector<MatchColor>& colors);
  void doExplode() override;
  virtual void goOff() = 0;

 private:
  bool fill(MatchColor color);

  std::vector<Slot> _slots;
};

}  // namespace match
