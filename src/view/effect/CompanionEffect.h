#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "view/GameSprite.h"

namespace match {

// The companion hops from piece to piece before the first move. It comes from the left, and when nobody calls
// it on from where it has landed, it leaves. After a `release()`, as when the level is left, it lands
// nowhere.
class CompanionEffect : public rt::Object {
 public:
  explicit CompanionEffect(ViewServices& services) : _services(services) {}

  // `who` tells what it wears (see ViewServices::makeCompanion). `landed` comes also when the sprite has
  // gone.
  void hop(std::string_view who, GameSprite* sprite, std::function<void()> landed);

 protected:
  void onRelease() override;

 private:
  void enter(std::string_view who);
  void leave();

  ViewServices& _services;
  std::string _who;
  int _hops = 0;
  // On its way out it isn't here any more, and another one may come.
  rt::Ref<rt::DisplayObject> _companion;
  std::vector<rt::Weak<rt::DisplayObject>> _leaving;
};

}  // namespace match
