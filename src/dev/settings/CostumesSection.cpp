/*
 * Builds the settings rows that hand out costume parts, set charges and reset costumes. The two
 * choices write into the shared object chosen, and the buttons, the note and the charge field read
 * it when they are used, so they follow the current selection.
 */
#include "dev/settings/Sections.h"
#include "features/costumes/CostumeManager.h"
#include "features/rewards/GrantLedger.h"

namespace match {
namespace {

constexpr std::string_view ALL_PARTS = "All Parts";

}  // namespace

FieldTable::Rows costumeRows(Singleton& game) {
  CostumeManager* costumes = CostumeManager::current();
  if (!costumes || costumes->getCostumes().empty())
    return {{TableField::note("Costumes are off: costumesEnabled of gameConfig")}};
  // The list of parts is as long as the costume with the most parts needs, and it stays the same
  // whichever costume is chosen.
  rt::Value ids = rt::Value::list(), parts = rt::Value::list({ALL_PARTS});
  size_t most = 0;
  for (const rt::Ref<Costume>& costume : costumes->getCostumes()) {
    ids.push(costume->id);
    most = std::max(most, costume->partWeights.size());
  }
  for (size_t part = 1; part <= most; ++part) parts.push(rt::join("Part ", part));
  // The first id exists, since an empty list of costumes has returned above.
  const rt::Value chosen = rt::Value::object({{"id", ids[0]}, {"part", ALL_PARTS}});
  const auto costume = [costumes, chosen]() -> Costume& {
    return *costumes->getCostume(chosen["id"].text());
  };
  const auto give = [costumes, chosen] {
    const std::string part = chosen["part"].text();
    // Costume "x" with "Part 3" gives "x_3", the number being what follows the space; with "All
    // Parts" it gives "x_all".
    costumes->give(chosen["id"].text() + '_' + (part == ALL_PARTS ? "all" : part.substr(part.find(' ') + 1)));
  };
  const auto owned = [costume]() -> rt::Value {
    // With parts 1 and 3 owned, this reads "has 1 3".
    std::string text = "has";
    for (const int part : costume().currentParts()) text += rt::join(' ', part);
    return text;
  };
  return {
      {TableField::choice("Costume", ids, TableField::from(chosen, "id"), TableField::into(chosen, "id")),
       TableField::choice("Part", parts, TableField::from(chosen, "part"), TableField::into(chosen, "part")),
       TableField::button("Give", give), TableField::note(owned)},
      {TableField::number(
          "Charge", [costume] { return rt::Value(costume().currentCharges()); },
          // As if they had been earned or spent, so that whoever waits for the last one hears of it.
          [&game, costume](const rt::Value& charges) {
            // The ledger takes a difference, not a total. With 2 charges, typing 5 sends 3, and
            // typing -4 counts as 0 and sends -2. No change sends nothing.
            const int more = std::max(charges.integer(), 0) - costume().currentCharges();
            if (more)
              game.grantLedger()->exchange(rt::Value::object({{"costume_charge:" + costume().id, more}}));
          })},
      {TableField::button("Reset Costumes", [costumes] { costumes->resetCostumes(); }),
       TableField::button("Reset Tutorial", [costumes] { costumes->resetTutorial(); })},
      {TableField::button("Give Random Costume", [costumes] { costumes->give("any"); })},
  };
}

}  // namespace match
