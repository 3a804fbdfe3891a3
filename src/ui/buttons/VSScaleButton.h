#pragma once

#include "assets/Layout.h"
#include "ui/buttons/LabelButton.h"

namespace match {

// A label button in capitals, as large as its entry in the layout. Now and then it shakes. A picture at the
// side of its text, such as the coin behind a price, stays close to it.
class VSScaleButton : public LabelButton {
 public:
  struct Look {
    // None is as large as its picture.
    const SubObject* subObject = nullptr;
    rt::Ref<rt::Texture> icon = nullptr;
    double padding = 0;
    std::string align = "left";
    double iconScale = 1;
    double animDelay = 0;
    bool shake = true;
  };
  VSScaleButton(const std::string& text, std::string_view buttonColor, const Look& look);
  explicit VSScaleButton(const std::string& text = {}, std::string_view buttonColor = GREEN)
      : VSScaleButton(text, buttonColor, Look()) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setText(std::string text) override;
  void startTweens() override;

 private:
  void shake(size_t step, double delay);
  void gather();

  rt::Ref<rt::DisplayObject> _icon;
  // Where it and the label are while the text fills its room.
  double _iconX = 0, _labelX = 0;
};

}  // namespace match
