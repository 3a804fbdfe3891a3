/*
 * Fills the popup offered before a level with its title, order, goals, stars, streak prize and
 * boosters. init() settles _level first, because every later step reads it, and runs again on a
 * refresh without repeating the voice or the timer. The virtual treeLayout() and showStars() let a
 * subclass change the tree and the star rules while keeping this order of steps.
 */
#include "features/level/popups/PlayLevelElement.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/PregameVideo.h"
#include "features/boosters/UnlimitedBoosterTutorial.h"
#include "features/level/GameMainScreen.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "features/level/popups/PopUpBoosts.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"
#include "view/sprites/GoalPicture.h"

namespace match {
namespace {

void sayOrder(std::string_view levelType) {
  constexpr struct {
    std::string_view levelType;
    Sounds::Key voice;
  } orders[] = {{"waffle", Sounds::CHURRO_1},
                {"decorating", Sounds::COLLECT_1},
                {"ingredient", Sounds::CHARMS_1},
                {"popsicle", Sounds::CORN_1}};
  // A level type that isn't in the table stays silent.
  for (const auto& order : orders) {
    if (order.levelType == levelType) Sounds::playVO(order.voice);
  }
}

}  // namespace

const rt::Class& PlayLevelElement::type() {
  using Me = PlayLevelElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.PlayLevelElement", LevelPopupElement::type())
          .fields<&Me::_playLevelTitle, &Me::_playLevelBodyTitle, &Me::_playLevelBodyText,
                  &Me::_playLevelProgressStar0, &Me::_playLevelProgressStar1, &Me::_playLevelProgressStar2,
                  &Me::_playLevelTypeImage, &Me::_mainImage, &Me::_wish, &Me::_goals, &Me::_sombreroPrizeIcon,
                  &Me::_boosters, &Me::_playButton, &Me::_videoLayout, &Me::_playButtonAdsRef>();
  return type;
}
RT_CLASS(PlayLevelElement)
USES_LAYOUT(PlayLevelElement, "PlayLevelPopUpLayout", "decorating", "ingredient", "waffle", "popsicle",
            "generic_exit")

void PlayLevelElement::init(bool refresh) {
  // Replaces the board's level before build(), which chooses the ordinary or hard look by it.
  _level = GameMainScreen::chosenLevel(Singleton::instance());
  build("PlayLevelLayout", treeLayout());
  showTitle(*_playLevelTitle);
  const std::string levelType = Board::getRealGameType(_level.get());
  if (!refresh) {
    sayOrder(levelType);
    // Set up on the first build only, or each refresh would add another timer. It keeps the prize
    // in step with a streak event that starts or ends while the popup is open.
    UiKit::instance().engine.timers.every(1, *this, [this] { showStreakPrize(); });
  }
  showOrder(levelType);
  showStars();
  showStreakPrize();
  if (_level) showBoosters(refresh);
  if (_level && UnlimitedBoosterTutorial::isDue(*_level)) tellOfFreeBoosters();
  // Comes after showBoosters(), which may have changed the button's scale; the bounce is given the
  // scale as it is now.
  Singleton::instance().viewServices()->toolkit->bounceDown(*_playButton, 0.1, 0, _playButton->scaleX(),
                                                            _playButton->scaleY());
}

// A present stands beside the play button, which makes room for it.
void PlayLevelElement::showBoosters(bool refresh) {
  const auto boosts = rt::make<PopUpBoosts>(*_level);
  _boosters->addChild(boosts);
  const rt::Ref<PregameVideo> present = PregameVideo::offer(*_level, *boosts, refresh);
  // Without a present the button keeps the place its layout gave it.
  if (!present) return;
  present->holdBack({_playButton});
  _videoLayout->addChild(present);
  // _playButtonAdsRef only marks the button's other place. Its x scale serves for both directions.
  _playButton->setPosition(_playButtonAdsRef->x(), _playButtonAdsRef->y());
  _playButton->setScale(_playButtonAdsRef->scaleX());
}

// Right above them.
void PlayLevelElement::tellOfFreeBoosters() {
  constexpr double WIDTH = 640, HEIGHT = 230;
  const auto tutorial = rt::make<UnlimitedBoosterTutorial>();
  // Centred on the boosters and ending at the upper edge of their slots: with _boosters at x 400
  // the tutorial starts at 400 - 320 = 80.
  tutorial->setPosition(_boosters->x() - WIDTH / 2, _boosters->y() - BoostSlot::HEIGHT / 2 - HEIGHT);
  _layoutSprite->addChild(tutorial);
}

void PlayLevelElement::showOrder(const std::string& levelType) {
  const TextManager texts;
  _playLevelBodyTitle->setText(texts.getText("objective_follows"));
  _playLevelBodyText->setText(texts.getText("playlevel_body_" + levelType));
  // The picture for a level without goals; showGoals() replaces it with the bubble when there are
  // some.
  _playLevelTypeImage->setTexture(_assetManager.getTexture("nexttohighscoreicon_" + levelType + "_start"));
  DisplayUtils::showOnly(*_mainImage, levelType);
  if (_level) showGoals();
}

// What is ordered, and how much of it. The friend thinks of the same things; without any, of sweets.
void PlayLevelElement::showGoals() {
  constexpr double MOST = 3, PICTURE = 96, ROOM = 190;
  const auto order = rt::make<ObjectivesDisplay>(*_level, 8);
  const std::vector<rt::Ref<RecipeObjective>>& tiles = order->objectives();
  // With nothing to count, the body text is centred on the place of the goals and the start
  // picture stays.
  if (tiles.empty()) return _playLevelBodyText->setY(_goals->y() - 0.5 * _playLevelBodyText->height());
  order->setPivot(order->width() / 2, order->height() / 2);
  _goals->addChild(order);

  _playLevelTypeImage->setTexture(_assetManager.getTexture("order_bubble"));
  // At most three goals are pictured, though the order itself shows them all. One is 96 in size at
  // 0, two are 95 at -47.5 and 47.5, three are about 63 at -63, 0 and 63.
  const double count = std::min<double>(static_cast<double>(tiles.size()), MOST);
  const double size = std::min(PICTURE, ROOM / count);
  for (int i = 0; i < count; ++i) {
    const rt::Ref<rt::DisplayObject> picture =
        GoalPicture::create(_assetManager, tiles[static_cast<size_t>(i)]->goal());
    // The pivot goes to the middle because the positions below are those of the pictures' centres.
    DisplayUtils::movePivotToCenter(*picture);
    DisplayUtils::resizeToFitBox(size, *picture);
    picture->setPosition((i - (count - 1) / 2) * ROOM / count, 0);
    _wish->addChild(picture);
  }
}

// What the level begins with, thanks to those won before it.
void PlayLevelElement::showStreakPrize() const {
  const GameQuestions& questions = Singleton::instance().questions();
  const bool isSideMap = questions.inEpicFiestaMap() || LevelDef::inGrulok();
  // Tiers above 3 show the picture for 3, so a tier of 5 counts as 3. On a side map or outside the
  // event the tier is 0, which hides the icon.
  const int tier = isSideMap || !questions.isStreakEventActive() ? 0 : std::min(questions.streakTier(), 3);
  _sombreroPrizeIcon->setVisible(tier > 0);
  DisplayUtils::showOnly(*_sombreroPrizeIcon, std::to_string(tier));
}

void PlayLevelElement::showStars() {
  showStars(stars());
}

void PlayLevelElement::showStars(int count) {
  // Star n shows when the count is above n: a count of 2 shows the first two.
  _playLevelProgressStar0->setVisible(count > 0);
  _playLevelProgressStar1->setVisible(count > 1);
  _playLevelProgressStar2->setVisible(count > 2);
}

// Whoever has won has a star.
int PlayLevelElement::stars() const {
  const User& user = *Singleton::instance().user();
  if (!_level || Singleton::instance().questions().inEpicFiestaMap() || LevelDef::inGrulok()) return 0;
  // Looked up by the user's current episode and game, not by _level.
  const int score = user.getLevelScore(user.currentEpisode(), user.currentGame());
  // A score below the first threshold still gives one star; no score gives none.
  return score > 0 ? std::max(1, _level->scoreThreshold(score)) : 0;
}

}  // namespace match
