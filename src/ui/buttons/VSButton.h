#pragma once

#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"

namespace match {

// A button of one picture, with an icon at its side if one is given. The small cross that closes things,
// "generic_exit", can be hit from further away.
class VSButton : public rt::Button {
 public:
  static constexpr std::string_view EXIT = "generic_exit";

  explicit VSButton(rt::Ref<rt::Texture> upState = nullptr, std::string text = {},
                    rt::Ref<rt::Texture> downState = nullptr, rt::Ref<rt::Texture> icon = nullptr,
                    double padding = 0, std::string align = "left");
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setState(const std::string& state) override;
  rt::DisplayObject* hitTest(rt::Point point, bool forTouch = true) override;

 private:
  rt::Ref<rt::Image> _up, _down;
};

}  // namespace match
