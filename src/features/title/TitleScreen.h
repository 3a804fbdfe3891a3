#pragma once

#include "features/screens/BaseUiScreen.h"

namespace match {

// Where a player comes back to who leaves a level: the title again, whose button leads on.
class TitleScreen : public BaseUiScreen {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  rt::Ref<LoadingGameScreen> _title;
};

}  // namespace match
