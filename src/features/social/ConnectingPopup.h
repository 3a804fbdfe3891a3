#pragma once

#include "ui/popup/DynamicPopUp.h"

namespace match {

// Stays while the player logs in somewhere else, and gives up when no end of that is heard of.
class ConnectingPopup : public DynamicPopUp {
 public:
  // In seconds.
  static constexpr int TIME_OUT = 120;

  // Without `selfCheck` whoever has opened it closes it.
  explicit ConnectingPopup(bool selfCheck = true);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void init(bool refresh = false) override;
  void onLeave() override;

 private:
  void check();
  void finish(bool isLoggedIn);

  const bool _selfCheck;
  int _ticks = 0;
  rt::Timers::Id _timer = 0;
};

}  // namespace match
