#pragma once

#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A reward as a small tile: a booster with its amount, or a costume, a part of one or some booster, and a
// line that says what it is.
class BoosterLayout final : public BaseUiElement {
 public:
  static constexpr double BOOSTER_WIDTH = 85;

  // By the name of a texture; without one the layout's own picture stays.
  explicit BoosterLayout(double boosterWidth = BOOSTER_WIDTH, std::string booster = "add_rainbow_booster",
                         std::string text = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setCostume(bool withDesc = true);
  void setPart(bool withDesc = true);
  void setRandomBooster();
  void setCustomDescription(std::string text);
  void removeDescription() { _description->removeFromParent(true); }

 protected:
  void onCreated() override;

 private:
  void showInstead(rt::Container& other, double growth);

  const double _width;
  const std::string _texture, _amount;
  rt::Ref<rt::Container> _genericBooster, _costume, _part, _randomBooster;
  rt::Ref<rt::TextField> _description;
};

}  // namespace match
