#pragma once

#include "features/events/views/FlightPopup.h"

namespace match {

class CollectionEventButton;

// The pieces of the last level fly to their badge. When they are there, the collection may be complete.
class CollectionEventCollectSuccessPopup final : public FlightPopup {
 public:
  CollectionEventCollectSuccessPopup(int count, std::string picture, rt::Point start,
                                     CollectionEventButton* badge);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onLanded() override;

 private:
  const rt::Weak<CollectionEventButton> _badge;
};

}  // namespace match
