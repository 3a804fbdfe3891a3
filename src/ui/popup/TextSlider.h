#pragma once

#include "runtime/stage/Image.h"
#include "ui/popup/BaseSlider.h"

namespace match {

// Words that pop up in the middle of the stage, among confetti if wanted, and fade. They are drawn as a
// picture.
class TextSlider : public BaseSlider {
 public:
  explicit TextSlider(rt::Ref<rt::Texture> texture, bool playEffects = true);

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  // Where the middle of the words lies, as a share of the stage's height, and how large they become.
  void setPlace(double height, double scale) { _place = height, _scale = scale; }
  void setTexture(rt::Ref<rt::Texture> texture) { _texture = std::move(texture); }
  // The picture goes by itself.
  void onDisplay() override {}
  bool isCurrent() const override { return false; }

 protected:
  // What differs between the makes: how large the confetti falls, and how wide the ring becomes.
  struct Effects {
    double fallScale = 0.7, ringScaleX = 2.7;
  };
  TextSlider(bool playEffects, Effects effects) : _playEffects(playEffects), _effects(effects) {}
  virtual rt::Ref<rt::DisplayObject> makeWords() { return rt::make<rt::Image>(_texture); }

  void init(bool refresh = false) override;
  void centerPopUp() override;
  void onResize() override { centerPopUp(); }
  void openSound() override {}

 private:
  void animate();
  void burst();
  void confetti(double offset, double red, double green, double blue);
  void addBelow(const rt::Ref<rt::DisplayObject>& object, double offset = 0);

  bool _playEffects;
  Effects _effects;
  double _place = 0.5, _scale = 1;
  rt::Ref<rt::Texture> _texture;
  rt::Ref<rt::DisplayObject> _words;
};

}  // namespace match
