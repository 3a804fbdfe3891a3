#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// A step on the way to the deletion of one's account. Two of its three buttons turn back.
class DeleteAccountBasePopup : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  explicit DeleteAccountBasePopup(std::string_view layoutName) { _layoutName = layoutName; }
  void init(bool refresh = false) override;
  virtual void onDelete() = 0;

  rt::Ref<rt::Button> _genericExit, _cancel, _delete;
};

}  // namespace match
