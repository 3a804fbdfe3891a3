#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A part has come and takes its place among the others; or it was the last one, and all of them come
// together. It goes by itself.
class CostumeWinPopUp : public BaseGamePopup {
 public:
  // {id, part}, or {id} for a whole costume; see CostumeManager::lastEarned.
  explicit CostumeWinPopUp(rt::Value data) : _data(std::move(data)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onOverlay(rt::Event& event) override;
  void build(std::string_view layoutName, bool refresh);
  void leave() { closePopUp({}, ShrinkAndDisappear); }

  const rt::Value _data;
  rt::Ref<rt::Container> _partLayout;
  rt::Ref<rt::Button> _closeButton;
  double _seconds = 5;
};

}  // namespace match
