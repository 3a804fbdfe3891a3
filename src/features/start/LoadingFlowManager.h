#pragma once

#include <functional>

#include "gs/persist/Persistence.h"

namespace match {

// What the loading screen shows: a tip that suits the player, and in the first few starts a button to go on
// with.
class LoadingFlowManager final : public rt::Object, public gs::Persistable {
 public:
  // Starts from which on the game goes on by itself.
  static constexpr int MAX_MENU_CAP = 3;

  struct Player {
    std::function<int()> unlockedLevelId;
    std::function<bool()> isSocialConnected;
  };

  LoadingFlowManager(Player player, gs::Persistence* persistence);

  // Whether to go on without a button. Asking counts as a start, so ask once.
  bool maxMenuCapReached();
  // {"text", "sprite"} of one that the player can use; absent when there is none.
  rt::Value getFlowTip() const;

  std::string_view persistableName() const override {
    return "com.vessoria.match.controller.LoadingFlowManager";
  }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  bool suits(const rt::Value& tip) const;

  Player _player;
  gs::Persistence* _persistence;
  // Starts without the first one.
  int _starts = -1;
};

}  // namespace match
