#include "features/level/popups/LevelCompletedPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/FolderAssetLoader.h"
#include "controller/GameController.h"
#include "features/events/LiveFeatures.h"
#include "features/level/popups/LevelCompletedNoScoreElement.h"
#include "features/profile/User.h"
#include "features/summary/SummaryEventsModule.h"
#include "features/summary/SummaryManager.h"
#include "features/summary/SummaryOfferModuleLayout.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

// However it is closed, the game goes on.
class NoNetwork : public NetworkUnavailablePopup {
 public:
  explicit NoNetwork(const Callback& next) : NetworkUnavailablePopup(next), _next(next) {}

 protected:
  void onExitCallback() override { _next(); }

 private:
  const Callback _next;
};

}  // namespace

const rt::Class& LevelCompletedPopup::type() {
  static const rt::Class& type = rt::Class::define<LevelCompletedPopup>(
      "com.vessoria.match.ui.popup.LevelCompletedPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(LevelCompletedPopup)

LevelCompletedPopup::LevelCompletedPopup()
    : BasePopUpWithHighScore({{"_exitButton", [this] { onExitCallback(); }},
                              {"_nextButton", [this] { onLeftBtnClick(); }},
                              {"_shareButton", [this] { onRightBtnClick(); }}}) {}

void LevelCompletedPopup::prepare(Call ready) {
  const auto* summary = _singleton.features().find<SummaryManager>();
  const std::vector<std::string> scenes = summary ? summary->scenes() : std::vector<std::string>();
  FolderAssetLoader* loader = UiKit::instance().loader;
  if (scenes.empty() || !loader) return BasePopUpWithHighScore::prepare(std::move(ready));
  loader->enqueueTemporaryScenes(scenes, true);
  loader->loadScenes(*this, std::move(ready));
}

rt::Ref<INextToHighScore> LevelCompletedPopup::makeMainElement() {
  if (_isWithoutScore) return rt::make<LevelCompletedNoScoreElement>();
  return rt::make<LevelCompletedElement>();
}

void LevelCompletedPopup::init(bool refresh) {
  BasePopUpWithHighScore::init(refresh);
  auto* summary = _singleton.features().find<SummaryManager>();
  if (!_isWithoutScore || !summary) return;
  _summary = summary->makeModule();
  if (_summary) {
    _summary->setPosition((_mainElement->width() - _summary->width()) / 2, _mainElement->height());
    addChildAt(_summary, 0);
  }
  // Once it was taken it doesn't come back.
  if (refresh && !(_offer && _offer->isDisposed())) return;
  _offer = hasOffer ? summary->makeOffer() : nullptr;
  if (_offer) addChild(_offer);
}

double LevelCompletedPopup::extraHeight() const {
  return _summary ? _summary->height() : BasePopUpWithHighScore::extraHeight();
}

// Now and then friends are asked for in another way.
HighScoreElement::Style LevelCompletedPopup::highScoreStyle() const {
  using Game = GameConfig;
  const int level = _singleton.user()->currentLevelId();
  if (!Game::FB_CONNECT_PROGRESS_STYLE_ENABLED) return HighScoreConnectFB::CONNECT_WITH_FRIEND;
  if (level % Game::FB_CONNECT_PROGRESS_SHARE_STYLE_PERIOD == 0 ||
      (level < Game::FB_CONNECT_PROGRESS_SHARE_STYLE_EARLY_LIMIT &&
       level % Game::FB_CONNECT_PROGRESS_SHARE_STYLE_EARLY_PERIOD == 0))
    return HighScoreConnectFB::CONNECT_FOR_SHARE_TO_FRIEND;
  const bool isBeat = level < Game::FB_CONNECT_PROGRESS_BEAT_STYLE_LIMIT &&
                      level % Game::FB_CONNECT_PROGRESS_BEAT_STYLE_PERIOD == 0;
  return isBeat ? HighScoreConnectFB::CONNECT_CHECK_BEAT_FRIEND : HighScoreConnectFB::CONNECT_WITH_FRIEND;
}

void LevelCompletedPopup::centerPopUp() {
  BasePopUpWithHighScore::centerPopUp();
  if (!_offer || !_offer->stage()) return;
  const double wide = _offer->width();
  const rt::Point foot = globalToLocal(
      {(LayoutUtils::stageWidth() - wide) / 2, LayoutUtils::stageHeight() - SummaryManager::OFFER_HEIGHT});
  _offer->setScale(1 / scale());
  _offer->setPosition(foot.x, foot.y);
}

void LevelCompletedPopup::animate() {
  if (auto* element = dynamic_cast<LevelCompletedElement*>(_mainElement.get())) element->playStarAnimation();
  _notificationDispatcher.dispatchEventWith(NotificationType::COMPLETE_GAME_POPUP_SHOW);
  if (_singleton.sessionFlags().soakingAllLevels)
    _singleton.engine().plain.after(1, *this, [this] { closePopUp(); });
}

void LevelCompletedPopup::closePopUp(Callback actionCallback, TweenMotion, Callback) {
  if (!isOpen() || isClosing()) return;
  if (auto* element = dynamic_cast<LevelCompletedElement*>(_mainElement.get())) element->stopEffect();
  if (LevelDef::inGrulok()) _singleton.user()->levelUpLevel.clear();
  BasePopUpWithHighScore::closePopUp(std::move(actionCallback));
}

// Of interest only where both ways are open.
void LevelCompletedPopup::trackWay(std::string_view way) {
  if (_isWithoutScore && _questions.skipsMapAfterWin()) trackClick(way);
}

// Rewards of the level come first, and lead there afterwards.
void LevelCompletedPopup::leave(std::string_view way) {
  _questions.startTimespanTrack("GameScene_FirstScene");
  if (_questions.hasSummaryRewards()) {
    _way = way;
  } else {
    _notificationDispatcher.dispatchEventWith(way);
  }
}

void LevelCompletedPopup::onLeftBtnClick() {
  if (_questions.leaveLevelTest()) return;
  trackWay("next");
  leave(NotificationType::NEXT_LEVEL);
  _notificationDispatcher.dispatchEventWith(NotificationType::SUMMARY_CLOSE_OFFER_MODULE);
}

void LevelCompletedPopup::onRightBtnClick() {
  if (!_singleton.networkAvailable()) {
    rt::make<NoNetwork>([self = rt::Ref<LevelCompletedPopup>(this)] {
      self->leave(NotificationType::NEXT_LEVEL);
      self->claimRewards();
    })->displayPopUp();
    return;
  }
  const Board& board = _singleton.gameController()->board();
  _questions.share("completeLevel", rt::Value::object({{"level_num", board.level()->numericId},
                                                       {"stars", std::max(1, board.getStars())}}));
  leave(NotificationType::NEXT_LEVEL);
  _notificationDispatcher.dispatchEventWith(NotificationType::SUMMARY_CLOSE_OFFER_MODULE);
}

void LevelCompletedPopup::onExitCallback() {
  if (_questions.leaveLevelTest()) return;
  User& user = *_singleton.user();
  if (!user.levelUpLevel.empty() && !LevelDef::inGrulok()) user.goOnAfterWin();
  leave(LevelDef::inGrulok() ? NotificationType::NEXT_LEVEL : NotificationType::EXIT_GAME);
  trackWay("exit");
  _notificationDispatcher.dispatchEventWith(NotificationType::COMPLETE_DISMISS);
  _notificationDispatcher.dispatchEventWith(NotificationType::SUMMARY_CLOSE_OFFER_MODULE);
}

void LevelCompletedPopup::onClosed() {
  BasePopUpWithHighScore::onClosed();
  claimRewards();
}

void LevelCompletedPopup::claimRewards() {
  const std::string_view way = std::exchange(_way, {});
  if (!way.empty())
    _notificationDispatcher.dispatchEventWith(NotificationType::SUMMARY_CLAIM_REWARD, false,
                                              std::string(way));
}

}  // namespace match
