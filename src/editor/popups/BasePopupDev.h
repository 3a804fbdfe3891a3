#pragma once

#include <functional>

#include "runtime/controls/Control.h"
#include "runtime/stage/Shape.h"
#include "ui/UiKit.h"

namespace match {

// A plain window of the editor. It sends "complete" when it has done its work, with what came of it.
//
// It either stands on the popup layer at once (`add`), or slides in, and holds the game as long as it is
// there.
class BasePopupDev : public rt::Control {
 public:
  using Call = std::function<void()>;
  static constexpr double TWEEN_DURATION_SECONDS = 0.25;
  enum class Slide : uint8_t { IN_FROM_RIGHT, OUT_TO_LEFT, IN_FROM_BOTTOM, OUT_TO_BOTTOM };

  BasePopupDev();

  void add();
  void remove();
  void displayPopUp(Call opened = {}, Slide slide = Slide::IN_FROM_RIGHT);
  void closePopUp(Call closed = {}, Slide slide = Slide::OUT_TO_LEFT);
  void setSize(double width, double height);

 protected:
  static constexpr double MARGIN = 30;

  void onCreated() override;
  // Puts everything in its place, at first and whenever the stage has another size.
  virtual void fit() {}
  void complete(const rt::Value& result = {}) { dispatchEventWith("complete", false, result); }
  static rt::Stage& stage() { return UiKit::stage(); }

 private:
  void onResize();
  rt::Point middle() const;
  void slideTo(rt::Point end, Call then);
  void resumeGame();

  rt::Ref<rt::Shape> _backgroundSkin;
  bool _holdsGame = false;
};

}  // namespace match
