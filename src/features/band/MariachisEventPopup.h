#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

// What the band on the road is good for.
class MariachisEventPopup final : public EventPopup {
 public:
  MariachisEventPopup() : EventPopup("event_band", {}) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  rt::Ref<rt::Button> _playOnBtn;
  rt::Ref<rt::TextField> _body;
};

}  // namespace match
