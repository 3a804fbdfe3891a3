#pragma once

#include "features/map/BadgeCycle.h"
#include "runtime/controls/ScrollContainer.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// The strip that shows all badges of the column which otherwise take turns. It slides in from the left and
// lies over everything, but holds nothing up; a touch beside it asks for its end, and so does the back key.
class BadgesScrollElement : public BaseGamePopup {
 public:
  static constexpr double BADGE_SPACING = 158;
  static constexpr int VISIBLE_BADGES = 3;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // At this height of the stage.
  void show(double y, const BadgeCycle::Badges& badges);
  // When it has gone, the badges can be taken back. Nothing happens unless it is there.
  void hide(Callback hidden);
  bool showing() const { return _showing; }
  // In place of those that it holds. With fewer than two it asks for its own end.
  void addBadges(const BadgeCycle::Badges& badges);

  bool isCurrent() const override { return _showing; }
  void nativeBackButtonClosePopup() override { askForEnd(); }

 protected:
  void onDispose() override;

 private:
  void askForEnd();
  void onStageTouch(rt::Event& event);
  void onScrollComplete();
  void onPrev();
  void onNext();
  int lastPlace() const;
  void showWays(double place);
  void scrollTo(int badge);
  void leave();

  rt::Ref<rt::Button> _nextButton, _prevButton;
  // Of the wide view, or the narrow one for two.
  rt::Ref<rt::ScrollContainer> _badges;
  bool _showing = false;
};

}  // namespace match
