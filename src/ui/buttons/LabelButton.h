#pragma once

#include <functional>

#include "runtime/controls/Button.h"
#include "runtime/stage/Quad.h"
#include "ui/text/VSTextField.h"

namespace match {

// A fat rounded button with a white label that fits into it: what the scalable buttons have in common. Its
// colours are textures. Some of them move a little, so that players find them.
class LabelButton : public rt::Button {
 public:
  static constexpr std::string_view GREEN = "generic_button_green", GOLD = "generic_button_gold",
                                    RED = "generic_button_red", BLUE = "generic_button_blue",
                                    GRAY = "generic_button_gray", WOOD = "generic_text_bg_map";
  static constexpr std::string_view LEFT = "left", RIGHT = "right", CENTER = "center";
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  VSTextField& label() const { return *_label; }
  std::string text() const { return _label->text(); }
  void killTweens();
  // Whatever the settings say.
  virtual void startTweens() = 0;

  // The face's, whatever sticks out of it and however it moves. It stays as it was made.
  double width() const override { return _face->width(); }
  double height() const override { return _face->height(); }
  void setWidth(double) override {}
  void setHeight(double) override {}

 protected:
  // Around the label; and what a line takes of the height for each unit of its size.
  static constexpr double HORIZONTAL_TEXT_MARGIN = 20, VERTICAL_TEXT_MARGIN = 10, HEIGHT_FONTSIZE_RATIO = 1.3;

  // Without a size it is as large as its picture.
  LabelButton(std::string_view color, double width = 0, double height = 0);
  void addLabel(const std::string& text, const rt::Rect& place, const std::string& font,
                bool isNumber = false);
  // The largest size in which the text fits into a room.
  static double fittingSize(const std::string& text, double width, double height);
  // About the middle.
  void scaleTo(rt::Point scale, double seconds, double delay, std::function<void()> then);

  rt::Ref<rt::Quad> _face;
  rt::Ref<VSTextField> _label;
};

}  // namespace match
