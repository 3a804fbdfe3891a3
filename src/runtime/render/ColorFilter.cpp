/*
 * Turns four settings into one matrix that recolours a picture. Each setter calls refresh(), which
 * builds a matrix for each setting and multiplies them, so matrix() fits the settings after every
 * change and whoever draws has just one matrix to apply.
 */
#include "runtime/render/ColorFilter.h"

#include <cmath>
#include <numbers>

namespace rt {
namespace {

// How bright each colour seems to the eye.
constexpr float light[] = {0.299f, 0.587f, 0.114f};

}  // namespace

const Class& ColorFilter::type() {
  static const Class& type =
      Class::define<ColorFilter>("rt.ColorFilter", Object::type())
          .property<&ColorFilter::hue, &ColorFilter::setHue>("hue")
          .property<&ColorFilter::saturation, &ColorFilter::setSaturation>("saturation")
          .property<&ColorFilter::brightness, &ColorFilter::setBrightness>("brightness")
          .property<&ColorFilter::contrast, &ColorFilter::setContrast>("contrast");
  return type;
}
RT_CLASS(ColorFilter)

// Turns a colour's difference from grey, as television has it: how far blue and red stand from the lightness.
ColorMatrix ColorMatrix::hue(double turn) {
  const double angle = turn * std::numbers::pi;
  const float cosine = static_cast<float>(std::cos(angle)), sine = static_cast<float>(std::sin(angle));
  constexpr float blue = 0.492f, red = 0.877f;
  ColorMatrix apart, turned, together;
  for (int column = 0; column < 3; ++column) {
    // Row 0 becomes the lightness, row 1 the scaled distance of blue from it, row 2 that of red.
    apart.factors[column] = light[column];
    apart.factors[4 + column] = blue * ((column == 2 ? 1 : 0) - light[column]);
    apart.factors[8 + column] = red * ((column == 0 ? 1 : 0) - light[column]);
  }
  turned.factors[5] = turned.factors[10] = cosine;
  turned.factors[6] = -sine;
  turned.factors[9] = sine;
  // The way back. Green follows from the lightness once the shares of red and blue are taken off.
  together = {{1, 0, 1 / red, 0,                                               //
               1, -light[2] / light[1] / blue, -light[0] / light[1] / red, 0,  //
               1, 1 / blue, 0, 0}};
  return together * turned * apart;
}

ColorMatrix ColorMatrix::saturation(double change) {
  const float kept = static_cast<float>(change) + 1;
  ColorMatrix matrix;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      // Each row adds up to 1, so greys keep their value. A change of -1 leaves just `light` in
      // every row; 1 makes the red row 1.701, -0.587, -0.114.
      matrix.factors[row * 4 + column] = light[column] * (1 - kept) + (row == column ? kept : 0);
    }
  }
  return matrix;
}

ColorMatrix ColorMatrix::brightness(double change) {
  ColorMatrix matrix;
  for (int row = 0; row < 3; ++row) matrix.factors[row * 4 + 3] = static_cast<float>(change);
  return matrix;
}

ColorMatrix ColorMatrix::contrast(double change) {
  const float scale = static_cast<float>(change) + 1;
  ColorMatrix matrix;
  for (int row = 0; row < 3; ++row) {
    matrix.factors[row * 5] = scale;
    // Keeps the middle in place: a change of 1 gives scale 2 and adds -0.5, so 0.5 stays 0.5 and
    // 0.75 becomes 1.
    matrix.factors[row * 4 + 3] = (1 - scale) / 2;
  }
  return matrix;
}

ColorMatrix ColorMatrix::operator*(const ColorMatrix& inner) const {
  ColorMatrix product;
  for (int row = 0; row < 3; ++row) {
    const float* own = factors + row * 4;
    for (int column = 0; column < 4; ++column) {
      // A fourth row of 0, 0, 0, 1 is understood, so this matrix's own added part counts only in
      // the last column.
      product.factors[row * 4 + column] = own[0] * inner.factors[column] +
                                          own[1] * inner.factors[4 + column] +
                                          own[2] * inner.factors[8 + column] + (column == 3 ? own[3] : 0);
    }
  }
  return product;
}

void ColorFilter::refresh() {
  // Applied from right to left: hue first, contrast last. So contrast also stretches what
  // brightness has added.
  _matrix = ColorMatrix::contrast(_contrast) * ColorMatrix::brightness(_brightness) *
            ColorMatrix::saturation(_saturation) * ColorMatrix::hue(_hue);
}

}  // namespace rt
