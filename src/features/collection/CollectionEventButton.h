#pragma once

#include "features/events/views/EventBadge.h"
#include "features/events/views/FlightPopup.h"
#include "runtime/stage/Image.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

// The badge of the collection: what is picked up, and how much of it is there already. New pieces fly to it
// from the road; until they land it shows the old number.
class CollectionEventButton final : public EventBadge, public FlightTarget {
 public:
  CollectionEventButton();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  rt::Point landingPlace() const override;
  void land(double part) override;
  // All are there, whether or not they were seen to fly.
  void showAll();
  // With everything collected it has nothing more to say.
  void tryRemoveBadgeAfterSuccessAnimation();

 protected:
  void onCreated() override;
  rt::Ref<BaseGamePopup> makePopup() override;

 private:
  void showCount(int count);

  rt::Ref<rt::DisplayObject> _collectionObject, _buttonGlow;
  rt::Ref<rt::Container> _progressBarContainer;
  rt::Ref<LoaderMeter> _meter;
  rt::Ref<rt::Image> _collectIcon;
  rt::Ref<rt::TextField> _eventTime, _progressText;
};

}  // namespace match
