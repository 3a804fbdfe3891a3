/*
 * Turns the names in a script into calls on the game-services library, through one table that
 * findCall searches. A row reads its arguments by position and reports to the Call it was given.
 * Quick rows answer before they return; slower ones give the library callbacks that hold a Ref to
 * the call, or stay in the script's await until a condition is met. Clan rows work on the player's
 * own clan through ownClan, or look another up by id through withClan. Where ownClan or currency
 * finds nothing, it throws an APIError, which leaves the row before it can answer.
 */
#include <algorithm>
#include <cstdlib>

#include "client/script/Script.h"
#include "gs/achievements/Achievements.h"
#include "gs/backend/Backend.h"
#include "gs/chat/ChatManager.h"
#include "gs/clan/ClanManager.h"
#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/currency/Wallet.h"
#include "gs/dlc/DLC.h"
#include "gs/gifting/Gifting.h"
#include "gs/id/DisplayManager.h"
#include "gs/idmapper/IdMapper.h"
#include "gs/quests/QuestManager.h"
#include "gs/rating/Rating.h"
#include "gs/system/SystemServices.h"
#include "gs/trading/Trading.h"

// All that scripts can do, a row each. Whatever takes a while answers with `success` and `failure`.

namespace client {
namespace {

using namespace gs;

// Copies the clan into a plain object, so that the outcome of a line can be written down without
// the Clan itself.
rt::Value describe(const Clan& clan) {
  return rt::Value::object({{"id", clan.id()},
                            {"name", clan.displayName()},
                            {"players", clan.players()},
                            {"pending", clan.pending()}});
}

// The player's own, once the server has told of it.
Clan& ownClan(const Call& call) {
  auto& clans = Call::get<ClanManager>();
  int turns = 0;
  // A manager that hasn't begun to sync looks just like one that has finished. So the first 20
  // looks without a clan prove nothing, and only from the 21st on does a manager at rest end the
  // wait. A clan ends it at once.
  call.script.await([&] { return clans.currentClan() || (++turns > 20 && !clans.syncing()); });
  if (!clans.currentClan()) throw APIError("The player is in no clan");
  return *clans.currentClan();
}

// Finds it again, since nothing of a search is kept.
void withClan(Call& call, const std::string& id, std::function<void(Clan&)> act) {
  // The search answers after this function may have returned, so its callback owns copies of id
  // and act and a Ref to the call. Only a clan among those found can be acted on.
  Call::get<ClanManager>().search(
      rt::Value::list(), rt::Value::list(), 50, 0,
      [call = rt::Ref<Call>(&call), id, act](const rt::Value& found) {
        // The return leaves the whole callback at the first match, so the failure below is reached
        // only when no id fits.
        for (const rt::Value& each : found["clans"].items())
          if (Clan* clan = each.instance<Clan>(); clan->id() == id) return act(*clan);
        call->fail("there is no such clan");
      },
      call.failure());
}

// Unlike withClan, finding nothing is no failure here: the line is done with an empty list.
void search(Call& call) {
  Call::get<ClanManager>().search(
      rt::Value::list({rt::Value::list({"name", call.text(0)})}), rt::Value::list({"name"}), 10, 0,
      [call = rt::Ref<Call>(&call)](const rt::Value& found) {
        rt::Value clans = rt::Value::list();
        for (const rt::Value& each : found["clans"].items()) clans.push(describe(*each.instance<Clan>()));
        call->done(clans);
      },
      call.failure());
}

// Fits services that report success and a value together. When ok is false the value is dropped
// and the line fails as "refused".
std::function<void(bool, const rt::Value&)> brought(Call& call) {
  return [call = rt::Ref<Call>(&call)](bool ok, const rt::Value& what) { call->outcome(ok, what); };
}

Currency& currency(const Call& call) {
  const rt::Ref<Currency> found = Call::get<Wallet>().getCurrency(call.text(0));
  // Thrown because a reference can't stand for nothing, which spares the wallet rows a check of
  // their own.
  if (!found) throw APIError("There is no currency %s", call.text(0));
  return *found;
}

void wait(Call& call) {
  // The condition is never met, so the number alone ends the wait. That await gives up is what was
  // asked for, so its result is ignored and the line is done.
  call.script.await([] { return false; }, call.number(0));
  call.done();
}

// The entries are plain function pointers, so a row's lambda can't capture anything and has to
// reach all it needs through the Call. In rows written with a comma, the work comes first and done
// second: if the work throws, the line isn't marked as done. Names must be unique, since the
// search stops at the first match.
constexpr Row CALLS[] = {
    // ---- The library itself
    {"start", [](Call& c) { c.script.start(c.object(0)), c.done(); }},
    {"stop", [](Call& c) { c.script.stop(), c.done(); }},
    // As if the battery was taken out.
    {"die", [](Call&) { std::_Exit(0); }},
    {"wait", wait},
    // Until somebody has said that.
    {"hear",
     [](Call& c) {
       // Without a second argument, 10 is the limit. If await gives up, its false makes the line
       // fail.
       c.outcome(c.script.await([&] { return c.script.hasHeard(c.text(0)); }, c.number(1, 10)));
     }},
    // The first name in an object, such as that of an item on the board.
    {"first",
     [](Call& c) {
       const auto& members = c.value(0).members();
       // The key is the result, not what is stored under it. An empty object has to be caught
       // before members[0] is read.
       members.empty() ? c.fail("there is none") : c.done(members[0].first);
     }},
    {"event", [](Call& c) { GS::api().fireGameEvent(c.text(0)), c.done(); }},
    {"id", [](Call& c) { c.done(Call::get<Backend>().clientId()); }},
    {"random", [](Call& c) { c.done(Call::get<SystemServices>().randomString(c.integer(0))); }},
    {"name",
     [](Call& c) { Call::get<DisplayManager>().changeDisplayName(c.text(0), c.success(), c.failure()); }},
    {"config", [](Call& c) { c.done(GS::api().config()); }},

    // ---- The player's state
    {"state", [](Call& c) { c.done(GS::api().state()); }},
    {"set",
     [](Call& c) {
       // Goes through the library's own operation with a path and a value, where "change" below
       // writes into the state directly.
       GS::api().syncOp("set", rt::Value::object({{"path", c.text(0)}, {"value", c.value(1)}}));
       c.done();
     }},
    // In place, as games do after `start {"version": 2}`.
    {"change",
     [](Call& c) {
       // One change is a pair, and applyDeltaInPlace takes a list of them: the arguments "x" and 5
       // become [["x", 5]].
       const rt::Value change = rt::Value::list({c.value(0), c.value(1)});
       DataUtils::applyDeltaInPlace(GS::api().state(), rt::Value::list({change}));
       // Has to follow the edit, which went into the state without an operation of the library.
       GS::api().update();
       c.done();
     }},
    // Until the server has all of it.
    {"sync", [](Call& c) { GS::api().on(GSStateEvent::SYNCED, c, [&c](rt::Event&) { c.done(); }); }},
    {"login",
     [](Call& c) {
       // This answer is a bare bool without a value, so brought doesn't fit and the row wraps
       // outcome itself.
       GS::api().socialConnect("facebook", c.text(0),
                               [call = rt::Ref<Call>(&c)](bool ok) { call->outcome(ok); });
     }},

    // ---- The wallet: which currency, how much, and from where
    {"wallet", [](Call& c) { c.done(currency(c).balance(c.text(1))); }},
    {"wallet.add", [](Call& c) { currency(c).add(c.integer(1), c.text(2)), c.done(); }},
    {"wallet.spend", [](Call& c) { c.outcome(currency(c).consume(c.integer(1))); }},
    {"wallet.migrate", [](Call& c) { c.outcome(currency(c).migrate(c.integer(1))); }},

    // ---- Packs of files, which nobody fetches here: what the device would be told is written down
    {"pack.start",
     [](Call& c) {
       auto& packs = Call::get<DLC>();
       // Both listeners are set before start, so that an event sent while it runs isn't missed.
       // Whichever comes first decides the line.
       packs.once(DLCEvent::DLC_FINISHED, c, [&c](rt::Event&) { c.done(); });
       packs.once(DLCEvent::INIT_ERROR, c, [&c](rt::Event&) { c.fail("refused"); });
       packs.start(c.text(0), c.value(1));
     }},
    {"pack.file", [](Call& c) { c.done(Call::get<DLC>().resolvePath(c.text(0))); }},
    {"pack.list", [](Call& c) { c.done(Call::get<DLC>().getDirectoryListing(c.text(0))); }},

    // ---- Clans
    {"clan", [](Call& c) { c.done(describe(ownClan(c))); }},
    {"clan.create",
     [](Call& c) {
       auto& clans = Call::get<ClanManager>();
       // Lets a sync that is under way end before the clan is made. The result isn't looked at, so
       // the row goes on even if await gives up.
       c.script.await([&] { return !clans.syncing(); });
       clans.createWithData(
           c.text(0), c.object(1),
           [call = rt::Ref<Call>(&c)](const rt::Value& made) {
             call->done(describe(*made["clan"].instance<Clan>()));
           },
           c.failure());
     }},
    {"clan.search", search},
    {"clan.user",
     [](Call& c) {
       auto& clans = Call::get<ClanManager>();
       // Asks for fresh data first. The fields below are read only after the wait, or they would
       // show what was known before.
       clans.syncUser();
       c.script.await([&] { return !clans.syncing(); });
       c.done(rt::Value::object({{"userId", clans.userId()},
                                 {"bans", clans.bans()},
                                 {"invites", clans.invites()},
                                 {"requests", clans.requests()}}));
     }},
    {"clan.join",
     [](Call& c) {
       // The clan's action refers to c without owning it. The Ref in withClan's callback keeps the
       // call alive until the action has run.
       withClan(c, c.text(0), [&c](Clan& clan) { clan.join(c.object(1), c.success(), c.failure()); });
     }},
    {"clan.leave", [](Call& c) { ownClan(c).leave(c.success(), c.failure()); }},
    {"clan.accept", [](Call& c) { ownClan(c).accept(c.text(0), c.object(1), c.success(), c.failure()); }},
    {"clan.invite", [](Call& c) { ownClan(c).invite(c.text(0), c.object(1), c.success(), c.failure()); }},
    {"clan.uninvite", [](Call& c) { ownClan(c).uninvite(c.text(0), c.success(), c.failure()); }},
    {"clan.decline", [](Call& c) { ownClan(c).decline(c.text(0), c.success(), c.failure()); }},
    {"clan.promote", [](Call& c) { ownClan(c).promote(c.text(0), c.integer(1), c.success(), c.failure()); }},
    {"clan.demote", [](Call& c) { ownClan(c).demote(c.text(0), c.integer(1), c.success(), c.failure()); }},
    {"clan.kick", [](Call& c) { ownClan(c).kick(c.text(0), c.success(), c.failure()); }},
    {"clan.ban",
     [](Call& c) { ownClan(c).ban(c.text(0), c.number(1), c.object(2), c.success(), c.failure()); }},
    {"clan.unban", [](Call& c) { ownClan(c).unban(c.text(0), c.success(), c.failure()); }},
    {"clan.update", [](Call& c) { ownClan(c).update(c.text(0), c.object(1), c.success(), c.failure()); }},
    {"clan.updateData", [](Call& c) { ownClan(c).updateData(c.object(0), c.success(), c.failure()); }},
    {"clan.change", [](Call& c) { ownClan(c).change(c.object(0), c.success(), c.failure()); }},

    // ---- Talk; what others say is written down as it comes
    {"chat.connect",
     [](Call& c) {
       auto& chat = Call::get<ChatManager>();
       // Set before connect, so that an early error is heard too.
       chat.once(ChatEvent::ERROR, c, [&c](rt::Event&) { c.fail("refused"); });
       chat.connect(c.text(0), static_cast<int>(c.number(1, -1)));
       // An error ends the wait as well, because it has answered the call. Then await gives true
       // and outcome calls done, but the earlier "refused" stands, since a call takes one answer.
       // If neither comes in time, await gives false and the line fails here.
       c.outcome(c.script.await([&] { return chat.isConnected() || c.isAnswered(); }));
     }},
    {"chat.say",
     [](Call& c) {
       auto& chat = Call::get<ChatManager>();
       // The line is done as soon as the message has been handed over; it doesn't wait for the
       // chat to confirm it.
       chat.send(chat.createMessage(ChatMessage::TEXT, c.text(0)));
       c.done();
     }},
    {"chat.gift", [](Call& c) { Call::get<ChatManager>().requestGift(c.text(0), c.text(1)), c.done(); }},
    {"chat.read",
     [](Call& c) { Call::get<ChatManager>().getMessages(c.integer(0), c.integer(1)), c.done(); }},
    {"chat.disconnect", [](Call& c) { Call::get<ChatManager>().disconnect(), c.done(); }},

    // ---- Gifts and trade
    {"gift.request",
     [](Call& c) { Call::get<Gifting>().request(c.text(0), c.text(1), c.object(2), brought(c)); }},
    {"gift.fulfill",
     [](Call& c) {
       Call::get<Gifting>().fulfill(c.text(0), c.text(1),
                                    [call = rt::Ref<Call>(&c)](bool ok) { call->outcome(ok); });
     }},
    {"gift.accept", [](Call& c) { Call::get<Gifting>().accept(c.text(0), c.text(1), brought(c)); }},
    {"gift.list", [](Call& c) { Call::get<Gifting>().getItems(c.text(0), brought(c)); }},
    {"trade.put",
     [](Call& c) { Call::get<Trading>().putItem(c.text(0), c.text(1), c.success(), c.failure()); }},
    {"trade.claim", [](Call& c) { Call::get<Trading>().claimItem(c.text(0), c.success(), c.failure()); }},
    {"trade.prize", [](Call& c) { Call::get<Trading>().claimPrize(c.success(), c.failure()); }},
    {"trade.cancel", [](Call& c) { Call::get<Trading>().cancelItem(c.text(0), c.success(), c.failure()); }},
    {"trade.list", [](Call& c) { Call::get<Trading>().getItems(c.texts(0), c.success(), c.failure()); }},
    {"trade.count", [](Call& c) { Call::get<Trading>().getPostCount(c.success(), c.failure()); }},

    // ---- Stories and ids
    {"rating.vote",
     [](Call& c) {
       // One Ref, copied into both callbacks, keeps the call until the vote is answered either
       // way.
       const rt::Ref<Call> call(&c);
       // Here a failure brings a Value, not an APIError, so call.failure() doesn't fit. Where the
       // message holds no text, "refused" stands in.
       Call::get<Rating>().vote(
           RatingVote(c.text(0), c.text(1)), [call] { call->done(); },
           [call](const rt::Value& message) { call->fail(message.text("refused")); });
     }},
    {"rating.votes",
     [](Call& c) {
       Call::get<Rating>().getVotes(
           c.texts(0), c.success(),
           [call = rt::Ref<Call>(&c)](const rt::Value& message) { call->fail(message.text("refused")); });
     }},
    {"idmapper.own", [](Call& c) { Call::get<IdMapper>().getIdentity(c.success(), c.failure()); }},
    {"idmapper.get",
     [](Call& c) { Call::get<IdMapper>().getIdentities(c.texts(0), c.success(), c.failure()); }},
    {"idmapper.add", [](Call& c) { Call::get<IdMapper>().addMapping(c.text(0), c.success(), c.failure()); }},
    {"idmapper.delete",
     [](Call& c) { Call::get<IdMapper>().deleteMapping(c.text(0), c.success(), c.failure()); }},

    // ---- Quests and achievements
    {"quest", [](Call& c) { c.done(Call::get<QuestManager>().getQuestState(c.text(0))); }},
    {"quest.check", [](Call& c) { Call::get<QuestManager>().runChecks(), c.done(); }},
    // One that another game judges waits for the server.
    {"quest.activate",
     [](Call& c) {
       auto& quests = Call::get<QuestManager>();
       // Refers to locals, which is enough because await returns before the row does.
       const auto isActive = [&] {
         return quests.getQuestState(c.text(0))["state"] == QuestState::IN_PROGRESS;
       };
       // A refused activation fails at once, without waiting. Otherwise the line is done only when
       // the quest is seen in progress, and fails if await gives up before that.
       c.outcome(quests.activateQuest(c.text(0)) && c.script.await(isActive));
     }},
    {"quest.complete", [](Call& c) { c.outcome(Call::get<QuestManager>().completeManualQuest(c.text(0))); }},
    {"quest.progress", [](Call& c) { c.done(Call::get<QuestManager>().getProgress(c.text(0))); }},
    {"quest.reset", [](Call& c) { Call::get<QuestManager>().resetQuest(c.text(0)), c.done(); }},
    {"quest.reward",
     [](Call& c) {
       const rt::Value reward = Call::get<QuestManager>().getReward(c.text(0));
       // No reward means a refusal; otherwise the reward becomes the line's result.
       c.outcome(!reward.isNone(), reward);
     }},
    {"achievements", [](Call& c) { c.done(Call::get<Achievements>().fetchAchievements()); }},
    {"achievements.unlock",
     [](Call& c) { c.outcome(!Call::get<Achievements>().unlockAchievement(c.text(0)).isNone()); }},
    {"achievements.collect",
     [](Call& c) { c.outcome(!Call::get<Achievements>().collectAchievement(c.text(0)).isNone()); }},
    {"achievements.chest",
     [](Call& c) {
       // The argument is turned into a bool, so the chest is opened in one of two ways. No reward
       // counts as refused.
       const rt::Value reward = Call::get<Achievements>().openChest(static_cast<bool>(c.value(0)));
       c.outcome(!reward.isNone(), reward);
     }},
    {"achievements.check",
     [](Call& c) { Call::get<Achievements>().checkCrossPromoAchievements(c.success()); }},
};

}  // namespace

// Names are compared whole and with their case, so "clan" never finds "clan.create".
const Row* findCall(std::string_view name) {
  const auto* found = std::ranges::find(CALLS, name, &Row::name);
  // An unknown name gives null, which the caller has to check before it runs the row. A found row
  // lies in the constant table, so the pointer stays valid and nobody frees it.
  return found == std::end(CALLS) ? nullptr : found;
}

}  // namespace client
