#pragma once

#include <string>
#include <string_view>

#include "features/events/views/RewardSpots.h"
#include "ui/popup/BaseGamePopup.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

// The popup of an event: how long it goes on, what there is to win, and one button that leads on. It mustn't
// be interrupted, and brings its own pictures, which stay once they were needed.
//
// Whoever opened it hears when it was closed by the cross or the back key, or because time is up. What the
// green button does is its own affair. Nobody hears anything when the game goes on without it.
class EventPopup : public BaseGamePopup {
 public:
  EventPopup(std::string scene, Callback exitCallback)
      : _scene(std::move(scene)), _exitCallback(std::move(exitCallback)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  void nativeBackButtonClosePopup() override { closePopUp(_exitCallback); }

 protected:
  void prepare(Call ready) override;
  // Builds the layout and lets it move. Of each of its groups "states" only the child of that name is seen.
  void buildEvent(std::string_view layoutName, std::string_view state);
  // A bar that is as full as `progress` says, from 0 to 1; its pictures begin with `name`.
  static rt::Ref<LoaderMeter> addMeter(rt::Container& place, const std::string& name, double progress);
  void onExit() override;
  // Says so where one of the won prizes is a part of a costume that the player had already: it becomes
  // energy, which shows up nowhere else. `areGiven` says whether they are the player's yet.
  void tellKnownPart(const std::vector<RewardDef>& won, bool areGiven = true) const;
  // The prize was taken: it flies to that place, where it has that size, paper comes down there, and then the
  // popup leaves.
  void celebrate(const RewardSpots& prize, const rt::DisplayObject& place, double scale = 1);
  // Of the picture at the top, where layouts have one.
  static constexpr rt::Point SCENE_MIDDLE{290, 250};
  // Throws scraps of paper in all colours from a point of the popup: from behind it, or over all of it.
  void throwConfetti(rt::Point place, bool isInFront = false);

  const std::string _scene;
  const Callback _exitCallback;
};

}  // namespace match
