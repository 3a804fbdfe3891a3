#include "features/level/popups/PreFailSlider.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "app/display/DisplayUtils.h"
#include "app/display/TextStyle.h"
#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/ads/AdFeatureManager.h"
#include "features/ads/VideoGift.h"
#include "features/collection/CollectionEventManager.h"
#include "features/events/views/EyeCatcher.h"
#include "features/level/QuitWarning.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "features/level/popups/LevelTheme.h"
#include "features/level/popups/LosableItemPopUp.h"
#include "features/profile/User.h"
#include "features/social/ConnectPlace.h"
#include "features/social/SocialManager.h"
#include "features/store/PurchaseFlowManager.h"
#include "model/MatchManager.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/NetworkUnavailablePopup.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

constexpr double WIDTH = 640, HEIGHT = 292;
// Each card below the banner, and the most things at stake that it shows.
constexpr double CARD = 124;
constexpr size_t MOST_AT_STAKE = 3;
// Whoever was still playing when it came hasn't meant its buttons.
constexpr double GRACE = 0.5;
constexpr std::string_view CANDLE_TURNS = "plus_extra_candle_moves";

struct Tier {
  std::string_view name, item;
} constexpr TIERS[] = {{"tierOne", "keep_playing_1"},
                       {"tierTwo", "keep_playing_2"},
                       {"tierThree", "keep_playing_3"},
                       {"tierFour", "keep_playing_4"}};

}  // namespace

// Of the types in "oomPopupConfig". Those that show events look like the one without, as long as there are
// none.
struct PreFailSlider::Look {
  std::string_view type, layout;
  bool hasSparks, hasBand, hasEvents;
};

const PreFailSlider::Look& PreFailSlider::look() const {
  static constexpr Look LOOKS[] = {{"old_OOM", "PrefailSliderLayout", true, false, false},
                                   {"old_OOM_O", "PrefailSliderOLayout", true, false, false},
                                   {"new_OOM_O", "PrefailSliderOLayout", false, true, false},
                                   {"new_OOM_E", "PrefailSliderELayout", false, true, true},
                                   {"new_OOM_OE", "PrefailSliderOELayout", false, true, true}};
  constexpr size_t PLAIN = 2;
  // Friends need words.
  if (showFbConnect) return LOOKS[0];
  const rt::Value config = ModelManager::instance().data(ModelManager::OOM_POPUP_CONFIG);
  const auto found = std::find_if(std::begin(LOOKS), std::end(LOOKS),
                                  [&](const Look& look) { return config[look.type].boolean(); });
  if (found == std::end(LOOKS)) return LOOKS[0];
  const bool hasBelow = !_atStake.empty() || _bandOffer.item;
  return found - std::begin(LOOKS) > int(PLAIN) && !hasBelow ? LOOKS[PLAIN] : *found;
}

const rt::Class& PreFailSlider::type() {
  using Me = PreFailSlider;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PreFailSlider", BaseGamePopup::type())
          .fields<&Me::_bg, &Me::_ribbon, &Me::_behindDlgFx, &Me::_rewardsContainer, &Me::_goals,
                  &Me::_videoLayout, &Me::_gameObjectContainer, &Me::_mariachiContainer,
                  &Me::_eventsContainer, &Me::_titleText, &Me::_oomBody, &Me::_coinsText,
                  &Me::_userCoinAmount, &Me::_fbRewardAmount, &Me::_keepPlayingButton, &Me::_fbConnectButton,
                  &Me::_exitButton>();
  return type;
}
RT_CLASS(PreFailSlider)
USES_LAYOUT(PreFailSlider, "PrefailSliderLayout", "rewards_0", "rewards_3", "rew_0", "asset", "amount")
USES_LAYOUT(PreFailSlider, "PrefailSliderOLayout", "rewards_0", "rewards_3", "rew_0", "asset", "amount")
USES_LAYOUT(PreFailSlider, "PrefailSliderELayout", "bandButton", "bandMoves", "bandTime", "bandPrice", "1",
            "3")
USES_LAYOUT(PreFailSlider, "PrefailSliderOELayout", "bandButton", "bandMoves", "bandTime", "bandPrice", "1",
            "3")

PreFailSlider::PreFailSlider(Leave beforeLeaving)
    : _board(_singleton.gameController()->board()),
      _beforeLeaving(std::move(beforeLeaving)),
      _atStake(LevelDef::inGrulok() || _singleton.questions().inEpicFiestaMap()
                   ? std::vector<LosableItem>()
                   : QuitWarning::atStake(_singleton)) {
  // Whoever thinks about it looks at the board.
  _overlayAlpha = 0.5;
  const int fails = _board.rules().numFails();
  const bool hasTiers = GameConfig::desperationTiersEnabled(_singleton.user()->unlockedLevelIdPure());
  const Tier& tier = TIERS[hasTiers ? std::clamp(fails, 1, 4) - 1 : 0];
  _isDesperate = hasTiers && fails > 1;
  _tier = _board.config().desperationTiers[tier.name];
  _offer = offerOf(tier.item);
  if (_singleton.questions().mariachiOfferTime() > 0) _bandOffer = offerOf("keep_playing_mariachi");
}

PreFailSlider::Offer PreFailSlider::offerOf(std::string_view item) const {
  Offer offer{_singleton.storeManager()->getStoreItem(StoreManager::POSTGAME_BOOSTER, item)};
  if (!offer.item) return offer;
  offer.item->setCurrentVariation(_board.rules().numFails());
  offer.price = static_cast<int>(offer.item->currentVariation);
  return offer;
}

void PreFailSlider::displayPopUp(Callback actionCallback, TweenMotion, Overlay overlay, bool pause) {
  BaseBannerSlider::displayPopUp(std::move(actionCallback), TweenInFromLeft, std::move(overlay), pause);
}

void PreFailSlider::onDisplay() {
  _singleton.engine().plain.after(GRACE, *this, [this] {
    _isAwaited = true;
    if (_layoutSprite) _layoutSprite->setTouchable(true);
  });
  _notificationDispatcher.dispatchEventWith(NotificationType::PRE_FAIL_POPUP);
  if (_singleton.sessionFlags().soakingAllLevels)
    _singleton.engine().plain.after(0.5, *this, [this] { onEnd(); });
}

void PreFailSlider::init(bool refresh) {
  const TextManager texts;
  const Look& look = PreFailSlider::look();
  _goals = nullptr;
  buildLayout(look.layout);
  _layoutSprite->setTouchable(_isAwaited);
  LevelTheme::align(*_layoutSprite, *_bg);
  LevelTheme::spanStage(*_bg, LayoutUtils::lowStageScale());
  const bool isHard = LevelTheme::isHard(_board.level());
  if (isHard && look.hasSparks) LevelTheme::glow(*_behindDlgFx, 2.5);
  LevelTheme::show(isHard, {_bg.get(), _ribbon.get(), _behindDlgFx.get()});
  _titleText->setText(texts.getText("levellimit_body_" + _board.getRealGameTypeFail()));
  showCoins();
  _coinsText->setText(std::to_string(_offer.price));
  showReason(isHard);
  showRewards();
  if (showAds) showPresent(refresh);
  _fbConnectButton->setVisible(showFbConnect);
  if (showFbConnect) showConnect();
  showBelow(look);
  _keepPlayingButton->on("triggered", *this, [this](rt::Event&) { onKeepPlaying(_offer, "keepPlaying"); });
  _exitButton->on<&PreFailSlider::onEnd>("triggered", *this);
  for (const auto& button : {_keepPlayingButton, _fbConnectButton}) EyeCatcher::move(*button);
  BaseBannerSlider::init(refresh);
}

// Where something is collected, that is the reason, unless there are goals to see: Wickwright mourns it.
bool PreFailSlider::showCollected() {
  const auto* event = CollectionEventManager::current();
  const bool isShown = !_goals && !showFbConnect && event && event->isCollectionLevel();
  // A present for a video needs its place.
  _gameObjectContainer->setVisible(isShown && !showAds);
  DisplayUtils::showOnly(*_layoutSprite->child<rt::Container>("pomo_main"), isShown ? "wickwright" : "pomo");
  if (!isShown) return false;
  const CollectionEventInstance& collection = *event->currentEventInstance();
  auto& item = *_gameObjectContainer->child<rt::Image>("item");
  if (const auto picture =
          _assetManager.getTexture(CollectionEventManager::getTextureName(collection.objectTexture())))
    DisplayUtils::showInBox(item.height(), item, picture);
  const auto grey = rt::make<rt::ColorFilter>();
  grey->setSaturation(-1);
  item.setFilter(grey);
  const TextManager texts;
  _oomBody->setText(StringUtil::replace(texts.getText("collection_event_oom"),
                                        {texts.getText(collection.objectiveTextKeyPlural())}));
  return true;
}

// Why it's worth it: the goals that are left, what is collected, or kind words.
void PreFailSlider::showReason(bool isHard) {
  const bool isCollected = showCollected();
  if (_goals) {
    const auto goals =
        rt::make<ObjectivesDisplay>(_board, ObjectivesDisplay::OPEN, ObjectivesDisplay::HORIZONTAL_CENTER, 8);
    // They follow the words, however many there are.
    const auto& tiles = goals->objectives();
    goals->setPivot(tiles.empty() ? 0 : tiles[0]->x() - tiles[0]->width() / 2, goals->height() / 2);
    _goals->addChild(goals);
    for (const rt::Ref<RecipeObjective>& goal : goals->objectives()) EyeCatcher::glitter(goal.get());
  } else if (!isCollected || _isDesperate) {
    const std::string reason = _isDesperate ? "desperation" : _board.getRealGameTypeFail();
    _oomBody->setText(
        TextManager().getText(showFbConnect ? "connect_fb_prefail_body" : "levellimit_lower_" + reason));
  }
  if (!isHard) return;
  // White letters on the dark band.
  _oomBody->setFontName(std::string(Fonts::Headline_Size55_StrokeGray));
  TextStyle::dress(*_oomBody);
}

// They get turns, whatever is paid; moves are there still.
bool PreFailSlider::isForCandles() const {
  return _board.getRealGameTypeFail() == "candle";
}

void PreFailSlider::showRewards() {
  const std::string name = rt::join("rewards_", std::max<size_t>(_tier.size(), 1) - 1);
  DisplayUtils::showOnly(*_rewardsContainer, name);
  const auto* row = _rewardsContainer->child<rt::Container>(name);
  for (size_t i = 0; row && i < _tier.size(); ++i) {
    const rt::Value& gift = _tier[i];
    const bool isTurns = isForCandles() && gift["bonusType"].text() == "moves";
    const auto* place = row->child<rt::Container>(rt::join("rew_", i));
    auto& picture = *place->child<rt::Image>("asset");
    DisplayUtils::showInBox(picture.width(), picture,
                            _assetManager.getTexture(isTurns ? CANDLE_TURNS : gift["imageName"].text()));
    place->child<rt::TextField>("amount")->setText(
        rt::join('+', isTurns ? MatchManager::EXTRA_MOVES : gift["amount"].integer()));
    if (isTurns) place->child<rt::TextField>("what")->setText(TextManager().getText("turns_more"));
  }
}

// Above the board or below it, wherever less of it is hidden.
void PreFailSlider::centerPopUp() {
  // It shrinks with the board, which has to stay in sight.
  const double size = LayoutUtils::lowStageScale(), height = size * (HEIGHT + _below);
  const double lowest = LayoutUtils::stageHeight() - height;
  const rt::DisplayObject* shown = stage() ? stage()->find("board") : nullptr;
  const rt::Rect board = shown ? shown->bounds(nullptr) : rt::Rect();
  const double notch = NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor();
  const double hiddenBelow = std::max(board.y + board.height - lowest, 0.0);
  const bool isBelow = hiddenBelow <= std::max(height - board.y, 0.0);
  setScale(size);
  setPosition((LayoutUtils::stageWidth() - size * WIDTH) / 2, isBelow ? lowest : notch);
}

// ---- On cards below the banner

void PreFailSlider::showBelow(const Look& look) {
  _below = 0;
  const auto place = [this](rt::Container* card, bool isShown) {
    if (!card) return false;
    card->setVisible(isShown);
    card->setY(card->y() + _below);
    if (isShown) _below += CARD;
    return isShown;
  };
  if (place(_mariachiContainer.get(), look.hasBand && _bandOffer.item)) showBand(*_mariachiContainer);
  if (!place(_eventsContainer.get(), look.hasEvents && !_atStake.empty())) return;
  const size_t count = std::min(_atStake.size(), MOST_AT_STAKE);
  LosableItemPopUp::fill(*_eventsContainer->child<rt::Container>("items"),
                         {_atStake.begin(), _atStake.begin() + static_cast<long>(count)});
}

void PreFailSlider::showBand(rt::Container& card) {
  const GameQuestions& questions = _singleton.questions();
  auto& button = dynamic_cast<rt::Button&>(*card.find("bandButton"));
  auto& time = dynamic_cast<rt::TextField&>(*card.find("bandTime"));
  card.find<rt::TextField>("bandMoves")->setText(rt::join('+', questions.mariachiOfferMoves()));
  card.find<rt::TextField>("bandPrice")->setText(std::to_string(_bandOffer.price));
  button.on("triggered", *this, [this](rt::Event&) { onKeepPlaying(_bandOffer, "mariachiKeepPlaying"); });
  EyeCatcher::move(button);
  Countdown::show(
      time, [&questions] { return questions.mariachiOfferTime(); },
      [&button, &time] {
        constexpr uint32_t RED = 0xFF0000;
        button.setEnabled(false);
        time.setText("00:00:00");
        time.setColor(RED);
      });
}

void PreFailSlider::openSound() {
  Sounds::playVO(Sounds::POMO_1);
}

// Only its buttons send it away.
void PreFailSlider::initListeners() {
  BaseBannerSlider::initListeners();
  off<&PreFailSlider::onTouched>("touch", *this);
  _notificationDispatcher.on<&PreFailSlider::showCoins>(NotificationType::LOLLIPOPS_CHANGE, *this);
}

void PreFailSlider::showCoins() {
  _userCoinAmount->setText(std::to_string(_singleton.user()->lollipops()));
}

// ---- Moves for a video

void PreFailSlider::showPresent(bool refresh) {
  AdFeatureManager& ads = *_singleton.adFeatureManager();
  const int moves = ads.getOOMRewardMoves();
  _watchAdButton = rt::make<VideoGift>(isForCandles() ? CANDLE_TURNS : "plus_extra_moves",
                                       rt::join('+', isForCandles() ? MatchManager::EXTRA_MOVES : moves));
  _watchAdButton->setName("_watchAdButton");
  _watchAdButton->on<&PreFailSlider::onAdKeepPlaying>("triggered", *this);
  _watchAdButton->holdBack({_keepPlayingButton, _exitButton});
  _videoLayout->addChild(_watchAdButton);
  EyeCatcher::move(*_watchAdButton);
  // It stands where Pomo does.
  _layoutSprite->child("pomo_main")->removeFromParent(true);
  if (!refresh) ads.trackOffer(AdFeatureManager::OOM_ZONE);
}

// The moves come when the board can be seen again.
void PreFailSlider::onAdKeepPlaying() {
  if (isOpening()) return _watchAdButton->settle(true);
  trackClick("keepPlaying");
  const auto answer = [banner = rt::Weak<PreFailSlider>(this)](bool isSeen) {
    if (!banner || !banner->isOpen() || banner->isClosing()) return;
    if (!isSeen) return banner->_watchAdButton->fail();
    Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
    banner->closePopUp([&bus = banner->_notificationDispatcher] {
      bus.dispatchEventWith(NotificationType::KEEP_PLAYING, false, rt::Value::object({{"fromAd", true}}));
    });
  };
  if (AdFeatureManager::OOM_AD_CHEAT_ON) return answer(true);
  _singleton.adVideoManager()->playV4VC(answer, "prefailslider", AdFeatureManager::OOM_ZONE);
}

// ---- Moves for joining one's friends

void PreFailSlider::showConnect() {
  const std::string reward = ConnectPlace::reward();
  _fbRewardAmount->setText(reward);
  _fbConnectButton->find("coins")->setVisible(!reward.empty());
  _fbConnectButton->on<&PreFailSlider::onFbKeepPlaying>("triggered", *this);
  _layoutSprite->child("pomo_main")->removeFromParent(true);
}

// If nothing comes of it, the banner goes, and the next one sells moves as always.
void PreFailSlider::onFbKeepPlaying() {
  if (isOpening() || isClosing()) return;
  trackClick("keepPlaying");
  const auto close = [banner = rt::Weak<PreFailSlider>(this)](const rt::Value&) {
    if (banner) banner->closePopUp();
  };
  const auto goOn = [banner = rt::Weak<PreFailSlider>(this)](const rt::Value&) {
    if (!banner || !banner->isOpen() || banner->isClosing()) return;
    Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
    banner->closePopUp([&bus = banner->_notificationDispatcher] {
      bus.dispatchEventWith(NotificationType::KEEP_PLAYING, false, rt::Value::object({{"fromFb", true}}));
    });
  };
  SocialManager& friends = *SocialManager::current();
  friends.setCantLoginCallback(close);
  friends.login({.source = "PrefailSlider",
                 .success = goOn,
                 .useDefaultFail = false,
                 .fail = [close](const rt::Value& event) {
                   SocialManager::current()->defaultLoginCallbackFail(event, close);
                 }});
}

// ---- Moves for coins, or none

void PreFailSlider::onKeepPlaying(const Offer& offer, std::string_view click) {
  if (isOpening() || isClosing()) return;
  trackClick(click);
  if (!_singleton.networkAvailable()) return rt::make<NetworkUnavailablePopup>()->displayPopUp();
  _singleton.purchaseFlowManager()->collectCoins(
      offer.price, [banner = rt::Weak<PreFailSlider>(this), offer](bool hasCoins) {
        if (banner && hasCoins) banner->buy(offer);
      });
}

// The board gets its moves when it can be seen again. Until then no coins are taken.
void PreFailSlider::buy(const Offer& offer) {
  if (!isOpen() || isClosing()) return;
  Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  closePopUp([offer] { offer.item->buy({}, offer.price); });
}

void PreFailSlider::onEnd() {
  if (isOpening() || isClosing()) return;
  onCloseButton();
  _beforeLeaving([banner = rt::Weak<PreFailSlider>(this)] {
    if (banner) banner->closePopUp();
  });
}

}  // namespace match
