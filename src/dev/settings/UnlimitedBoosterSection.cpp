/*
 * Builds a heading and a row of controls for each of three unlimited boosters. The number field
 * stores its seconds under the booster's id in one shared object, which Start reads when it is
 * pressed. Both buttons only send events on the game's bus, so what follows is up to the listeners
 * there.
 */
#include "app/NotificationType.h"
#include "dev/settings/Sections.h"
#include "model/types/BoosterType.h"

namespace match {

FieldTable::Rows unlimitedBoosterRows(Singleton& game) {
  rt::EventDispatcher& bus = game.bus();
  const rt::Value seconds = rt::Value::object();
  FieldTable::Rows rows;
  for (const auto& [name, id] : {std::pair("Unlimited Rainbow", BoosterType::UNLIMITED_RAINBOW),
                                 {"Unlimited Bomb", BoosterType::UNLIMITED_BOMB},
                                 {"Unlimited Plus Moves", BoosterType::UNLIMITED_PLUS_MOVES}}) {
    // The buttons are pressed long after this loop has ended, so each of them copies a key of its
    // own.
    const std::string key(id);
    rows.push_back({TableField::note(std::string(name))});
    rows.push_back({TableField::number("Time in seconds", TableField::from(seconds, key),
                                       TableField::into(seconds, key)),
                    TableField::button("Start",
                                       [&bus, seconds, key] {
                                         bus.dispatchEventWith(
                                             NotificationType::ON_UNLIMITED_BOOSTER_ACQUIRED, false,
                                             rt::Value::object(
                                                 {{"boosterName", key}, {"amount", seconds[key].integer()}}));
                                       }),
                    TableField::button("Expire", [&bus, key] {
                      bus.dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_EXPIRED, false, key);
                    })});
  }
  return rows;
}

}  // namespace match
