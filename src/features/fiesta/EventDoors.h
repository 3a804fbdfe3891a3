#pragma once

#include <array>
#include <functional>

#include "runtime/stage/Container.h"

namespace match {

// Two doors that shut before one map and open before another. They lie over everything that comes meanwhile,
// and no touch gets through until they stand open.
class EventDoors final : public rt::Container {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Both begin where the doors are not.
  void shut(std::function<void()> then);
  void open(std::function<void()> then);

 protected:
  void onCreated() override;

 private:
  void stayOnTop();
  void layOut();
  // How far they are open, from 0 to 1, after so many seconds.
  void moveTo(double openness, double delay);

  std::array<rt::Ref<rt::Container>, 2> _doors;
  rt::Ref<rt::DisplayObject> _wall;
  double _openness = 1;
};

}  // namespace match
