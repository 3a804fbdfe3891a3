#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A plain question for a rating, for whoever shows the popup "rate_app" by its name.
class RateOurApp : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void onGreen();
};

}  // namespace match
