#pragma once

#include "runtime/core/Class.h"
#include "runtime/core/Object.h"

namespace rt {

// Makes new colours out of old ones: a row each for red, green and blue, with factors for the old red, green
// and blue and a part that is added (1 is full light). Alpha stays as it is.
struct ColorMatrix {
  float factors[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};

  static ColorMatrix hue(double turn);
  static ColorMatrix saturation(double change);
  static ColorMatrix brightness(double change);
  static ColorMatrix contrast(double change);

  // First `inner`, then this.
  ColorMatrix operator*(const ColorMatrix& inner) const;
  bool operator==(const ColorMatrix&) const = default;
};

// Changes the colours of whatever it is set on. Each value goes from -1 to 1 and changes nothing at 0:
// saturation -1 is grey, brightness 1 white, hue 1 half a turn of the colour wheel. Several objects may share
// one.
class ColorFilter : public Object {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  double hue() const { return _hue; }
  double saturation() const { return _saturation; }
  double brightness() const { return _brightness; }
  double contrast() const { return _contrast; }
  void setHue(double value) { _hue = value, refresh(); }
  void setSaturation(double value) { _saturation = value, refresh(); }
  void setBrightness(double value) { _brightness = value, refresh(); }
  void setContrast(double value) { _contrast = value, refresh(); }

  const ColorMatrix& matrix() const { return _matrix; }

 private:
  void refresh();

  double _hue = 0, _saturation = 0, _brightness = 0, _contrast = 0;
  ColorMatrix _matrix;
};

}  // namespace rt
