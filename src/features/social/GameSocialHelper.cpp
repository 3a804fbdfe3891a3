/*
 * Sends requests, stories and shares to the social network, and letters to friends' inboxes, and
 * tells who may get another request of the same type. A request goes from sendGameRequest()
 * straight to send(), or waits in `_waiting` for a login and leaves from onReady(); its answer
 * ends in onAnswer() or onNotSent(). Recipients of a request under way are in
 * `_pendingRequestRecipients`, those already reached are in the user's saved timestamps, and
 * canUseChannel() looks at both. Frame rate and memory are tracked from startMeasuring() until
 * measured() puts them into a record for the analysts.
 */
#include "features/social/GameSocialHelper.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/BuildConfig.h"
#include "config/ConfigDefs.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/social/GSInboxHelper.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/tracking/TrackingManager.h"
#include "runtime/core/Json.h"
#include "runtime/system/Http.h"

namespace match {
namespace {

using Social = GameSocialHelper;
using rt::Value;

// Friends also find these in their inbox.
constexpr Social::Type ALLOWED_RQ_TYPES[] = {Social::RQ_TYPE_LIFE, Social::RQ_TYPE_REQUEST_LIFE,
                                             Social::RQ_TYPE_UNLOCK_EPISODE,
                                             Social::RQ_TYPE_HELP_UNLOCK_EPISODE};

// What the network calls it, and the page that shows it.
constexpr std::string_view CELEBRATE = "games.celebrate", PLAYS = "games.plays";
// shareOf() looks a type up here. The action also decides which property carries the page's
// address: "game" for PLAYS, "victory" for CELEBRATE.
constexpr struct {
  Social::Type type;
  std::string_view action, page;
} SHARES[] = {{Social::OG_COMPLETE_LEVEL, CELEBRATE, "levelvictory"},
              {Social::OG_COMPLETE_LEVEL_POPSICLE, CELEBRATE, "levelvictory"},
              {Social::OG_COMPLETE_WORLD, PLAYS, "worldgame"},
              {Social::OG_PASS_MAP, CELEBRATE, "surpassfriend"},
              {Social::OG_PASS_LIST, CELEBRATE, "beatfriend"},
              {Social::OG_COMBINE_PIECE, PLAYS, "game_special_piece"},
              {Social::OG_GIVE_LIFE, PLAYS, "lifegame"}};

const Value& configOf(Social::Type type) {
  return ModelManager::instance().data(ModelManager::SOCIAL_REQUEST)[type];
}

std::string joined(const Social::Texts& texts) {
  std::string all;
  for (const std::string& each : texts) all += (all.empty() ? "" : ",") + each;
  return all;
}

// Each key once, where it stands first.
std::string filled(std::string text, const Value& replacements) {
  // A mark is the key in angle brackets. With {name: Ann}, "<name> beats <name>" becomes "Ann
  // beats <name>", and a key whose mark isn't there changes nothing.
  for (const auto& [key, value] : replacements.members()) {
    const std::string mark = '<' + key + '>';
    if (const size_t at = text.find(mark); at != std::string::npos)
      text.replace(at, mark.size(), rt::toText(value));
  }
  return text;
}

// Callbacks are optional, and calling an empty std::function would throw.
void run(const Social::Callback& callback, const Value& answer = nullptr) {
  if (callback) callback(answer);
}

}  // namespace

// Other features reach this class through the questions answered here, so they needn't know it.
void GameSocialHelper::onCreated() {
  Object::onCreated();
  GameQuestions& questions = _services.user.services().questions;
  questions.canSendLife.answer(*this, [this](std::string_view friendId) {
    return canUseChannel(RQ_TYPE_LIFE, std::string(friendId));
  });
  // The two callbacks of a request become one that hears true or false.
  questions.sendLife.answer(*this, [this](std::string_view friendId, const std::function<void(bool)>& sent) {
    sendGameRequest(
        RQ_TYPE_LIFE, {std::string(friendId)}, {}, [sent](const Value&) { sent(true); },
        [sent](const Value&) { sent(false); });
  });
  questions.share.answer(
      *this, [this](std::string_view what, const Value& parameters) { shareAction(what, parameters, true); });
  // Help goes out as a letter alone: no dialog of the network opens, and no timestamp is kept for
  // the friend.
  questions.helpUnlockEpisode.answer(*this, [this](std::string_view friendId, int episode) {
    constexpr Type HELP = RQ_TYPE_HELP_UNLOCK_EPISODE;
    _services.mail.send(friendId, HELP, sendMessageSubject(HELP),
                        Value::object({{"type", HELP}, {"episode", episode}}));
  });
  _services.manager.on<&GameSocialHelper::onReady>(SocialEventType::READY, *this);
  _services.user.services().bus.on(NotificationType::NETWORK_STATUS_CHANGED, *this, [this](rt::Event& event) {
    if (event.data().boolean()) _services.mail.sendWaiting();
  });
  // Letters that an earlier run couldn't deliver get their chance at the start.
  _services.mail.sendWaiting();
}

// Friends may have written before the player came.
void GameSocialHelper::onReady() {
  _services.user.services().questions.updateInbox();
  _services.mail.sendWaiting();
  // Only a login that sendGameRequest() began releases the waiting requests. The flag is cleared
  // first, so a later READY doesn't do it again.
  if (!std::exchange(_isConnecting, false)) return;
  // The list is emptied before the loop, so a callback that queues a new request can't disturb the
  // iteration.
  for (Request& each : std::exchange(_waiting, {})) {
    // Whoever gave a login up and tried again has asked for the same twice.
    const bool isForAnybody = each.users.empty();
    // The first of two equal requests enters its friends as pending in send(), so here the second
    // loses them and ends in `fail`. One that named nobody from the start is kept, since the
    // player picks the friends in the dialog.
    std::erase_if(each.users, [&](const std::string& id) { return !canUseChannel(each.type, id); });
    if (isForAnybody || !each.users.empty())
      send(each);
    else
      run(each.fail);
  }
}

// ---- Who may get a request

// What was saved while the clock was ahead counts from now on.
Value GameSocialHelper::timesOf(Type type) {
  // A time ahead of the clock would keep the channel shut too long: saved as 5000 while it is
  // 4000, it would add 1000 to the wait. Such ids are gathered first and stamped with the present
  // time after the loop, so the members don't change while they are being walked through.
  const Value& times = _services.user.user_game_data.last_social_channel_timestamp;
  Value ahead = Value::list();
  for (const auto& [id, time] : times[type].members())
    if (time.number() > now()) ahead.push(id);
  keepTime(type, ahead);
  return times[type];
}

double GameSocialHelper::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.user.services().clock));
}

// The one place where a timestamp is written, always with the present time. An empty list makes no
// operation at all.
void GameSocialHelper::keepTime(Type type, const Value& users) const {
  if (users.size() == 0) return;
  GSUser::syncOp("SocialChannelTimestampOp",
                 Value::object({{"type", type}, {"users", users}, {"timestamp", now()}}));
}

// False while a request of this type to the friend is still open, or until the interval since the
// last one has passed; 0 stands for a day. With an interval of 3600 and a last time of 1000, 4599
// is too early and 4600 will do. A friend without a timestamp reads as 0 and is free.
bool GameSocialHelper::canUseChannel(Type type, const std::string& friendId, int timeInterval) {
  if (type.empty() || isAsking(type, friendId)) return false;
  const double last = timesOf(type)[friendId].number();
  return last == 0 || now() - last >= (timeInterval == 0 ? DAY : timeInterval);
}

bool GameSocialHelper::isAsking(Type type, const std::string& friendId) const {
  const auto pending = _pendingRequestRecipients.find(type);
  return pending != _pendingRequestRecipients.end() && std::ranges::count(pending->second, friendId) > 0;
}

// Whom the dialog shouldn't offer: those who got this type less than a day ago and, for an
// invitation, also the friends who have the game. The count keeps an id that is in both groups
// from being listed twice.
GameSocialHelper::Texts GameSocialHelper::requestExcludedFriends(Type type) {
  Texts excluded;
  for (const auto& [id, time] : timesOf(type).members())
    if (now() - time.number() < DAY) excluded.push_back(id);
  if (type != RQ_TYPE_INVITE) return excluded;
  // Who has the game already.
  for (const auto& [id, record] : _services.manager.data().friends().GetFriends().members())
    if (std::ranges::count(excluded, id) == 0) excluded.push_back(id);
  return excluded;
}

// ---- Requests

void GameSocialHelper::sendGameRequest(Type type, const Texts& users, const Value& additionalParams,
                                       Callback success, Callback fail) {
  // Without a network nothing is queued; the popup takes over `fail`.
  if (!_services.isNetworkAvailable()) return _services.manager.networkNotAvailablePopup(std::move(fail));
  Request request{std::string(type), users, additionalParams, std::move(success), std::move(fail)};
  if (_services.manager.connected()) return send(request);
  const std::string source = rt::join("sendRequest", type);
  _services.user.services().questions.trackEvent(TrackingManager::SOCIAL_CLICK,
                                                 Value::object({{"social_ref", source}}));
  // Queued before the login starts, so that it is there whenever READY comes. If the login is
  // given up, it stays for the next one that succeeds.
  _waiting.push_back(std::move(request));
  _services.manager.login(
      {.source = source, .success = [self = rt::Weak<GameSocialHelper>(this)](const Value&) {
         if (self) self->_isConnecting = true;
       }});
}

// `sent` hears the friends named in the answer, who may be fewer than those asked for, and hears
// nothing when the request fails.
void GameSocialHelper::sendLives(const Texts& friends, std::function<void(const Texts&)> sent) {
  sendGameRequest(RQ_TYPE_LIFE, friends, {}, [sent = std::move(sent)](const Value& answer) {
    Texts users;
    for (const Value& each : answer["to"].items()) users.push_back(rt::toText(each));
    sent(users);
  });
}

// True when connected with a valid session, or with a login still under way. A connected player
// whose session has run out gets it refreshed, but this attempt fails all the same and has to be
// made again.
bool GameSocialHelper::canStart(const Callback& fail) {
  SocialManager& manager = _services.manager;
  const bool isConnected = _services.isNetworkAvailable() && manager.connected();
  if (isConnected && (manager.isSessionValid() || manager.isLogging())) return true;
  if (isConnected) manager.refreshSession();
  run(fail);
  return false;
}

void GameSocialHelper::send(const Request& request) {
  if (!canStart(request.fail)) return;
  startMeasuring();
  // Entered before the request leaves, so that canUseChannel() refuses these friends while the
  // dialog is open and an immediate answer finds them to remove. When the player is to pick, there
  // are no ids to enter yet.
  Texts& pending = _pendingRequestRecipients[request.type];
  pending.insert(pending.end(), request.users.begin(), request.users.end());
  const rt::Weak<GameSocialHelper> self(this);
  // Each callback holds its own copy of the request, as the caller's may be gone by then. If this
  // object is gone, neither `success` nor `fail` runs.
  _services.manager.sendRequest(
      dialogOf(request),
      [self, request](const Value& answer) {
        if (self) self->onAnswer(request, answer);
      },
      [self, request](const Value& answer) {
        if (self) self->onNotSent(request, answer);
      });
}

// The type comes first, so a "type" among the caller's own data would replace it.
Value GameSocialHelper::dataOf(const Request& request) const {
  Value data = Value::object({{"type", request.type}});
  for (const auto& [name, value] : request.additionalParams["data"].members()) data.set(name, value);
  return data;
}

// The caller's "exclude_ids" go before the computed ones, which are needed only when no recipients
// are named, for then the player chooses from a list. Mobile builds pass the exclusions as JSON
// text, others as a list.
Value GameSocialHelper::dialogOf(const Request& request) {
  const BuildConfig& build = _services.build;
  Value dialog = Value::object({{"message", sendMessageForFacebook(request.type)},
                                {"data", dataOf(request)},
                                {"frictionless", "true"}});
  if (build.MOBILE_BUILD) {
    for (const char* name : {"action_type", "object_id"})
      if (const Value& value = configOf(request.type)[name]) dialog.set(name, value);
  } else if (request.type == RQ_TYPE_INVITE) {
    dialog.set("filters", "['app_non_users']");
  }
  Value excluded = request.additionalParams["exclude_ids"];
  if (excluded.size() == 0 && request.users.empty()) {
    excluded = Value::list();
    for (const std::string& each : requestExcludedFriends(request.type)) excluded.push(each);
  }
  if (excluded.size() > 0 && !build.ALLOW_UNLIMITED_REQUESTS)
    dialog.set("exclude_ids", build.MOBILE_BUILD ? Value(rt::writeJson(excluded)) : excluded);
  if (!request.users.empty()) dialog.set("to", joined(request.users));
  return dialog;
}

// The player may have taken some of them out, or all.
void GameSocialHelper::onAnswer(const Request& request, const Value& answer) {
  // An answer that names nobody counts as not sent, so no timestamp is kept and `fail` runs
  // instead of `success`.
  Value users = Value::list();
  for (const Value& each : answer["to"].items()) users.push(rt::toText(each));
  if (users.size() == 0) return onNotSent(request, answer);
  // Measuring ends before anything else, so the work of the callbacks and listeners below doesn't
  // count towards the dialog's figures.
  Value record = measured("gift_id", request.type);
  _pendingRequestRecipients.erase(request.type);
  // The timestamps are kept in here, before `success` runs, so a callback that asks
  // canUseChannel() already finds these friends taken.
  onSent(request, users);
  run(request.success, answer);
  record.set("to", users);
  record.set("request_id", _services.manager.data().me().fbUid);
  _services.user.services().questions.trackEvent(TrackingManager::SOCIAL_SENDGIFT, record);
}

void GameSocialHelper::onSent(const Request& request, const Value& users) {
  const User::Services& player = _services.user.services();
  keepTime(request.type, users);
  player.record.sentGifts(static_cast<int>(users.size()));
  player.bus.dispatchEventWith(NotificationType::FB_REQUEST_SENT, false,
                               Value::object({{"type", request.type}, {"users", users}}));
  // Only the types of ALLOWED_RQ_TYPES also become letters; an invitation, for one, stays with the
  // network.
  if (std::ranges::count(ALLOWED_RQ_TYPES, request.type) > 0)
    _services.mail.send(users, request.type, sendMessageSubject(request.type), dataOf(request));
  // The letter is out, and mustn't be sent again today.
  _services.user.storeNow();
}

void GameSocialHelper::onNotSent(const Request& request, const Value& answer) {
  // The record is dropped; the call is there to end the tracking that send() began.
  measured({}, {});
  _pendingRequestRecipients.erase(request.type);
  _services.user.services().bus.dispatchEventWith(NotificationType::FB_REQUEST_NOT_SENT, false,
                                                  Value::object({{"type", request.type}}));
  run(request.fail, answer);
}

std::string GameSocialHelper::firstName() const {
  return StringUtil::cleanSpecialChars(_services.manager.data().me().firstName);
}

std::string GameSocialHelper::sendMessageForFacebook(Type type) const {
  return StringUtil::replace(TextManager().getText(configOf(type)["text_key"].text()), {firstName()});
}

// The others' games know it again by what follows the name.
std::string GameSocialHelper::sendMessageSubject(Type type) const {
  return firstName() + ' ' + configOf(type)["message"].text();
}

// ---- News

Value GameSocialHelper::storyOf(const FeedDef& feed, const std::string& target, const Value& replacements) {
  // Only a targeted feed gets a "to". The marks in the name, caption and description are filled
  // from the replacements, and "actions" goes out as JSON text.
  Value story = feed.feedParams();
  if (feed.targeted != 0) story.set("to", target);
  story.set("actions", rt::writeJson(Value::object({{"link", feed.link}, {"name", feed.action}})));
  for (const char* text : {"name", "caption", "description"})
    story.set(text, filled(story[text].text(), replacements));
  return story;
}

void GameSocialHelper::publishFeed(Type type, const std::string& target, const Value& replacements,
                                   Callback success, Callback fail) {
  if (!canStart(fail)) return;
  const auto* feed = ModelManager::instance().getModel(ModelManager::FEEDS_DICTIONARY)->def<FeedDef>(type);
  // A targeted feed can't go out without somebody to address it to.
  if (!feed || (feed->targeted != 0 && target.empty())) return;
  startMeasuring();
  _services.manager.publishFeed(storyOf(*feed, target, replacements), tellingOf(feed->id, std::move(success)),
                                std::move(fail));
}

// Turns a type into the network's action and its properties. OG_GIVE_LIFE gives "games.plays",
// with the address of "lifegame" under both "game" and "link"; parameters follow a '?' as a form
// body. A type outside SHARES is itself the action and gets no address.
GameSocialHelper::Share GameSocialHelper::shareOf(Type type, const Value& parameters, bool isExplicit) {
  Value properties = Value::object();
  if (isExplicit) properties.set("fb_explicitly_shared", "true");
  for (const auto& share : SHARES) {
    if (share.type != type) continue;
    std::string address = GameConfig::FB_OG_URL + std::string(share.page);
    if (parameters.size() > 0) address += '?' + rt::formBody(parameters);
    properties.set(share.action == PLAYS ? "game" : "victory", address);
    properties.set("link", address);
    return {std::string(share.action), properties};
  }
  return {std::string(type), properties};
}

void GameSocialHelper::shareAction(Type type, Value parameters, bool isExplicit, Callback success,
                                   Callback fail) {
  const GameQuestions& questions = _services.user.services().questions;
  if (questions.inEpicFiestaMap()) {
    // The event is added to a clone, so that the caller's record stays as it was; parameters that
    // aren't an object give way to a new one.
    parameters = parameters.isObject() ? parameters.clone() : Value::object();
    parameters.set("event", questions.epicFiestaMapEvent());
  }
  const Share share = shareOf(type, parameters, isExplicit);
  startMeasuring();
  _services.manager.shareAction(
      share.action, share.properties, tellingOf(share.action, std::move(success)),
      [self = rt::Weak<GameSocialHelper>(this), fail = std::move(fail)](const Value& answer) {
        // As after a request that wasn't sent, this only ends the tracking.
        if (self) self->measured({}, {});
        run(fail, answer);
      });
}

// ---- What the analysts are told

void GameSocialHelper::startMeasuring() const {
  _services.vitals.beginFPSTracking();
  _services.vitals.beginMemoryTracking();
}

// Ends both trackings that startMeasuring() began, so it is called once for an answer, even where
// its record isn't wanted. `name` is the key under which `value` joins the figures.
Value GameSocialHelper::measured(std::string_view name, const Value& value) const {
  const DeviceVitalsManager::Frames frames = _services.vitals.endFPSTracking();
  const DeviceVitalsManager::Memory memory = _services.vitals.endMemoryTracking();
  return Value::object({{std::string(name), value},
                        {"fps", frames.average},
                        {"minfps", frames.minimum},
                        {"mem", memory.average},
                        {"maxMem", memory.maximum},
                        {"disk", _services.vitals.getDiskSpace()}});
}

// Wraps `success` so that the share is reported first. Unlike the callbacks of send(), it still
// runs `success` when this object is gone; only the report is left out.
GameSocialHelper::Callback GameSocialHelper::tellingOf(const std::string& what, Callback success) {
  return [self = rt::Weak<GameSocialHelper>(this), what, success = std::move(success)](const Value& answer) {
    if (self)
      self->_services.user.services().questions.trackEvent(TrackingManager::SOCIAL_SHARE,
                                                           self->measured("share_type_cd", what));
    run(success, answer);
  };
}

}  // namespace match
