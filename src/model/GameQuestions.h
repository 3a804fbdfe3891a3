#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

#include "runtime/core/Failure.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

template <class Signature>
class Question;

// Something that one feature wants to know of another, or wants it to do. Until somebody answers, and again
// once that one has gone, the answer is the one written here; an order does nothing.
// What goes wrong in an order costs nobody else anything.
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
  void answer(rt::Object& by, Answer answer) {
    _by = &by;
    _answer = std::move(answer);
  }

 private:
  Default _otherwise;
  rt::Weak<rt::Object> _by;
  Answer _answer;
};

// All that features ask of each other and that may not be there: one line each, with what holds in a game
// without it. A feature that comes answers its lines; whoever asks stays as it is.
//
//   questions.inEpicFiestaMap.answer(*this, [this] { return _isMapOpen; });
//
// What the rules of a level ask stands in MetaGame.
struct GameQuestions {
  template <class Signature>
  using Ask = Question<Signature>;

  // ---- The fiesta's own map of levels. An event is known by the time of its start.
  Ask<bool()> inEpicFiestaMap;
  Ask<bool()> wasInEpicFiesta;
  Ask<int()> epicFiestaMapEvent;  // whose map is open; 0 on the main map
  Ask<int()> epicFiestaEvent;     // that runs, wherever the player is
  Ask<int()> epicFiestaLevel = 1;
  Ask<int()> epicFiestaLevelCount;
  Ask<void()> addEpicFiestaLevel;
  Ask<void()> leaveEpicFiestaMap;

  // ---- The bandit boss's map. Whether it is open, LevelDef::inGrulok tells.
  Ask<int()> grulokEvent;
  Ask<int()> grulokLevel = 1;
  Ask<int()> grulokLevelCount;
  Ask<void()> addGrulokLevel;
  Ask<void()> leaveGrulokMap;

  // ---- Rows of wins. A reward has a "streak_threshold".
  Ask<void(int)> setPreviousStreak;
  Ask<rt::Value()> streakRewards;
  Ask<bool()> isStreakEventActive;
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
  Ask<bool(std::string_view)> isBoosterUnlimited;

  // ---- Stars
  Ask<int(int)> starsForAttempts = 3;
  Ask<void(int)> addStars;
  Ask<bool(int)> isFirstTryWinLevel;  // by numeric id

  // ---- Everybody else
  Ask<void(std::string_view, rt::Value)> trackEvent;
  Ask<void()> updateInbox;
  Ask<void()> syncSocialSession;
  Ask<void()> restartAds;
  Ask<void(bool)> setNotificationsDisabled;
  Ask<bool()> isTutorialRunning;
  Ask<void()> resetTutorial;
  Ask<int()> playDays;
  Ask<int()> playSessions;
};

}  // namespace match
