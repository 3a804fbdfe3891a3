#pragma once

#include <string>

#include "runtime/controls/Holder.h"
#include "runtime/controls/Press.h"
#include "runtime/render/Texture.h"
#include "runtime/text/TextField.h"

namespace rt {

// A button whose face is whatever is added to it. The face shrinks about its middle while a finger is on it.
// A press counts when it ends not too far from where the button was at its start; the button then sends
// "triggered", which bubbles.
class Button : public Holder<Container>, public Presser {
 public:
  // How far a finger may stray from the button, in points of the stage.
  static constexpr double tolerance = 50;

  // With a texture, that is the face at first.
  explicit Button(Ref<Texture> texture = nullptr);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  // "up", "over", "down" or "disabled". Anything else throws a std::invalid_argument.
  const std::string& state() const { return _state; }
  virtual void setState(const std::string& state);
  bool isEnabled() const { return _isEnabled; }
  void setEnabled(bool enabled);
  // Whether the pointer is a hand over it.
  bool useHandCursor() const { return _useHandCursor; }
  void setUseHandCursor(bool use) { _useHandCursor = use; }

  double scaleWhenDown() const { return _scaleWhenDown; }
  double scaleWhenOver() const { return _scaleWhenOver; }
  double alphaWhenDown() const { return _alphaWhenDown; }
  double alphaWhenDisabled() const { return _alphaWhenDisabled; }
  void setScaleWhenDown(double scale) { setLook(_scaleWhenDown, scale, "down"); }
  void setScaleWhenOver(double scale) { setLook(_scaleWhenOver, scale, "over"); }
  void setAlphaWhenDown(double alpha) { setLook(_alphaWhenDown, alpha, "down"); }
  void setAlphaWhenDisabled(double alpha) { setLook(_alphaWhenDisabled, alpha, "disabled"); }

  // A text over the middle of the face, made when it is first asked for.
  TextField& label();
  std::string text() const { return _label ? _label->text() : std::string(); }
  virtual void setText(std::string text);

  void losePress() override;

 protected:
  // Sends "triggered".
  virtual void trigger();

 private:
  void onTouch(Event& event);
  void setLook(double& member, double value, const char* state);
  void refreshFace();
  std::string fontName() const { return _label ? _label->fontName() : std::string(); }
  double fontSize() const { return _label ? _label->fontSize() : 0; }
  uint32_t fontColor() const { return _label ? _label->color() : 0; }
  void setFontName(std::string name) { label().setFontName(std::move(name)); }
  void setFontSize(double size) { label().setFontSize(size); }
  void setFontColor(uint32_t color) { label().setColor(color); }

  std::string _state = "up";
  bool _isEnabled = true, _isPressed = false, _useHandCursor = true;
  double _scaleWhenDown = 0.9, _scaleWhenOver = 1, _alphaWhenDown = 1, _alphaWhenDisabled = 0.5;
  Rect _reach;  // where the finger may end, on the stage
  Ref<TextField> _label;
};

}  // namespace rt
