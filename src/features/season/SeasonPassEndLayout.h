#pragma once

#include "features/season/SeasonPopup.h"

namespace match {

// The season is over: either the player has restored what there was to restore, or so much of it.
class SeasonPassEndLayout final : public SeasonPopup {
 public:
  using Kind = std::string_view;
  static constexpr Kind COMPLETED = "SeasonPassCompletedLayout", FAIL = "SeasonPassFailLayout";

  explicit SeasonPassEndLayout(Kind kind) : _kind(kind) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return std::string(_kind); }

 protected:
  void init(bool refresh = false) override;
  void onClosed() override;

 private:
  const Kind _kind;
  rt::Ref<rt::Container> _objectContainer;
  rt::Ref<rt::Button> _okBtn, _exitBtn;
};

}  // namespace match
