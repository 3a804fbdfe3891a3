#pragma once

#include <vector>

#include "ui/BaseUiElement.h"

namespace match {

// A bubble that lists boosters, in one row or in two. It grows out of its arrow, which stands at its origin.
class BoosterTooltip final : public BaseUiElement {
 public:
  struct Entry {
    std::string booster;
    int amount = 0;
  };
  static constexpr double BOOSTER_SIZE = 75, BOOSTER_GAP = 18, ARROW_OFFSET = 20;

  explicit BoosterTooltip(std::vector<Entry> boosters) : _boosters(std::move(boosters)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Not while it still opens or closes.
  void toggleTooltip();
  bool isOpen() const { return _isOpen; }
  const rt::DisplayObject& bubble() const { return *_bubble; }

 protected:
  void onCreated() override;

 private:
  const std::vector<Entry> _boosters;
  rt::Ref<rt::DisplayObject> _bubble, _tutorialArrow;
  bool _isOpen = false, _areTweensRunning = false;
};

}  // namespace match
