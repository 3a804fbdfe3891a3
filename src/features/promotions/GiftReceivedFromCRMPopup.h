#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

struct GameQuestions;

// Shows up to six things that the player has just been given, by a promotion or for an ad. Each has its
// "subtype", such as "coins", or a booster as "powerup", and its "amount": hours of lives, seconds of
// boosters.
class GiftReceivedFromCRMPopup final : public BaseGamePopup {
 public:
  static constexpr size_t MAX_CONTAINERS = 6;

  // One thing, or a list of them.
  explicit GiftReceivedFromCRMPopup(rt::Value data) : _data(std::move(data)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // Shows what ads between levels bring.
  static void join(rt::Object& ads, GameQuestions& questions);

 protected:
  void init(bool refresh = false) override;

 private:
  void fill(rt::Container& slot, const rt::Value& reward) const;

  const rt::Value _data;
  rt::Ref<rt::TextField> _title;
  rt::Ref<rt::Container> _greenBtn;
  rt::Ref<rt::Button> _generic_exit;
};

}  // namespace match
