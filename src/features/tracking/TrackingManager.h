#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "features/GameQuestions.h"
#include "features/tracking/ITracking.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// The one door through which the game tells what happens in it. Whoever tracks something names the event and
// adds what they know; the event's builder completes that and pushes it to the analysts. Without somebody who
// brings it there nothing is sent, and nothing is kept for later.
class TrackingManager : public rt::Object {
 public:
  using Name = std::string_view;
#define EVENT(constant, id) static constexpr Name constant = id;
// Keys of records.
#define FIELD(constant, name) static constexpr const char* constant = name;
#define TIMESPAN(constant, name) static constexpr Name constant = name;
#include "features/tracking/TrackingNames.def"
  static constexpr const char *PRIVACY_POLICY = "PrivacyPolicy", *OPT_IN = "OptIn";
  // How a level ended.
  static constexpr Name WIN = "win", LOSE = "lose", QUIT = "quit";

  // Completes a payload of its own, or none, and pushes it, or not.
  using Builder = std::function<void(Name id, const rt::Value& payload)>;

  // `trackingLib` may be none.
  TrackingManager(rt::EventDispatcher& bus, const rt::Clock& clock, GameQuestions& questions,
                  rt::Ref<ITracking> trackingLib);

  void init();
  // From the profile's making on.
  void initListeners();
  bool inited() const {
    return _inited;
  }

  // For those who know what an event tells.
  void setBuilder(Name id, Builder builder) {
    _builders[id] = std::move(builder);
  }
  // An event that nobody builds is an error, once something can be sent.
  void trackEvent(Name id, rt::Value values = {});
  // What a builder has made, or what is complete already. Nobody may change it afterwards.
  void push(Name id, const rt::Value& payload);
  // What was paid for with real money.
  void trackMTX(std::string_view productId, const rt::Value& record);
  // The player agrees to be tracked.
  void privacyAccept();

  // In the background a session begins without telling what the player owns.
  void startSession(bool isInBackground = false);
  void endSession();
  void flush();

  void startTimespanTrack(Name name);
  void clearTimespanTrack(Name name);
  // Does nothing for one that hasn't begun. The way to the first play button begins with the app.
  void trackTimespan(Name name);

  // Where the player is: "3_7", on the fiesta's map "EF3_7", behind the last episode "fl_12_4".
  std::string roomId() const;
  static std::string getRoomVer(std::string_view levelId);
  // Of the last level; empty before the first.
  Name lastEndType() const {
    return _endType;
  }
  void setEndType(Name type) {
    _endType = type;
  }

  // The purchase that the player is asked about began in their inventory.
  bool fromInventory = false;

 private:
  void onFailGame(rt::Event& event);
  void onEpisodeUnlocked() {
    trackEvent(GAME_ITEMUNLOCK);
  }

  rt::EventDispatcher& _bus;
  const rt::Clock& _clock;
  GameQuestions& _questions;
  rt::Ref<ITracking> _trackingLib;
  std::map<Name, Builder> _builders;
  // In milliseconds since the app started.
  std::map<std::string, int, std::less<>> _timespans;
  Name _endType;
  bool _inited = false;
};

}  // namespace match
