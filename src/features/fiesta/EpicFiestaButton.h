#pragma once

#include "features/map/BaseMapBadgeButton.h"
#include "runtime/text/TextField.h"

namespace match {

// The fiesta's badge: on the main map the way to its levels, with the time that is left, and there the way
// out.
class EpicFiestaButton final : public BaseMapBadgeButton {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  void onPressed() override;

 protected:
  void onCreated() override;

 private:
  rt::Ref<rt::DisplayObject> _way, _exit;
  rt::Ref<rt::TextField> _eventTime, _eventTitle, _exitText;
};

}  // namespace match
