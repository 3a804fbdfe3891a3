#pragma once

#include <vector>

#include "features/events/views/EventPopup.h"

namespace match {

// Shows all that can be won, each in a box, shuts and shuffles the boxes, and lets the player pick one.
class VideoAdPickMysteryBoxPopup final : public EventPopup {
 public:
  // Where there is no room for so many boxes the prize comes at once.
  static void open();

  VideoAdPickMysteryBoxPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event&) override {}
  void onExitCallback() override;

 private:
  using Boxes = std::vector<rt::Ref<rt::Container>>;

  rt::Ref<rt::Container> makeBox(std::string_view layout, const std::string& place);
  void squash();
  void burst();
  void puff(const rt::Container& box);
  void shut();
  void shuffle(int left);
  void onPicked();

  rt::Ref<rt::Container> _places;
  Boxes _open, _closed;
  std::vector<rt::Point> _positions;
};

}  // namespace match
