#pragma once

#include "features/competitions/PVPEventInstance.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// Somebody in a ranking. Long names stay on one line: they shrink a little, and then end early.
class PVPRankRow final : public BaseUiElement {
 public:
  // Without a badge where there are no ranks to rise to.
  PVPRankRow(const PVPEventInstance::Rank& rank, int band);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 private:
  void fitName(const std::string& name);
  void showOwn();

  rt::Ref<rt::Quad> _rowItemBg;
  rt::Ref<rt::Image> _banner, _mugshor, _rankBadge, _chestImage;
  rt::Ref<rt::DisplayObject> _ownBg;
  rt::Ref<rt::TextField> _rankText, _nameText, _countText;
};

}  // namespace match
