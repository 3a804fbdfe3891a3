#pragma once

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// The companion says something. Who knows it all already can leave the tutorial by the small cross, but only
// after a while: it isn't to be hit by those who tap at once. `text` is the key of a text, `no_skip_button` 1
// leaves the cross out.
class UIBalloon : public BaseUiElement {
 public:
  // In seconds; the second is for developers.
  static constexpr double SKIP_TIME = 4, DEV_SKIP_TIME = 0.5;

  explicit UIBalloon(rt::Value data) : _data(std::move(data)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  bool canBeSkipped() const;

 protected:
  void onCreated() override;

 private:
  void onSkip();

  const rt::Value _data;
  rt::Ref<rt::TextField> _tutorialText;
  rt::Ref<rt::DisplayObject> _skipShade, _skipButton;
};

}  // namespace match
