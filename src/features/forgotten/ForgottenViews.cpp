// How players get to the forgotten levels and their ranking, and who makes them.

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/forgotten/EndOfContentLand.h"
#include "features/forgotten/LeaderBoardBasePopUp.h"
#include "features/forgotten/LeaderBoardClaimReward.h"
#include "features/map/MapScreen.h"
#include "features/map/popups/EndOfContentPopUp.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"

namespace match {
namespace {

using Flow = PopupFlowManagerV2;
using Type = NotificationType;

MapScreen* openMap() {
  const UIManager* screens = Singleton::instance().uiManager();
  const RootScreen* root = screens ? screens->rootScreen() : nullptr;
  return root ? dynamic_cast<MapScreen*>(root->activeScreen()) : nullptr;
}

// Whatever has become due while it rose comes then.
void showNewStage() {
  constexpr double SECONDS = 6;
  MapScreen* map = openMap();
  auto* land = map ? dynamic_cast<EndOfContentLand*>(map->landAbove()) : nullptr;
  if (!land || !land->takeNewStage()) return;
  UiKit::instance().engine.timers.after(SECONDS, *land,
                                        [] { Singleton::instance().popupFlowManager()->popupFlow(); });
}

// Nobody behind it waits.
void showInFlow(const rt::Value& row) {
  const std::string& type = row["params"]["type"].text();
  if (type == "EndOfContent") return void(EndOfContentPopUp::popupFlowShow());
  EndOfContentManager* levels = EndOfContentManager::current();
  if (!levels || !levels->userIsPlayingEOC()) return;
  if (type == "showNewEOCStage") return showNewStage();
  if (levels->canShowFTUEPopUp()) levels->showEndOfContentTutorial();
}

// The map was there before the server had told of the board, or shows one that has ended.
void openLand() {
  const Singleton& game = Singleton::instance();
  const MapScreen* map = openMap();
  const bool isFree = game.popupFlowManager() && game.popupFlowManager()->screenState() == Flow::MAP &&
                      UiKit::instance().popups->isEmpty();
  const auto* land = map ? dynamic_cast<const EndOfContentLand*>(map->landAbove()) : nullptr;
  const bool isMissing = map && (!map->landAbove() || (land && land->isOver()));
  if (isMissing && isFree && EndOfContentManager::current()->userIsPlayingEOC())
    game.uiManager()->rootScreen()->renewMapScreen();
}

}  // namespace

// ---- The ranking, and its prizes

EOCLeaderboardEventManager* EOCLeaderboardEventManager::current() {
  return Singleton::exists() ? Singleton::instance().features().find<EOCLeaderboardEventManager>() : nullptr;
}

bool EOCLeaderboardEventManager::showPopup(std::function<void()> closed) {
  EOCLeaderboardInstance* board = currentEventInstance();
  if (board) rt::make<LeaderBoardBasePopUp>(*board, std::move(closed))->displayPopUp();
  return board;
}

bool EOCLeaderboardEventManager::showClaimPopup() {
  if (_waiting.empty()) return false;
  const Prize prize = _waiting.front();
  if (claim(prize).empty()) return false;
  rt::make<LeaderBoardClaimReward>(prize)->displayPopUp();
  return true;
}

// ---- The land

const rt::Class& EndOfContentManager::type() {
  static const rt::Class& type = rt::Class::define<EndOfContentManager>(
                                     "com.vessoria.match.controller.EndOfContentManager", rt::Object::type())
                                     .operation(Flow::FLOW_SHOW, [](const rt::Value::List& rows) {
                                       showInFlow(rows[0]);
                                       return false;
                                     });
  return type;
}
RT_CLASS(EndOfContentManager)

namespace live {

void forgotten(Singleton& game) {
  const FeatureServices services(game);
  auto& boards = game.features().add(
      rt::make<EOCLeaderboardEventManager>(services, *game.features().find<GSLeaderBoardController>(),
                                           [&game] { return game.networkAvailable(); }));
  auto& levels = game.features().add(rt::make<EndOfContentManager>(services, boards));
  // Once nothing else is open.
  for (const Type::Name event :
       {Type::ON_LEADERBOARD_GET_LEADERBOARD, Type::MAP_READY_TWO, Type::CLOSE_POPUP})
    game.bus().on(event, levels,
                  [&](rt::Event&) { game.engine().timers.after(0, levels, [] { openLand(); }); });
  // A prize waits, or it's certain now that there is nothing left to win.
  for (const Type::Name event :
       {EOCLeaderboardEventManager::PRIZE_KNOWN, Type::ON_LEADERBOARD_GET_LEADERBOARD,
        Type::ON_LEADERBOARD_GET_LEADERBOARD_FAILDED})
    game.bus().on(event, boards, [&game](rt::Event&) {
      Flow* flow = game.popupFlowManager();
      if (flow && flow->screenState() == Flow::MAP && game.user()->hasWonLastLevel()) flow->popupFlow();
    });
}

}  // namespace live
}  // namespace match
