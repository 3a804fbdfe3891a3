/*
 * Builds the rows for the piggy bank, the rescue offer and the boss event. offerRows looks for
 * each feature and adds rows only for those it finds, so the section can be empty. Typed amounts
 * wait in objects shared by the inputs and the buttons, and reach the feature when a button is
 * pressed. The smallest and largest value of the piggy bank are the exception: they take effect as
 * soon as they are edited.
 */
#include "config/GameConfig.h"
#include "dev/settings/Sections.h"
#include "features/boss/GrulokV2Context.h"
#include "features/chest/PiggyBankManager.h"
#include "features/events/LiveFeatures.h"
#include "features/rescue/DesperateBuyManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Rows = FieldTable::Rows;

// The whole text is a number, or it's 0.
int wholeOf(const rt::Value& text) {
  return rt::toInt(rt::wholeNumber(text.text()).value_or(0));
}

void addChest(Rows& rows, PiggyBankManager& chest) {
  rows.push_back({TableField::note("Piggy Bank Event: ")});
  // A copy of the amount from when the rows are built; it doesn't follow the chest afterwards. It
  // is kept as text because wholeOf reads text.
  const rt::Value typed = rt::Value::object({{"coins", std::to_string(chest.coinsAmount())}});
  rows.push_back(
      {TableField::button(
           []() -> rt::Value {
             return rt::join("Piggy Bank :", GameConfig::PIGGY_BANK_ENABLED ? "true" : "false");
           },
           [] { GameConfig::PIGGY_BANK_ENABLED = !GameConfig::PIGGY_BANK_ENABLED; }),
       TableField::button("Chest coins :",
                          [&chest, typed] { chest.setCoinsAmount(wholeOf(typed["coins"])); }),
       TableField::text("Coins in it", TableField::from(typed, "coins"), TableField::into(typed, "coins"))});
  rows.push_back({TableField::button("Start", [&chest] { chest.forceStartEvent(); }),
                  TableField::button("Expire", [&chest] { chest.forceExpireEvent(); })});
  // setValues takes both bounds at once, so each input passes the other bound as the chest has it
  // at that moment.
  rows.push_back(
      {TableField::text(
           "Min value:", [&chest]() -> rt::Value { return chest.minValue(); },
           [&chest](const rt::Value& text) { chest.setValues(wholeOf(text), chest.maxValue()); }),
       TableField::text(
           "Max value:", [&chest]() -> rt::Value { return chest.maxValue(); },
           [&chest](const rt::Value& text) { chest.setValues(chest.minValue(), wholeOf(text)); })});
}

void addRescue(Rows& rows, DesperateBuyManager& rescue) {
  // The pointer is shared because read replaces the whole object. Copies of a plain value would go
  // on holding the former one, and the inputs would miss the reset.
  const auto typed = std::make_shared<rt::Value>();
  const auto read = [typed, &rescue] {
    *typed = rt::Value::object({{"cooldown", rescue.cooldown()}, {"duration", rescue.duration()}});
  };
  // Fills the fields before any input asks for them.
  read();
  const auto input = [typed](const char* label, const char* key) {
    // Looks the field up at each call, so the input shows new numbers after read has run. The key
    // is kept as a bare pointer and has to be a literal.
    return TableField::number(
        label, [typed, key] { return (*typed)[key]; },
        [typed, key](const rt::Value& seconds) { typed->set(key, seconds); });
  };
  rows.push_back({TableField::note("Desperate Buy Event")});
  rows.push_back(
      {TableField::note([&rescue]() -> rt::Value { return "Next Offer in:" + rescue.getNextOffer(); })});
  rows.push_back({TableField::note([&rescue]() -> rt::Value {
    return rt::join("Boosters under thresholds: ", rescue.underThresholds() ? "true" : "false");
  })});
  rows.push_back({TableField::button("Reset", [&rescue, read] {
    rescue.resetEvent();
    // Brings the numbers after the reset into the inputs; otherwise the next press on a Set button
    // would write the earlier ones back.
    read();
  })});
  // Typing a number changes only the shared object; the manager gets it from the Set button.
  rows.push_back(
      {TableField::button("Set Cooldown",
                          [&rescue, typed] { rescue.setCooldown((*typed)["cooldown"].integer()); }),
       input("Cooldown", "cooldown")});
  rows.push_back(
      {TableField::button("Set Duration",
                          [&rescue, typed] { rescue.setDuration((*typed)["duration"].integer()); }),
       input("Duration", "duration")});
}

void addBoss(Rows& rows, GrulokV2Context& boss) {
  // A plain value is enough here, since its fields are set but the object is never replaced. The
  // inputs start at 0 stars and level 1, whatever the event has reached.
  const rt::Value typed = rt::Value::object({{"stars", 0}, {"level", 1}});
  const auto input = [typed](const char* label, const char* key) {
    return TableField::number(label, TableField::from(typed, key), TableField::into(typed, key));
  };
  // Of a visit; while there is none, nothing happens.
  const auto button = [&boss](const char* label, std::function<void(GrulokV2StateMachine&)> press) {
    return TableField::button(label, [&boss, press = std::move(press)] {
      // Asked at each press and not while the rows are built, as a visit may begin or end while
      // they are open. The state machine is fetched only after that.
      if (boss.enabled()) press(boss.stateMachine());
    });
  };
  using Machine = GrulokV2StateMachine;
  rows.push_back({TableField::note("Grulok Event")});
  rows.push_back({TableField::button("Start",
                                     [&boss] {
                                       // The setting goes on before the event is started. The
                                       // Expire button doesn't switch it off here.
                                       GameConfig::GRULOK_V2_EVENT_ENABLED = true;
                                       boss.cheatStartEvent();
                                     }),
                  TableField::button("Expire", [&boss] { boss.cheatExpireEvent(); })});
  rows.push_back(
      {button("Set User Stars",
              [typed](Machine& machine) { machine.cheatPhaseOneGSStarsCollected(typed["stars"].integer()); }),
       input("Own stars", "stars"),
       button("Expire Phase 1", [](Machine& machine) { machine.cheatFinishPhase(1); })});
  rows.push_back(
      {button("Reset Phase 2", [](Machine& machine) { machine.cheatResetPhaseTwo(); }),
       button("Set Level",
              [typed](Machine& machine) { machine.cheatSetPhaseTwoLevel(typed["level"].integer()); }),
       input("Duel level", "level")});
  // The calls take a difference and not a new total, so -1 removes one life at each press.
  rows.push_back(
      {button("Consume 1 Pomo Life", [](Machine& machine) { machine.cheatModifyPomoLives(-1); }),
       button("Consume 1 Grulok Life", [](Machine& machine) { machine.cheatModifyGrulokLives(-1); })});
  rows.push_back({button("Complete Phase 2", [](Machine& machine) { machine.cheatFinishPhase(2); })});
}

}  // namespace

Rows offerRows(Singleton& game) {
  Rows rows;
  if (auto* chest = game.features().find<PiggyBankManager>()) addChest(rows, *chest);
  if (auto* rescue = game.features().find<DesperateBuyManager>()) addRescue(rows, *rescue);
  // The boss is found through its own current instance, unlike the two above, which come from the
  // list of features.
  if (GrulokV2Context* boss = GrulokV2Context::current()) addBoss(rows, *boss);
  return rows;
}

}  // namespace match
