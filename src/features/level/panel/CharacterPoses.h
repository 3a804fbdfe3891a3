#pragma once

#include <functional>
#include <string_view>

#include "runtime/stage/MovieClip.h"
#include "ui/UiKit.h"

namespace match {

// The friend who presents the level. It sways and blinks while the player thinks, and jumps for joy each time
// that another star score is reached, a little more excited every time.
//
// A figure is a head and a masked body, some have hair and an arm of their own. Without pictures of them, or
// on devices that are too weak, there is no figure and everything here does nothing.
class CharacterPoses : public rt::Object {
 public:
  static constexpr int MAX_PHASE = 4;

  enum class Slot : uint8_t { BODY, HEAD, ARM };
  // Puts a part where it belongs in the panel.
  using Place = std::function<void(Slot slot, rt::Ref<rt::DisplayObject> part)>;

  // The phase belongs to the kind of panel, so that it outlives this one; it begins below 0.
  CharacterPoses(std::string_view character, int& characterPhase, const Place& place);

  // One that comes during another waits for its turn.
  void jumpAnimation();
  // Stands still after its present movement, until it wakes.
  void rest() { _nextSway.pause(); }
  void wake() { _nextSway.resume(); }
  bool disabled() const { return !_head; }

 private:
  struct Character;
  static const Character CHARACTERS[];

  void initCharacterPoses(const Place& place);
  rt::Ref<rt::MovieClip> makePart(std::string_view suffix) const;
  void fitPart(rt::Image* part, rt::Point pivot);
  void spinWheel();
  void sway(int direction);
  void blink(size_t step);
  void squash(rt::Image& part, size_t step);
  void advanceCharacterPose();
  void showPose();
  double recipeScale() const;

  rt::Engine& _engine = UiKit::instance().engine;
  const Character* _character = nullptr;
  int& _characterPhase;
  rt::Ref<rt::MovieClip> _head, _body, _hair, _arm;
  rt::Ref<rt::Container> _pixelMask;
  rt::Ref<rt::Image> _pinWheel;
  // How far the present pose has moved the figure aside.
  double _shift = 0;
  rt::Tween _nextSway;
  int _tweenQueue = 0;
  bool _isTweening = false;
};

}  // namespace match
