#pragma once

#include <string>

#include "ui/BaseUiElement.h"

namespace match {

// A badge of the map's column: one running event, offer or feature, and the way to it. A subclass builds its
// layout in `onCreated`, with a button in it, and says in `onPressed` what a tap does.
//
// Cycling badges share one place of the column, where a tap opens the strip with all of them; only there, or
// alone in the column, they do what they are for.
class BaseMapBadgeButton : public BaseUiElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  bool isCyclingBadge() const { return _isCyclingBadge; }
  void setCyclingBadge(bool isCycling) { _isCyclingBadge = isCycling; }
  // Whether it lies in the shared place.
  void setInBadgeLayoutGroup(bool isIn) { _inBadgeLayoutGroup = isIn; }
  virtual void onPressed() {}

 protected:
  BaseMapBadgeButton();
  virtual void onTrigger();
  virtual void onAdded();

  // Of whose rewards the badge tells when there is a costume among them.
  std::string _eventType;

 private:
  bool _isCyclingBadge = false, _inBadgeLayoutGroup = false;
  rt::Ref<rt::Container> _costumeMessage;
};

}  // namespace match
