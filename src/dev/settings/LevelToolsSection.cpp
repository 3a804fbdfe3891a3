/*
 * Sets the speed of levels and the seed settings that make their randomness repeatable. All of it
 * is written straight to GameConfig. The speed row is always there, the others only for a user who
 * is shown the dev tool.
 */
#include "config/GameConfig.h"
#include "dev/settings/Sections.h"
#include "features/profile/User.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// The setting is held by reference and has to outlive the row, as the static fields of GameConfig
// do.
TableField toggle(std::string label, bool& setting) {
  return TableField::toggle(
      std::move(label), [&setting]() -> rt::Value { return setting; },
      [&setting](const rt::Value& isOn) { setting = isOn.boolean(); });
}

}  // namespace

// Levels that are played by themselves, and such as can be played again just as they were.
FieldTable::Rows levelToolRows(Singleton& game) {
  using Config = GameConfig;
  // What was typed stays, whatever it counts as.
  const rt::Value typed = rt::Value::object({{"speed", rt::numberText(Config::CORE_SPEED)}});
  FieldTable::Rows rows = {{TableField::text("Speed", TableField::from(typed, "speed"),
                                             [typed = rt::Value(typed)](const rt::Value& text) mutable {
                                               // The capture makes its own copy because one taken
                                               // from the const value would stay const, even in a
                                               // mutable lambda.
                                               typed.set("speed", text);
                                               const double speed = rt::wholeNumber(text.text()).value_or(0);
                                               // "3" sets 3, while "0", "-2" and "fast" all set 1,
                                               // so the speed never becomes zero or negative.
                                               Config::CORE_SPEED = speed > 0 ? speed : 1;
                                             })}};
  if (!game.user()->showDevTool()) return rows;
  rows.push_back({toggle("Pseudo Enabled:", Config::PSEUDO_RANDOM_ENABLED),
                  TableField::number(
                      "Seed:", []() -> rt::Value { return Config::PSEUDO_RANDOM_SEED; },
                      [](const rt::Value& seed) { Config::PSEUDO_RANDOM_SEED = seed.integer(); })});
  rows.push_back({toggle("Random Pseudo Random Seed:", Config::PSEUDO_RANDOM_RANDOM_SEED)});
  return rows;
}

}  // namespace match
