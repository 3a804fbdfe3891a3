#pragma once

#include <functional>
#include <vector>

#include "features/tutorial/UIArrow.h"
#include "features/tutorial/UIOverlayManger.h"

namespace match {

// Who speaks and points in a tutorial. Commands name the elements, "addBalloon" and the like; the next
// "showNarration" builds them. Balloons and buttons lie in a box of their own, arrows and characters on the
// stage. Everything stands where its command says, and keeps to that object when it moves. Only in a window
// that is wider than high the box and characters look for a place of their own.
class UINarrationManger : public rt::Object {
 public:
  UINarrationManger(const TutorialPlaces& places, const UIOverlayManger& overlay);
  ~UINarrationManger() override;

  // Something that the player can press to go on, or will be able to in a moment.
  bool hasWayOn() const;

  void reset();
  // Builds everything anew, on top of all.
  void invalidate();
  // After whatever its elements were placed beside.
  void follow();

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  class Box;
  struct Element {
    rt::Value data;
    bool isInBox;
    std::function<rt::Ref<rt::Container>(const rt::Value&)> make;
    rt::Ref<rt::Container> shown = nullptr;
    // The points that it was placed by.
    std::vector<rt::Point> seen = {};
  };

  void addElement(std::string_view command, bool isInBox,
                  std::function<rt::Ref<rt::Container>(const rt::Value&)> make);
  void onShowNarration(rt::Event& event);
  void onHideNarration();
  void onRemove(rt::Event& event);
  void place(Element& element);
  double arrowScale(const rt::Value& data) const;
  void placeArrow(UIArrow& arrow, const rt::Value& data) const;
  void placeBox();
  void makeRoom(rt::DisplayObject& object) const;
  std::vector<rt::Point> whereabouts(const rt::Value& data) const;

  const TutorialPlaces& _places;
  const UIOverlayManger& _overlay;
  rt::Value _boxData;  // absent while the narration is hidden
  rt::Ref<Box> _box;
  std::vector<rt::Point> _boxSeen;
  std::vector<Element> _elements;
};

}  // namespace match
