#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

class LifeManager;

// Lives cost nothing now: why, and for how long.
class UnlimitedLivesPopUp : public BaseGamePopup {
 public:
  UnlimitedLivesPopUp();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // "offerUnlimitedLife" once for each such time, "referral" for what friends have brought.
  static bool popupFlowShow(const rt::Value& popupData);

 protected:
  void init(bool refresh = false) override;
  void initListeners() override;

 private:
  std::string reason() const;
  void showTime();
  void onGreen() { closePopUp(); }

  LifeManager& _lives;
  rt::Ref<VSTextField> _time;
};

}  // namespace match
