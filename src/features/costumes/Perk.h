#pragma once

#include <string>

#include "app/Record.h"
#include "runtime/core/Object.h"

namespace match {

class Costume;
class CostumeManager;
class LevelDef;

// A row of perksConfig; each type reads what concerns it.
struct PerkDef {
  std::string id, type;
  std::string perk_key;    // of its description
  double amount = 0;       // how much it gives
  bool newLevels = false;  // only for a level that was never won before
  std::string booster, bonusType, boosterAssets;
  std::string booster_key;        // of the booster's name
  double unlimitedLivesTime = 0;  // in minutes
  int cooldown = 0;               // in hours
  std::string boosterAsset;       // the picture of what a perk brings that collects colours
  int jumps = 0;                  // and how many pieces that are
  static std::span<const Field<PerkDef>> fields();
};

// When something happens that may concern a perk.
enum class PerkTrigger : uint8_t { WIN, LOSS, BOOSTER_USED, BOARD, EXTRA_MOVES, COLORS };
struct PerkMoment {
  PerkTrigger trigger;
  const LevelDef* level = nullptr;
  bool isNewLevel = false;
  std::string_view booster = {};
};

// What a costume does for the player who wears it. Each type is a row in Perk.cpp: when it comes, whether it
// is due, what it gives, how that is shown. A perk takes its cost and gives in one exchange. What it has
// given waits until it was seen.
class Perk : public rt::Object {
 public:
  struct Kind;

  // None for a perk that perksConfig doesn't know.
  static rt::Ref<Perk> make(CostumeManager& wardrobe, Costume& costume, const rt::Value& perks);
  Perk(CostumeManager& wardrobe, Costume& costume, const PerkDef& def, const Kind& kind);

  // Its costume is worn, and something has happened. True when it has given something.
  bool on(const PerkMoment& moment);

  bool hasPerkToShow() const { return _hasPerkToShow; }
  void setHasPerkToShow(bool has) { _hasPerkToShow = has; }
  const PerkDef& def() const { return _def; }
  Costume& costume() const { return _costume; }
  CostumeManager& wardrobe() const { return _wardrobe; }
  // By which PerkPopupLayout knows it.
  std::string type() const;
  std::string description() const;
  // What it has given, as players see it: "+3" beside a picture.
  std::string count() const;
  std::string icon() const;
  PerkTrigger trigger() const;
  // What the player had of it before, as a counter shows it; empty for what isn't counted.
  const std::string& balanceBefore() const { return _balanceBefore; }

 protected:
  // Takes what the costume's help costs and gives this; false when the player can't pay.
  bool exchange(const rt::Value& gift);
  void track() const;

  CostumeManager& _wardrobe;
  Costume& _costume;
  const PerkDef _def;

 private:
  std::string balanceOf(const rt::Value& gift) const;

  const Kind& _kind;
  bool _hasPerkToShow = false;
  std::string _balanceBefore;
};

}  // namespace match
