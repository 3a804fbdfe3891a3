#pragma once

#include <map>
#include <vector>

#include "features/competitions/GSLeaderBoardController.h"
#include "features/events/FeatureServices.h"
#include "features/forgotten/EOCLeaderboardInstance.h"
#include "features/rewards/RewardDef.h"
#include "runtime/core/Timers.h"

namespace match {

// Finds the board on which forgotten levels count now, and pays for those that have ended: by the rank that
// the server gives, once, however late the player comes back.
class EOCLeaderboardEventManager final : public rt::Object, public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.EOCLeaderboardEventManager";
  static constexpr const char *EVENT_NAME = "Forgotten_Levels", *EVENT_KEY = "fl_";
  // On the bus: the server has said what a board that has ended brings.
  static constexpr std::string_view PRIZE_KNOWN = "forgottenPrizeKnown";

  // What the player has won on a board that has ended. A reward is {"type", "amount", "subtype", "asset",
  // "descriptionKey"}; what is "random" was drawn already.
  struct Prize {
    std::string board;
    int rank = -1;
    rt::Value rewards, drawn;
  };

  EOCLeaderboardEventManager(const FeatureServices& services, GSLeaderBoardController& boards,
                             std::function<bool()> isOnline);
  // None without a game.
  static EOCLeaderboardEventManager* current();

  // The one that runs, or has just ended; none without one, and for who is far from the last level.
  EOCLeaderboardInstance* currentEventInstance();
  bool isRunning();
  // The server may still tell of one, or of a prize.
  bool isWaiting() const;

  void updateManager() override;
  // The whole ranking; false without one.
  bool showPopup(std::function<void()> closed) override;
  // What was won, if anything waits.
  bool showClaimPopup();
  bool popupFlowShow(const rt::Value&) override { return showClaimPopup(); }
  // It's the player's from here on. What they have got; nothing a second time.
  std::vector<RewardDef> claim(const Prize& prize);
  const std::vector<Prize>& waiting() const { return _waiting; }

 protected:
  void onCreated() override;

 private:
  bool isNear() const;
  rt::Value table() const;
  rt::Value runningBoard() const;
  void renewBoards();
  void watch(double seconds = 1);
  void askForPrizes();
  bool isOwed(const rt::Value& record) const;
  void onReward(const rt::Value& answer);
  rt::Value expandRandomRewards(const rt::Value& rewards, const rt::Value& weights, rt::Value record) const;
  double now() const;

  const FeatureServices _services;
  GSLeaderBoardController& _boards;
  const std::function<bool()> _isOnline;
  rt::Ref<EOCLeaderboardInstance> _currentEventInstance;
  rt::Timers::Id _watch{};
  std::vector<Prize> _waiting;
  // By board, in milliseconds since 1970.
  std::map<std::string, double> _nextTry;
  bool _isTold = false;
};

}  // namespace match
