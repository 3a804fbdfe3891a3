#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// Grulok in his ring on the map: he breathes, blinks and bobs, and every few seconds he laughs at the player
// or shows what his glove can do.
class GrulokBossLayout final : public BaseUiElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // A level of his was won: he reels, and threatens.
  void hitBoss();
  // The companion has lost a heart.
  void laugh();

 protected:
  void onCreated() override;

 private:
  void taunt();
  void punch();
  // Something has struck him.
  void flash();
  // Looks like that for so long, and then waits again.
  void show(std::string_view look, double seconds, std::function<void()> then = {});

  rt::Ref<rt::Container> _looks;
  rt::Ref<rt::DisplayObject> _glove, _bang;
  rt::Tween _next;
  int _taunts = 0;
};

}  // namespace match
