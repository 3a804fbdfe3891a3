#pragma once

#include "features/panel/MapScrollList.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// The quick map where the map has no side panel.
class MapScrollerPopup : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  rt::Ref<rt::TextField> _titleText;
};

}  // namespace match
