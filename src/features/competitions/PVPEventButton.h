#pragma once

#include "features/competitions/PVPCollectionEventManager.h"
#include "features/competitions/PVPRaceEventManager.h"
#include "features/events/views/EventBadge.h"

namespace match {

// The badge of a competition. It shows anew whatever is news of the player's group.
class PVPEventButton : public EventBadge {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  PVPEventButton(std::string_view badgeType, PVPEventManager& manager)
      : EventBadge(badgeType), _manager(manager) {}
  void construct(std::string_view layout, std::string_view groupUpdated);
  virtual void updateLayout() = 0;
  rt::Ref<BaseGamePopup> makePopup() override { return _manager.makePopup(); }

  PVPEventManager& _manager;
  rt::Ref<rt::TextField> _eventTime, _eventText;
};

// How much is still missing to take part, and then that there is a ranking.
class PVPCollectionEventButton final : public PVPEventButton {
 public:
  explicit PVPCollectionEventButton(PVPCollectionEventManager& manager);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void updateLayout() override;

 private:
  rt::Ref<rt::Container> _progressBarContainer;
  rt::Ref<rt::TextField> _progressText;
  double _fullWidth = 0;
};

// The player's place.
class PVPRaceEventButton final : public PVPEventButton {
 public:
  explicit PVPRaceEventButton(PVPRaceEventManager& manager);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void updateLayout() override;

 private:
  PVPRaceEventManager& _race;
};

}  // namespace match
