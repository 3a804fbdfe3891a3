#pragma once

#include "features/season/SeasonPopup.h"

namespace match {

// What everybody restores, and what the pass adds.
class SeasonPassHelpLayout final : public SeasonPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  rt::Ref<rt::Container> _objectFreeContainer, _objectSeasonPassContainer;
  rt::Ref<rt::Button> _okBtn, _exitBtn;
};

}  // namespace match
