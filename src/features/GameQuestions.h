#pragma once

#include <functional>
#include <source_location>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

class GameObject;

// Something that one feature wants to know of another, or wants it to do. Until somebody answers, and again
// once that one has gone, the answer is the one written here; an order does nothing.
// What goes wrong in an order costs nobody else anything.
template <class Signature>
class Question;

template <class Result, class... Arguments>
class Question<Result(Arguments...)> {
 public:
  using Answer = std::function<Result(Arguments...)>;
  using Default = std::conditional_t<std::is_void_v<Result>, std::nullptr_t, Result>;

  Question(Default otherwise = {}) : _otherwise(std::move(otherwise)) {}
  Result operator()(Arguments... arguments) const {
    if constexpr (std::is_void_v<Result>) {
      if (_by) rt::Failure::guard("an order to another feature", [&] { _answer(arguments...); });
    } else {
      return _by ? _answer(arguments...) : _otherwise;
    }
  }
  bool isAnswered() const { return static_cast<bool>(_by); }
  // There is one answer: two features that give it don't know of each other.
  void answer(rt::Object& by, Answer answer, std::source_location place = std::source_location::current()) {
    if (_by && _by.get() != &by)
      rt::logError("a question has two answers; this one holds: ", place.file_name(), ":", place.line());
    _by = &by;
    _answer = std::move(answer);
  }

 private:
  Default _otherwise;
  rt::Weak<rt::Object> _by;
  Answer _answer;
};

// A question to everybody whom it concerns, in the order in which they have joined: that of the live
// features. The first answer that isn't false or absent holds, and nobody is asked after that. An order goes
// to all. What one of them gets wrong costs nobody else anything.
template <class Signature>
class SharedQuestion;

template <class Result, class... Arguments>
class SharedQuestion<Result(Arguments...)> {
 public:
  using Answer = std::function<Result(Arguments...)>;

  Result operator()(Arguments... arguments) const {
    // Whoever is asked may bring others.
    for (const auto& [by, answer] : std::vector(_answers)) {
      if (!by) continue;
      if constexpr (std::is_void_v<Result>) {
        rt::Failure::guard("an order to a feature", [&] { answer(arguments...); });
      } else {
        Result result{};
        rt::Failure::guard("a question to a feature", [&] { result = answer(arguments...); });
        if (result) return result;
      }
    }
    if constexpr (!std::is_void_v<Result>) return {};
  }
  // Whoever answers again keeps the place.
  void answer(rt::Object& by, Answer answer) {
    for (auto& [other, old] : _answers) {
      if (other.get() == &by) return void(old = std::move(answer));
    }
    std::erase_if(_answers, [](const auto& entry) { return !entry.first; });
    _answers.emplace_back(&by, std::move(answer));
  }

 private:
  std::vector<std::pair<rt::Weak<rt::Object>, Answer>> _answers;
};

// All that features ask of each other and that may not be there: one line each, with what holds in a game
// without it. A feature that comes answers its lines; whoever asks stays as it is. What several of them may
// answer is an `AskAll`.
//
//   questions.inEpicFiestaMap.answer(*this, [this] { return _isMapOpen; });
//
// What the rules of a level ask stands in MetaGame.
struct GameQuestions {
  template <class Signature>
  using Ask = Question<Signature>;
  template <class Signature>
  using AskAll = SharedQuestion<Signature>;

  GameQuestions();
  ~GameQuestions();

  // ---- From one screen to the next
  // What waits to be shown between levels: where the player is, what has happened, and that nothing is shown.
  Ask<void(std::string_view)> setPopupFlowState;
  Ask<void(std::string_view)> raisePopupFlowFlag;
  Ask<void(std::string_view)> lowerPopupFlowFlag;
  Ask<void()> clearShownPopup;
  // Those that hold it up: an offer of the server, and stars or prizes that still fly.
  Ask<bool()> isPromotionOpen;
  Ask<bool()> isCollectionAnimating;
  Ask<bool()> areGrulokStarsAnimating;
  // Whether a won level leads straight to the next one.
  Ask<bool()> skipsMapAfterWin;
  // The fiesta has levels to be won; false once its time is over or the last of them is won.
  Ask<bool()> isEpicFiestaRunning;
  Ask<int()> grulokLives;
  // The next one for those who win at the first try, by numeric id; 0 outside that event.
  Ask<int()> nextFirstTryWinLevel;

  // ---- A level and its end
  // The level that was chosen on another map than the main one.
  AskAll<rt::Value()> sideMapLevel;
  // Whenever the screen has been laid out: of costumes and competitions.
  AskAll<void()> showLevelBadges;
  // What a costume gives before the first move is shown.
  Ask<void()> showPregamePerk;
  // And what it gives back after a lost level; how many seconds the player needs to see it.
  Ask<double()> showLifePerk;
  Ask<void()> prepareInterstitial;
  // Each of these may show something and then runs the call, or says false and does nothing.
  // After a win, in this order: a star for an ad, the wager of a hard level, coins for the piggy bank.
  using Then = std::function<void()>;
  AskAll<bool(Then)> offerStarForAd;
  Ask<bool(Then)> claimHardWager;
  Ask<bool(Then)> fillPiggyBank;
  // A player who wants to leave is told what that would cost. Only with the first of them instead of the
  // usual question, and with the second once more, a single time in a level.
  AskAll<bool(Then)> askToQuit;
  AskAll<bool(Then)> offerLastChance;
  // Instead of losing the level, for those who have made a move. The offer decides what follows.
  Ask<bool()> offerDesperateBuy;
  // An event shows the lost level in its own way; it hears whether the player has left it.
  AskAll<bool(bool)> showEventFailure;
  Ask<void()> consumeMedal;

  // ---- The fiesta's own map of levels. An event is known by the time of its start.
  Ask<bool()> inEpicFiestaMap;
  Ask<bool()> wasInEpicFiesta;
  Ask<int()> epicFiestaMapEvent;  // whose map is open; 0 on the main map
  Ask<int()> epicFiestaEvent;     // that runs, wherever the player is
  Ask<int()> epicFiestaLevel = 1;
  Ask<int()> epicFiestaLevelCount;
  Ask<int(int)> epicFiestaMainLevel;  // the level of the main map that one of the fiesta's stands for
  Ask<void()> addEpicFiestaLevel;
  // Back to the levels of the main map, whose furthest one is chosen then.
  Ask<void()> leaveEpicFiestaMap;

  // ---- The bandit boss's map. Whether it is open, LevelDef::inGrulok tells.
  Ask<int()> grulokEvent;
  Ask<int()> grulokLevel = 1;
  Ask<int()> grulokLevelCount;
  Ask<void()> addGrulokLevel;
  Ask<void()> leaveGrulokMap;

  // ---- A running event collects this piece when it breaks.
  Ask<bool(const GameObject&)> isCollected;

  // ---- Rows of wins. A reward has a "streak_threshold".
  Ask<void(int)> setPreviousStreak;
  Ask<rt::Value()> streakRewards;
  // The boosters that the next level begins with, each with its "type" and "source", and that one was given.
  Ask<rt::Value()> streakBonus;
  Ask<void(std::string_view)> trackStreakReward;
  Ask<bool()> isStreakEventActive;
  Ask<bool()> isStreakActive;  // one is under way
  Ask<void()> showStreakSuccess;
  Ask<void()> showStreakFailure;
  Ask<void()> refillStreakRetries;
  Ask<void()> trackStreakStart;
  Ask<void(std::string_view, bool)> trackStreakUpdate;
  // A lost level may still be made good by watching an ad.
  Ask<bool()> canSaveStreakByAd;
  Ask<void()> offerToSaveStreak;

  // ---- Boosters
  Ask<rt::Value()> boosters = rt::Value::object();
  Ask<rt::Value()> pregameBoosters = rt::Value::object();
  Ask<void(std::string_view, std::string_view, int)> addBooster;  // type, name, amount
  Ask<void(std::string_view, std::string_view, int)> setTutorialBooster;
  // What the store sells under that type and name, for "purchase_item"; absent when nobody sells it.
  Ask<rt::Value(std::string_view, std::string_view)> itemForSale;
  // The one that the player holds in hand, and whether it's doing its work.
  Ask<std::string()> currentBooster;
  Ask<bool()> isBoosterAtWork;
  Ask<bool(std::string_view)> isBoosterUnlimited;
  // How many seconds it stays so.
  Ask<int(std::string_view)> unlimitedBoosterTime;
  // The medal that the player may wear: how many seconds it's still there, 0 for none, and whether it rests.
  Ask<int()> medalTime;
  Ask<bool()> isMedalOnCooldown;
  Ask<void()> awardMedal;
  // Before the level of that numeric id it may be worn, or is shown but locked. A tap puts it on or takes it
  // off.
  Ask<bool(int)> isMedalOffered;
  Ask<bool(int)> isMedalLocked;
  Ask<bool()> isMedalWorn;
  Ask<void()> tapMedal;

  // ---- Lives, and what can be had for them
  Ask<int()> missingLives;  // 0 while they cost nothing
  Ask<void()> scheduleLifeNotification;
  Ask<void()> countOutOfLives;
  Ask<bool()> isReferralRewarded;  // friends have brought unlimited lives
  // Whether a player is shown a video at all, by the chance in percent for those who pay and for the others.
  Ask<bool(int, int)> canShowAdPayerProbability;
  Ask<bool(std::string_view)> isVideoReady;  // by the place that offers it
  // Whether the player's data may be sold, which all who show ads must know, and that this has changed.
  Ask<bool()> mayDataBeSold;
  Ask<void()> dataChoiceChanged;
  // An ad between levels comes in so many seconds; 0 for the usual time. Then it is shown by the call. And
  // what it has brought, by "subtype" and "amount". False when nothing could be shown.
  Ask<bool(double, Then)> announceInterstitial;
  Ask<bool(rt::Value)> showAdReward;

  // ---- The store
  // Shows the store with packs of at least so many coins.
  Ask<void(int)> openCoinStore;
  // In coins, of so many things of a type and name; 0 for what isn't for sale.
  Ask<int(std::string_view, std::string_view, int)> coinPrice;
  // Asks the player whether to buy that item for coins.
  Ask<void(rt::Value)> confirmPurchase;
  Ask<void()> showNoNetwork;
  // A promotion for those who have hardly any coins left; the call follows when they close it without buying.
  Ask<bool(std::function<void()>)> offerCoinPromotion;
  Ask<bool()> isSeasonPassOffered;
  // Lives without end that come with some purchases, in seconds by tier; 0 while the player can't get them.
  Ask<int(int)> bonusLivesTime;

  // ---- Stars
  Ask<int(int)> starsForAttempts = 3;
  Ask<void(int)> addStars;
  Ask<bool(int)> isFirstTryWinLevel;  // by numeric id

  // ---- Friends. Whoever is asked for them may answer late, or never.
  using Friends = std::function<void(const rt::Value&)>;
  Ask<void(std::string_view, Friends)> friendsScoresByLevel;     // a list of {id, score}
  Ask<void(std::string_view, Friends)> friendWithPreviousLevel;  // who stands one level behind
  Ask<rt::Value(std::string_view)> friendById;                   // {name, photoUrl}
  Ask<bool()> showPassedFriend;                                  // false when nothing could be shown
  Ask<void(std::string_view, Friends)> friendsOnLevel;           // a list of {photoUrl}
  // Everybody who plays too, by the level that they have come to: {"3_12": [{id, name, photoUrl}]}.
  Ask<rt::Value()> friendsByLevel = rt::Value::object();
  // By the friend's id. Who sends one hears whether it was sent.
  Ask<bool(std::string_view)> canSendLife;
  Ask<void(std::string_view, std::function<void(bool)>)> sendLife;
  // The picture at an address, a texture.
  using Picture = std::function<void(const rt::Value&)>;
  Ask<void(std::string_view, Picture)> friendPicture;
  Ask<bool()> isSocialConnected;
  // On the map, the button of one of the friends' tabs, by a part of its name; a display object.
  Ask<rt::Value(std::string_view)> socialPanelTab;
  Ask<bool()> showSocialConnect;                       // false when nothing could be shown
  Ask<void(std::string_view, rt::Value)> share;        // what, and its parameters
  Ask<std::string()> socialId;                         // the player's own
  Ask<void(std::string_view, int)> helpUnlockEpisode;  // a friend's
  // Messages that wait on the server, so many at most; it keeps them until it's told their ids.
  Ask<void(int, Friends)> fetchMessages;
  Ask<void(rt::Value)> forgetMessages;

  // ---- Levels behind the last episode, for those who have won everything.
  Ask<bool()> isPlayingEndOfContent;

  // ---- The end of a level, and its beginning
  // Rewards of the level that wait to be shown, and the room that an offer takes at the foot of the stage; it
  // is asked for whenever a popup is laid out.
  Ask<bool()> hasSummaryRewards;
  Ask<double()> summaryOfferHeight;
  Ask<void()> takeOffMedal;
  Ask<void(std::string_view)> registerCrmTrigger;
  Ask<int()> grulokPetLives;
  Ask<bool()> isGrulokLevelPlayed;  // the one that is next there
  // Offers the wager of a hard level; what it is given runs once the player has taken it.
  Ask<bool(std::function<void()>)> offerHardWager;
  // Back to the editor where the level is only tried out; false everywhere else.
  Ask<bool()> leaveLevelTest;
  Ask<bool()> isLevelTest;  // whether it is, without leaving
  // How hard the level "3_12" is to be for this player.
  Ask<void(std::string_view)> askForDTSValues;

  // ---- The map. Of an event that has one of its own, by name: its "layout", "scene" and "background", and
  // "levels", a list of {score, stars}.
  AskAll<rt::Value(std::string_view)> eventMap;
  Ask<bool()> hasFailedEpicFiesta;  // its last level was lost
  // The race for chests, absent when there is none: "tiers", how many levels lead to each; "won" levels; the
  // last tier "awarded", or -1; whether one "isAwarding" now; and "chests", the look of each.
  Ask<rt::Value()> levelProgression;
  Ask<int()> levelProgressionTime;   // seconds left
  Ask<bool(int)> hasCostumeInChest;  // by tier
  Ask<void(int)> showChestReward;
  // Who waits on the map, by the numeric id of the level; 0 when there is nobody. They make way for chests.
  Ask<int()> mariachiLevel;
  Ask<void(int)> moveMariachis;
  // Where the player has found the band, it sells moves: for how many seconds still, 0 while it doesn't, how
  // many at a time, and that somebody has taken them.
  Ask<int()> mariachiOfferTime;
  Ask<int()> mariachiOfferMoves;
  Ask<void()> countMariachiOffer;
  Ask<int()> banditoLevel;
  Ask<void(int)> moveBandito;
  Ask<std::string()> currentBandito;
  // From which level on the map tells what was won at the first try, 0 for none of them; and whose sword is
  // still to be shown.
  Ask<int()> firstFirstTryWinLevel;
  Ask<int()> pendingSwordLevel = -1;
  Ask<void()> takeSword;
  Ask<void()> swordShown;
  Ask<int()> streakTier;
  Ask<std::string()> equippedCostume;  // the name of its picture

  // ---- Badges on the map
  Ask<bool()> areCostumesOpen;
  Ask<bool(std::string_view)> hasCostumeReward;  // whether an event of that kind runs and gives one

  // ---- What the analysts want to know of features
  // Costumes: the "worn" one's id with its "charge", and "owned", by id a record of its "parts", a list,
  // whether it "isComplete", its "charges" and its "mostCharges"; absent without them.
  Ask<rt::Value()> costumes;
  Ask<int()> globalEnergy = -1;         // -1 while nothing costs any
  Ask<int()> mysteryTowerKeys = -1;     // -1 without a tower
  Ask<rt::Value()> mysteryTowerPrices;  // of playing on there, tier by tier
  Ask<std::string()> grulokTrackingId;
  Ask<std::string()> seasonPassId;
  Ask<int()> seasonPassLevel;
  Ask<bool()> isFromSummaryOffer;  // what was just paid for was offered at the end of a level; true only once
  Ask<std::string()> launchSource;  // what the player tapped to start the game
  Ask<rt::Value()> socialUser;      // "id", "firstName", "lastName", "ageRange", "gender", "email"
  Ask<bool(std::string_view)> hasFriendInstalled = true;

  // ---- Everybody else
  Ask<void()> askForConsent;      // shows the privacy policy to those who haven't agreed
  Ask<void()> showSystemRating;   // the device's own question
  Ask<rt::Value()> activeEvents;  // a list of texts; absent when nobody plans events
  Ask<void(std::string_view, rt::Value)> trackEvent;
  // How long something takes, by its name in TrackingManager: it begins, is told, or doesn't count.
  Ask<void(std::string_view)> startTimespanTrack;
  Ask<void(std::string_view)> trackTimespan;
  Ask<void(std::string_view)> clearTimespanTrack;
  Ask<void()> updateInbox;
  Ask<bool()> areNotificationsDisabled;
  // None for somebody who leaves for good, until they call it off.
  Ask<void(bool)> forgetReminders;
  Ask<void()> requestSupport;
  // Whoever asks hears whether it has worked. `source` is the layout that asks.
  Ask<void(std::string_view source, std::function<void(bool)>)> socialLogin;
  Ask<void(std::function<void(bool)>)> socialLogout;
  Ask<void()> syncSocialSession;
  Ask<void()> restartAds;
  Ask<void(bool)> setNotificationsDisabled;
  Ask<bool()> isSocialLoginRunning;   // which hides the game for a moment
  Ask<bool()> isPlayingBanditoLevel;  // the level in play is one of the bandit hunt
  Ask<bool()> isTutorialRunning;
  Ask<std::string()> tutorialId;  // of the one that runs
  Ask<void()> resetTutorial;
  Ask<bool(std::string_view)> isTutorialAvailable;  // still lies ahead, by id
  Ask<bool(int)> hasLevelTutorial;                  // by the level's numeric id
  Ask<bool()> isUpdateOffered;
  Ask<int()> playDays;
  Ask<int()> playSessions;
};

}  // namespace match
