#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "model/level/LevelDef.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/MovieClip.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"
#include "ui/buttons/VSButton.h"

namespace match {

class FirstTryWinButtonLayout;
class MapElement;

// A level on the map: a sweet with its number and, once it was won, its stars. A tap makes it the player's
// level and asks for it to begin. It may carry a chest with the prize of an event.
class LevelButton : public BaseUiElement {
 public:
  // One of these; nothing else.
  using State = std::string_view;
  // "unplayable" was won and can't be played again; "firstTryWon" wears a sign of its own.
  static constexpr State LOCKED = "locked", AVAILABLE = "available", PLAYED = "played",
                         UNPLAYABLE = "unplayable", FIRST_TRY_WON = "firstTryWon";
  static constexpr int WIDTH = 170, HEIGHT = 172;
  static constexpr std::string_view CHEST_NAME = "chest";

  LevelButton(State state, rt::Ref<LevelDef> level, int score = 0, bool forceStars = false,
              bool hardLevel = false, bool deleteStars = false, int stars = 0);
  ~LevelButton() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // After a new state, or progress that came from elsewhere.
  void setState(State state, int score);
  // The stars that were won fly in.
  void animateStars(double delay = 0);
  // Shows that the level is open now. The call comes when that has been seen.
  void animateUnlock(std::function<void()> callback = {});
  // Rings go out from the level that is next, until the button goes.
  void pulseButtonStart();

  // `tier` counts the event's prizes from 0; `tierToUse` is the chest's look, which goes by the tier for -1.
  // With `killOnPulse` it leaves when the level has been unlocked.
  void addChest(int tier = 0, int tierToUse = -1, bool killOnPulse = false);
  void removeChest();

  std::string level() const { return _level->id(); }
  const LevelDef& levelDef() const { return *_level; }
  State state() const { return _state; }
  bool hard() const { return _isHard; }
  // The face, which takes the touches.
  rt::Button* background() const { return _face.get(); }
  // Whatever it draws.
  double width() const override { return WIDTH; }
  double height() const override { return HEIGHT; }

  bool enabled = true;
  // Holds the button, and says whether taps count.
  MapElement* parentElem = nullptr;

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void buildStars();
  void buildFace();
  void buildCompanion();
  void buildNumber();
  void buildHardGlow();
  void showStars();
  void addFirstTryWin();
  void startFirstTryWin();
  void startSword();
  bool takesTaps() const;
  void onTriggered();
  void onChestTriggered();
  void countDown();
  void popStar(int index);
  void addRing(rt::Point place);
  void unlocked();
  rt::ParticleSystem& burst(std::string_view emitter, std::string_view texture, int index);

  State _state;
  const rt::Ref<LevelDef> _level;
  int _score;
  const int _starCount;
  const bool _forceStars, _isHard, _deleteStars;

  rt::Ref<VSButton> _face;
  rt::Ref<VSButton> _companion;  // where it stands before the level that is next
  rt::Ref<rt::MovieClip> _hardGlow;
  rt::Ref<rt::TextField> _number;
  std::array<rt::Ref<rt::Image>, 3> _stars;
  rt::Ref<rt::Image> _ring;
  rt::Ref<FirstTryWinButtonLayout> _firstTryWin;
  std::function<void()> _whenUnlocked;

  rt::Ref<rt::Container> _chest;
  rt::Tween _chestTimer;
  int _chestTier = 0;
  bool _isChestFinal = false;
};

}  // namespace match
