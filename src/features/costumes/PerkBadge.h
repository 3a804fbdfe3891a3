#pragma once

#include "features/costumes/EdgeBadge.h"
#include "runtime/text/TextField.h"

namespace match {

class Perk;

// What a costume has given, told in passing.
class PerkBadge final : public EdgeBadge {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void updateCount(const Perk& perk);

 protected:
  void onCreated() override;
  void onHidden() override;

 private:
  rt::Ref<rt::TextField> _countText;
  rt::Ref<rt::Container> _item, _costumes;
};

}  // namespace match
