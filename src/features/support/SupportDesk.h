#pragma once

#include "features/support/SupportConversation.h"
#include "runtime/system/NativeModules.h"
#include "runtime/system/System.h"

namespace match {

// Stands in for the support kit on platforms that have none: a window of the game's own, in which players
// write. Its side of the kit's calls is all that a phone's kit has to do too.
class SupportDesk final : public rt::NativeModule {
 public:
  // Shows the conversation to the player.
  using Show = std::function<void(SupportConversation&)>;

  SupportDesk(rt::Timers& timers, rt::AppFolder& folder, Show show)
      : _timers(timers), _folder(folder), _show(std::move(show)) {}
  ~SupportDesk() override {
    if (_conversation) _conversation->dispose();
  }
  // For a platform that has no kit of its own.
  static void open(rt::System& system, rt::Timers& timers, Show show);

  rt::Value call(std::string_view function, const rt::Value::List& arguments) override;

 private:
  void converse(const rt::Value& config);

  rt::Timers& _timers;
  rt::AppFolder& _folder;
  const Show _show;
  rt::Ref<SupportConversation> _conversation;
};

}  // namespace match
