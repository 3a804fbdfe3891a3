/*
 * Builds the rows with which a developer changes the player's age, coins, boosters and competition
 * data. Fields write into one shared object of typed values, and the buttons beside them read it
 * when pressed. Age, coins and boosters go straight through the user or the booster stock, while
 * the resets have helpers of their own. The user and the stock are looked up once and held by
 * reference, so the rows must not outlive them.
 */
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "dev/settings/Sections.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "features/competitions/PVPRaceEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "features/start/InitGameServices.h"
#include "features/store/StoreManager.h"
#include "gs/GS.h"
#include "gs/core/Debug.h"
#include "model/types/BoosterType.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

rt::Value allBoosters() {
  rt::Value ids = rt::Value::list();
  for (const std::string_view id : BoosterType::STORABLE_BOOSTERS) ids.push(id);
  return ids;
}

// The medal counts among those that are chosen before a level.
std::string_view kindOf(std::string_view id) {
  // Whatever isn't plainly a "booster" is filed under "pregame_booster", so the stock is asked
  // with one of these two kinds and no third.
  return BoosterType::boosterKind(id) == "booster" ? "booster" : "pregame_booster";
}

// Takes away exactly what is held by adding the negative count: with 7 held, -7 is added. Boosters
// with none held are skipped.
void wipeBoosters(UserBoostersManager& stock) {
  for (const std::string_view id : BoosterType::STORABLE_BOOSTERS) {
    const std::string_view kind = kindOf(id);
    if (const int held = stock.getBooster(kind, id)) stock.addBooster(kind, id, -held);
  }
}

// The next competition begins at the lowest rank, with nothing counted.
template <class Manager>
void resetCompetition(Singleton& game, rt::Value UserPVPVO::*counts) {
  const auto* manager = game.features().find<Manager>();
  // Without this competition, or with it switched off, the player's data stay untouched.
  if (!manager || !manager->enabled()) return;
  User& user = *game.user();
  // The list of ranks is one for both competitions, so resetting either clears it. Only the counts
  // differ, and the caller picks them by a pointer to the member.
  user.user_pvp.pvp_events_rank = rt::Value::list();
  user.user_pvp.*counts = rt::Value::object();
  user.syncStats();
}

// The next start finds nothing of this player.
void resetLocal(Singleton& game) {
  // Without the services this does nothing at all, and no popup appears.
  if (!GameConfig::ENABLE_GS) return;
  // The account begins anew, too, if the player goes back to it. The marker is for all that lies beside the
  // services' own store.
  for (const gs::DebugFlags::Name flag : {gs::DebugFlags::NVM_RESET, gs::DebugFlags::RESET_SOCIAL_STATE})
    gs::GS::debug(flag);
  game.engine().system.data.write(InitGameServices::RESET_MARKER, "\x01");
  // The result is ignored, so the popup comes whether or not the logout succeeded. Nothing is
  // captured, which lets the logout call this after the function has returned.
  const auto tell = [](bool) {
    rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = TextManager().getText("dynamic_title_success"),
                                                 .body = TextManager().getText("restart_game_body"),
                                                 .buttons = {{TextManager().getText("ok")}}})
        ->displayPopUp();
  };
  const GameQuestions& questions = game.questions();
  // With a logout to do, the popup waits for its answer; otherwise it is shown at once.
  if (questions.isSocialConnected() && questions.socialLogout.isAnswered())
    questions.socialLogout(tell);
  else
    tell(true);
}

}  // namespace

FieldTable::Rows userDataRows(Singleton& game) {
  User& user = *game.user();
  UserBoostersManager& stock = *game.userBoostersManager();
  // What the buttons beside them take.
  const rt::Value typed = rt::Value::object(
      {{"coins", user.lollipops()}, {"amount", 0}, {"booster", BoosterType::STORABLE_BOOSTERS[0]}});
  // These two capture by reference because they are called only while the rows are being built;
  // the buttons below copy the value instead.
  const auto from = [&](const char* key) { return TableField::from(typed, key); };
  const auto into = [&](const char* key) { return TableField::into(typed, key); };
  return {
      {TableField::button("Age 7", [&user] { user.setUserAge(7); }),
       TableField::button("Age 13", [&user] { user.setUserAge(13); }),
       TableField::button([] { return GameConfig::MASK_PAYER ? "Masking Payers: ON" : "Masking Payer: OFF"; },
                          [] { GameConfig::MASK_PAYER = !GameConfig::MASK_PAYER; })},
      {TableField::button("Reset Local", [&game] { resetLocal(game); }),
       TableField::button("Reset Store Tier", [&game] { game.storeManager()->resetStoreTier(); }),
       TableField::button("Wipe Boosters", [&stock] { wipeBoosters(stock); })},
      {TableField::number("Coins", from("coins"), into("coins")),
       TableField::button("Set Coins", [&user, typed] { user.setLollipops(typed["coins"].integer()); }),
       TableField::button(
           "Reset PVP Race data",
           [&game] { resetCompetition<PVPRaceEventManager>(game, &UserPVPVO::race_levels_won); })},
      {TableField::button(
          "Reset PVP Collection data",
          [&game] { resetCompetition<PVPCollectionEventManager>(game, &UserPVPVO::collection_pieces); })},
      {TableField::number("Boosters", from("amount"), into("amount")),
       TableField::choice("of", allBoosters(), from("booster"), into("booster")),
       TableField::button("Add",
                          [&stock, typed] {
                            // Booster and amount are read at the press, so the latest choice
                            // counts, and its kind is worked out anew.
                            const std::string& id = typed["booster"].text();
                            stock.addBooster(kindOf(id), id, typed["amount"].integer());
                          })},
  };
}

}  // namespace match
