#pragma once

#include "features/events/views/EventBadge.h"

namespace match {

// The season on the map: how much time it has, and which milestone is being filled.
class SeasonPassBadge final : public EventBadge {
 public:
  SeasonPassBadge();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void onPressed() override;

 protected:
  void onCreated() override;
  rt::Ref<BaseGamePopup> makePopup() override { return nullptr; }

 private:
  void showLevel();

  rt::Ref<rt::Container> _meterContainer;
  rt::Ref<rt::TextField> _meterCurrentLevel, _eventTitle, _eventTime;
};

}  // namespace match
