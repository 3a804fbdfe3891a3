#pragma once

#include "runtime/controls/Button.h"
#include "runtime/stage/Shape.h"

namespace rt {

// A button that needs no pictures: a text on a plain plate, as wide as the text or as somebody wants it.
class TextButton : public Button {
 public:
  explicit TextButton(std::string text = {});
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  void setText(std::string text) override;
  void setColors(uint32_t plate, uint32_t text);
  // The plate's, whether or not a finger shrinks it.
  double width() const override { return _size.x * std::abs(scaleX()); }
  double height() const override { return _size.y * std::abs(scaleY()); }
  void setWidth(double width) override;
  void setHeight(double height) override;

 private:
  void refresh();

  Ref<Shape> _plate;
  Point _size, _written;  // 0 where the text decides
};

}  // namespace rt
