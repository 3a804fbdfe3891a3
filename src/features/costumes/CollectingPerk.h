#pragma once

#include <map>

#include "features/costumes/Perk.h"
#include "model/CollectionPerk.h"

namespace match {

class Board;

// Counts the plain pieces that break in a level, colour by colour. When there are enough of each that the
// level has, its gift comes onto the board, and the next round begins.
class CollectingPerk final : public Perk, public CollectionPerk {
 public:
  CollectingPerk(CostumeManager& wardrobe, Costume& costume, const PerkDef& def, const Kind& kind);

  // A level begins, or ends.
  void setColorTable(const LevelDef& level);
  void endLevel();
  // That the level has, in the order of the slider that shows them.
  static std::vector<std::string> colorsOf(const LevelDef& level);
  // Of which there are enough.
  std::vector<std::string> fullColors() const;
  // The gift is on its way to the board.
  bool isGivingPrize() const { return _isGivingPrize; }
  // Comes with the gift's popup.
  std::string_view sound() const { return _events.sound; }

  std::string_view updateEvent() const override { return _events.update; }
  int charges() const override;
  bool isActive() const override { return _isActive; }
  void setActive(bool active) override { _isActive = active; }
  void addColorToTable(MatchColor color) override;
  int jumps() const override { return _def.jumps; }

 private:
  struct Events {
    std::string_view type, update, bonus, sound;
  };
  static const Events& eventsOf(std::string_view type);

  bool isTableFull() const;
  bool isPlaying() const;
  void tellColor(std::string_view color) const;
  void onMoveComplete();
  void givePrize();

  const Events& _events;
  std::map<MatchColor, int> _colors;
  bool _isActive = false, _isGivingPrize = false;
  // Of the prize that is shown; one of an earlier level gives nothing any more.
  int _level = 0;
};

}  // namespace match
