#pragma once

#include <vector>

#include "animation/DragonBoneObject.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// Today's chest springs open, and what the player has got flies out of it. The calendar shows it on top of
// itself. All of it is theirs already, however this is left.
class DailyRewardCollectPopUp : public BaseUiElement {
 public:
  static constexpr int TOTAL_CONTAINERS = 4;
  static constexpr std::string_view CHEST_ANIMATION_NAME = "VLRChests2";

  // While it's being explained, whoever explains it closes it.
  explicit DailyRewardCollectPopUp(int day = 1, bool isExplained = false);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void show();
  void hide();
  // Everything lies there to be looked at.
  bool isOpened() const { return _isOpened; }

 private:
  void fillItems(const rt::Value::List& rewards);
  void popItems();
  void showTime();
  void onCollect();
  static std::string titleText(const rt::Value::List& rewards);

  const std::string _chest;
  rt::Ref<rt::Container> _chestHolder;
  rt::Ref<rt::DisplayObject> _confetti;
  rt::Ref<rt::Button> _collectBtn;
  rt::Ref<rt::TextField> _title, _comeback;
  rt::Ref<DragonBoneObject> _animation;
  std::vector<rt::Ref<rt::DisplayObject>> _items;
  bool _isOpened = false;
};

}  // namespace match
