#pragma once

#include "features/season/SeasonFullPopup.h"
#include "runtime/stage/Image.h"

namespace match {

// How the season has begun: Murkoth has put out the carousel's lights, and says so. Three taps lead to the
// season's screen; the first one waits until the carousel has gone dark.
class SeasonPassIntroLayout final : public SeasonFullPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  double baseScale() const override;

 private:
  void showStep();
  void animate();
  void showBroken() const;
  rt::Image& picture(const char* name, const char* look) const;
  void onDialog(rt::Event& event);

  int _step = 0;
  bool _isAnimating = false;
  rt::Ref<rt::Container> _object, _dialog, _goesOn;
  rt::Ref<rt::Button> _dialogButton;
  rt::Ref<rt::TextField> _seasonName;
};

}  // namespace match
