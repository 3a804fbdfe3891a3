#pragma once

#include <string>
#include <vector>

#include "features/summary/SummaryEventBaseElement.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"

namespace match {

// Stops on the way to a prize. The companion goes on by one, or up to the prize.
class SummaryRoadElement final : public SummaryEventBaseElement {
 public:
  struct Road {
    std::string_view layout;
    // As large as each is drawn; they are made to fit.
    std::vector<rt::Ref<rt::DisplayObject>> stops;
    // Behind the last of them there is the prize.
    size_t from = 0, to = 0;
    // Its picture.
    std::string prize;
    int levelsLeft = 0;
  };
  // On the map, around the level that was just won.
  static Road onMap(std::string_view layout, int levelsLeft, std::string prize);

  explicit SummaryRoadElement(Road road) : _road(std::move(road)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void animate() override;

 private:
  double placeOf(size_t stop) const;

  const Road _road;
  rt::Ref<rt::DisplayObject> _pomo;
  rt::Ref<rt::Container> _levels;
  rt::Ref<rt::Image> _prize;
  rt::Ref<rt::TextField> _levelsLeft;
};

}  // namespace match
