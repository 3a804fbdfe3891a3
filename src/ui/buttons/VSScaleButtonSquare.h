#pragma once

#include <vector>

#include "ui/buttons/LabelButton.h"

namespace match {

// A label button of any size, with icons that may stick out of it. It breathes. The label stays as it was
// made.
class VSScaleButtonSquare : public LabelButton {
 public:
  struct Icon {
    rt::Ref<rt::Texture> texture;
    std::string vAlign = "center", hAlign = "center";
    double xOffset = 0, yOffset = 0, scale = 1;
  };
  struct TextOverrides {
    std::string font = {};
    // 0 is the largest that fits.
    double fontSize = 0;
    bool isNumber = false, isAutoScale = true;
    std::string vAlign = "center", hAlign = "center";
  };
  struct Look {
    TextOverrides text = {};
    std::vector<Icon> icons = {};
    bool pulsate = true;
    double animDelay = 0;
  };
  VSScaleButtonSquare(std::string_view color, const std::string& text, double width, double height,
                      const Look& look);
  VSScaleButtonSquare(std::string_view color, const std::string& text, double width, double height)
      : VSScaleButtonSquare(color, text, width, height, Look()) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setText(std::string) override {}
  void startTweens() override;

 private:
  void pulse(double scale, double delay);

  bool _pulsates;
};

}  // namespace match
