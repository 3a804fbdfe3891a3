#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "runtime/stage/Image.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Where things fly to on the map: a badge that counts them.
class FlightTarget {
 public:
  virtual ~FlightTarget() = default;
  // On the stage.
  virtual rt::Point landingPlace() const = 0;
  // One more of them is there, and with it so much of what was won, from 0 to 1.
  virtual void land(double part) = 0;
};

// What a level has brought for an event flies over the map, from where it was won to the event's badge. The
// popup can't be seen, and nothing else comes up meanwhile. It waits until other popups have closed. A touch
// ends it early.
//
// However it ends, `onLanded` follows once.
class FlightPopup : public BaseGamePopup {
 public:
  // The most that fly, whatever was won.
  static constexpr int MAX_SHOW = 8;

  // So many pictures, from a point of the stage. Without a target nothing flies.
  template <class Target>
  FlightPopup(int count, std::string picture, rt::Point start, Target* target)
      : _count(target ? std::clamp(count, 0, MAX_SHOW) : 0),
        _picture(std::move(picture)),
        _start(start),
        _target(target),
        _targetsLife(target) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void onExitCallback() override { onLanded(); }
  virtual void onLanded() = 0;
  // In seconds, from one to the next.
  virtual double interval() const { return 0.15; }

 private:
  static bool othersSpeak();
  void awaitTurn();
  void tryAgain();
  void giveUp();
  void fly();
  void flyOne(int place);

  const int _count;
  const std::string _picture;
  const rt::Point _start;
  FlightTarget* const _target;
  const rt::Weak<rt::Object> _targetsLife;
  std::vector<rt::Ref<rt::Image>> _things;
};

}  // namespace match
