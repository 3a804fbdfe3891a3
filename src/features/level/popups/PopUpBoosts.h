#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/level/BoostSlot.h"
#include "model/Board.h"

namespace match {

// The row of boosters that the player may take into a level, around its own origin. What is chosen stands in
// the board's `pregameBoosters`, which outlives the row: the level takes them from the player when it loads.
// One that the player hasn't got is bought first, and chosen as soon as it's there.
class PopUpBoosts : public rt::Container {
 public:
  static constexpr size_t MAX_BOOST_SLOTS = 3;

  explicit PopUpBoosts(const LevelDef& level);

  void toggleBoostSelected(std::string_view boost);
  // Won by a video of that service: either for this level alone, or the player's to keep.
  void rewardSelectBoost(std::string_view boost, std::string_view origin);
  void update();
  // -1 when it isn't chosen.
  int getBoardPregameBoostIndex(std::string_view type) const;
  // Chosen for good: a video has brought it for this level.
  bool isWon(std::string_view boost) const;

 protected:
  void onCreated() override;

 private:
  static constexpr double GAP_PIXELS = 15;

  BoostSlot& addSlot(std::string_view boost, const std::string& name, bool isLocked = false);
  void lineUp();
  void onTap(rt::Event& event);
  void onBought(rt::Event& event);
  void onFreeTimeOver(rt::Event& event);
  void celebrate(BoostSlot& slot);

  Board& _board;
  const LevelDef& _level;
  std::vector<rt::Ref<BoostSlot>> _boostSlots;
};

}  // namespace match
