/*
 * Turns an episode's or event's level definitions into buttons on its piece of the map and puts
 * chests, two markers and friends' pictures beside them. loadLevels fills _levels, and the other
 * methods work on that list, so it has to run before createLevelButtons. Chests and markers need
 * the buttons' levels, and populateFriends passes over levels without a button, so it belongs
 * after them. The state of a button is worked out from the player's progress, by one method for
 * numbered episodes and another for event maps. Markers and friends hang in containers outside the
 * piece and are therefore removed by hand.
 */
#include <algorithm>
#include <cmath>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/map/LevelFriendsDisplay.h"
#include "features/map/MapElement.h"
#include "features/map/MapUtil.h"
#include "features/profile/User.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/level/UserUtil.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// Between the buttons there has to be some road.
constexpr double BUTTON_SHARE = 0.9;
constexpr double COMPANION_LEAVES = 1.5;

User& user() {
  return *Singleton::instance().user();
}

const GameQuestions& questions() {
  return Singleton::instance().questions();
}

// Positions count from 0, while LevelDef::id is asked for games from 1: the first level lies in
// level_button_instance_0.
std::string slotOf(int position) {
  return rt::join("level_button_instance_", position);
}

}  // namespace

// What the player has made of a level.
struct MapElement::Progress {
  // The defaults describe a locked level. Both progress methods rely on that and leave the state
  // alone where nothing opens the level.
  LevelButton::State state = LevelButton::LOCKED;
  int score = 0, stars = 0;
  bool isNew = false;  // its stars are still to be shown
};

// An event map takes its episode number and its dictionary from the event; a name other than that
// of the fiesta leads to the Grulok ones.
void MapElement::loadLevels() {
  if (!isEvent()) LevelLoader::loadDefaultByEpisode(_episode);
  const bool isFiesta = _eventName == EPIC_FIESTA_EVENT;
  const int episode = !isEvent() ? _episode
                      : isFiesta ? questions().epicFiestaEvent()
                                 : questions().grulokEvent();
  const ModelManager::Name dictionary = !isEvent() ? ModelManager::LEVEL_DICTIONARY
                                        : isFiesta ? ModelManager::EVENT_DICTIONARY
                                                   : ModelManager::GRULOK_LEVEL_DICTIONARY;
  _levels.clear();
  // levelCount() grows with each push, so this asks for games 1, 2, 3 and so on until one isn't
  // found. A gap in the numbering would end the list there.
  while (rt::Ref<LevelDef> level = LevelDictionary::find(LevelDef::id(episode, levelCount() + 1), dictionary))
    _levels.push_back(std::move(level));
}

// ---- Buttons

void MapElement::createLevelButtons() {
  // Without a layout there are no slots to put buttons in. The flag stays false then, so a later
  // call can still make them.
  if (_areButtonsCreated || !_layout) return;
  _areButtonsCreated = true;
  for (int i = 0; i < levelCount(); ++i) addButton(i);
  if (isEvent()) return;
  addChests();
  placeMarkers();
}

// The scale is multiplied after initAssetWith has fitted the button to its slot; set earlier, the
// share would not refer to the fitted size.
void MapElement::addButton(int position) {
  const rt::Ref<LevelDef>& level = _levels[position];
  const Progress progress = isEvent() ? progressOnEventMap(*level) : progressOf(*level);
  const auto button = rt::make<LevelButton>(progress.state, level, progress.score, false,
                                            !isEvent() && level->hard(), false, progress.stars);
  button->parentElem = this;
  LayoutUtils::initAssetWith(slotOf(position), _layout.get(), *this, button);
  button->setScale(BUTTON_SHARE * button->scaleX());
  _levelButtons.emplace(level->id(), button);
  // The companion stands before them until it walks on.
  if (progress.isNew) button->animateStars(user().levelUpLevel.empty() ? 0 : COMPANION_LEAVES);
}

// With next at 4, levels 1 to 3 are played (unplayable in the fiesta), 4 is available and 5 stays
// locked. While the level-up to 4 is pending, 4 stays locked too and the stars of 3 count as new.
MapElement::Progress MapElement::progressOnEventMap(const LevelDef& level) const {
  const bool isFiesta = _eventName == EPIC_FIESTA_EVENT;
  const int next = isFiesta ? questions().epicFiestaLevel() : questions().grulokLevel();
  const rt::Value result = questions().eventMap(_eventName)["levels"][size_t(level.game - 1)];
  Progress progress{.score = result["score"].integer(),
                    .stars = result["stars"].integer(),
                    .isNew = level.game == next - 1 && !user().levelUpLevel.empty()};
  if (level.game < next) progress.state = isFiesta ? LevelButton::UNPLAYABLE : LevelButton::PLAYED;
  // The companion still has to come there.
  if (level.game == next && user().levelUpLevel != level.id()) progress.state = LevelButton::AVAILABLE;
  return progress;
}

// Not a pure query: it uses up the player's note of the previous best score, so a second call for
// the same level no longer reports new stars.
MapElement::Progress MapElement::progressOf(const LevelDef& level) const {
  User& player = user();
  if (!player.isLevelUnlocked(level.episode, level.game)) return {};
  Progress progress{.score = player.getLevelScore(level.episode, level.game),
                    .stars = player.getLevelStars(level.episode, level.game)};
  const bool isLast =
      level.episode == player.unlockedEpisodePure() && level.game == player.unlockedGamePure();
  const int firstTryWins = questions().firstFirstTryWinLevel();
  const bool showsFirstTryWins =
      GameConfig::SCORE_REMOVAL_ENABLED || (firstTryWins > 0 && level.numericId >= firstTryWins);
  // The level the player is just moving up to keeps the locked look, though it is open already;
  // its score and stars are passed on all the same.
  if (player.levelUpLevel == level.id()) return progress;
  // The furthest level counts as available until it has a score. Once won, it is treated like
  // those before it.
  if (isLast && progress.score == 0)
    progress.state = LevelButton::AVAILABLE;
  else if (showsFirstTryWins && Singleton::instance().gsUser()->getFirstTryWinLevel(
                                    UserUtil::indexFromEpisodeGame(level.episode, level.game)))
    progress.state = LevelButton::FIRST_TRY_WON;
  else
    progress.state = LevelButton::PLAYED;

  if (progress.state == LevelButton::PLAYED && player.previousBestScoreLevel == level.id()) {
    // Whoever has won has a star.
    const auto starsOf = [&level](int score) {
      return score > 0 ? std::max(1, level.scoreThreshold(score)) : 0;
    };
    // Stars are compared, not scores: from no score to a first win is 0 to at least 1 and
    // therefore new, while a better score within the same star count is not.
    progress.isNew = starsOf(progress.score) > starsOf(player.previousBestScore);
    player.previousBestScoreLevel.clear();
    player.previousBestScore = 0;
  }
  return progress;
}

void MapElement::resyncButtons() {
  for (const auto& [id, button] : _levelButtons) {
    const Progress progress = progressOf(button->levelDef());
    button->setState(progress.state, progress.score);
  }
}

LevelButton* MapElement::levelButton(int game) const {
  // Game 0 wraps round to the largest size_t and fails the range check below, so it gives null
  // like a game past the end.
  const size_t index = size_t(game) - 1;
  const auto found = index < _levels.size() ? _levelButtons.find(_levels[index]->id()) : _levelButtons.end();
  return found == _levelButtons.end() ? nullptr : found->second.get();
}

// Resetting _areButtonsCreated is what lets createLevelButtons build them anew. The levels
// themselves stay in memory.
void MapElement::disposeButtons() {
  for (const auto& [id, button] : _levelButtons) button->removeFromParent(true);
  _levelButtons.clear();
  _areButtonsCreated = _isLandTold = false;
}

// ---- Events on the road

// Where the player will be who has won enough for each chest.
std::vector<int> MapElement::chestLevels(const rt::Value& race) const {
  std::vector<int> levels;
  const int unlocked = user().unlockedLevelIdPure();
  if (unlocked <= 0) return levels;
  // With level 100 unlocked, 3 wins so far and tiers of 5 and 10, the chests belong to levels 102
  // and 107. The order of the tiers is kept, because addChests uses the index as the tier.
  for (const rt::Value& tier : race["tiers"].items())
    levels.push_back(unlocked + tier.integer() - race["won"].integer());
  return levels;
}

void MapElement::addChests() {
  const rt::Value race = questions().levelProgression();
  const std::vector<int> levels = chestLevels(race);
  const int awarded = race["awarded"].integer();
  for (int tier = 0; tier < static_cast<int>(levels.size()); ++tier) {
    const bool isLast = tier == awarded;
    // With awarded at 1, tier 0 is skipped, tier 1 gets its chest only while the awarding goes on,
    // and tier 2 is shown.
    if (tier < awarded || (isLast && !race["isAwarding"])) continue;
    for (const auto& [id, button] : _levelButtons) {
      const rt::Value& look = race["chests"][size_t(tier)];
      // The one that was reached leaves when its level opens, and comes to none that is open already.
      const bool isPassed = isLast && button->state() != LevelButton::LOCKED;
      if (button->levelDef().numericId == levels[tier] && !isPassed)
        button->addChest(tier, look.isNone() ? -1 : look.integer(), isLast);
    }
  }
}

// The band moves on from chests, the bandit back from both.
void MapElement::placeMarkers() {
  const std::vector<int> chests = chestLevels(questions().levelProgression());
  const auto hasChest = [&](int level) {
    return std::find(chests.begin(), chests.end(), level) != chests.end();
  };
  // With chests at 102 and 103, a band at 102 moves to 104. A bandit at 104 then steps back past
  // the band and both chests to 101. The band has to be settled first, since the bandit avoids its
  // new place. A band at 0 isn't moved, and the bandit stops at level 1.
  const int band = questions().mariachiLevel(), bandit = questions().banditoLevel();
  int bandPlace = band;
  while (band > 0 && hasChest(bandPlace)) ++bandPlace;
  if (bandPlace != band) questions().moveMariachis(bandPlace);
  int banditPlace = bandit;
  while (banditPlace > 1 && (banditPlace == bandPlace || hasChest(banditPlace))) --banditPlace;
  if (banditPlace != bandit) questions().moveBandito(banditPlace);

  constexpr double middle = LevelButton::WIDTH / 2.0, foot = LevelButton::HEIGHT / 2.0;
  placeMarker(_bandMarker, Layouts::MARIACHIS_MAP_LAYOUT, bandPlace, {middle - 35, foot - 20});
  placeMarker(_banditMarker, Layouts::WANTED_BANDITOS_MAP_LAYOUT, banditPlace, {50, foot});
  // No marker means that his level lies in another piece or that there is no screen. The lines
  // below use both the marker and the screen.
  if (!_banditMarker) return;
  DisplayUtils::showOnly(*_banditMarker, questions().currentBandito());
  _banditMarker->setTouchable(false);
  // The side panel would hide him: then he stands on the other side of the stop.
  constexpr double PANEL = 76;
  // The bounds are in the space of the map, so x() is taken off to measure from the left edge of
  // this piece. Past 640 - 76 = 564 he is mirrored.
  const double rightEdge = _banditMarker->bounds(&_mapScreen->mapContainer()).right() - x();
  if (GameConfig::SOCIAL_PANEL_ENABLED && rightEdge > MAP_PIECE_WIDTH - PANEL) _banditMarker->setScaleX(-1);
  UiKit::instance().bus.on<&MapElement::removeBanditMarker>(NotificationType::BANDITO_EVENT_END, *this);
}

// The old marker goes first in any case, so the field ends up null when the level isn't among
// those of this piece.
void MapElement::placeMarker(rt::Ref<rt::Container>& marker, std::string_view layout, int numericId,
                             rt::Point offset) {
  if (marker) std::exchange(marker, nullptr)->removeFromParent(true);
  const auto level = std::find_if(_levels.begin(), _levels.end(),
                                  [&](const auto& each) { return each->numericId == numericId; });
  if (level == _levels.end() || !_mapScreen) return;
  marker = MapUtil::addLayoutToButton(layout, (*level)->game, _episode, _mapScreen->mapContainer(), offset.x,
                                      offset.y);
  UiKit::instance().bus.on<&MapElement::onMapReady>(NotificationType::MAP_READY, *this);
}

// Unsubscribes first, so one registration is answered once. Adding a marker again to the parent it
// already has renews its place among the children there.
void MapElement::onMapReady() {
  UiKit::instance().bus.off<&MapElement::onMapReady>(NotificationType::MAP_READY, *this);
  for (const rt::Ref<rt::Container>& marker : {_bandMarker, _banditMarker}) {
    if (marker && marker->parent()) marker->parent()->addChild(marker);
  }
}

void MapElement::removeBanditMarker() {
  if (_banditMarker) std::exchange(_banditMarker, nullptr)->removeFromParent(true);
}

// ---- Friends

bool MapElement::shouldPlaceFakeFriends() {
  return FakeFriends || (FakeFriendsNum > 0 && user().hasLevel(FakeFriendsEpisode, FakeFriendsGame));
}

rt::Value MapElement::fakeFriendsAt(const LevelDef& level) {
  constexpr double CROWDED = 0.2;
  const bool isChosen = level.episode == FakeFriendsEpisode && level.game == FakeFriendsGame;
  int count = isChosen ? FakeFriendsNum : 0;
  // The chosen level keeps its own count if that isn't 0. Elsewhere FakeFriends gives one or two
  // with equal chance, on about every fifth level when pared down.
  if (count == 0 && FakeFriends && (!FakeFriendsParedDown || MathUtil::random() < CROWDED))
    count = MathUtil::random() < 0.5 ? 1 : 2;
  rt::Value friends = rt::Value::list();
  while (count-- > 0) friends.push(rt::Value::object({{"photoUrl", ""}}));
  return friends;
}

void MapElement::populateFriends() {
  // Old pictures have to go before new ones are placed, because placeBeside keeps its distance
  // from whatever is in _friends.
  for (const auto& friends : std::exchange(_friends, {})) friends->removeFromParent(true);
  const bool areFake = shouldPlaceFakeFriends();
  for (int i = 0; i < levelCount(); ++i) {
    const LevelDef& level = *_levels[i];
    if (!levelButton(level.game)) continue;
    // The answer may come after the piece is gone, hence the weak reference. An empty list leaves
    // the level without a picture.
    const auto show = [element = rt::Weak<MapElement>(this), i](const rt::Value& friends) {
      if (element && friends.size() > 0) element->placeFriends(i, friends);
    };
    areFake ? show(fakeFriendsAt(level)) : questions().friendsOnLevel(level.id(), show);
  }
}

void MapElement::placeFriends(int position, const rt::Value& friends) {
  // Large enough to be known on a phone.
  constexpr double SIZE = 62;
  const auto display = rt::make<LevelFriendsDisplay>(friends);
  display->setScale(SIZE / display->height());
  // Found before the display joins _friends; otherwise it would be measured against itself.
  const rt::Point place = placeBeside(*levelButton(_levels[position]->game), SIZE, friends.size() > 1);
  display->setVisible(_bgVisible);
  // Above every land, but below the companion.
  rt::Container* map = parent() ? parent()->parent() : nullptr;
  auto* layer = map ? map->child<rt::Container>("fbContainer") : nullptr;
  if (!layer) return;
  _friends.push_back(display);
  // The layer belongs to the map and not to the piece, so the offset of the piece is added. Index
  // 0 puts it behind those placed earlier.
  display->setPosition(x() + place.x, y() + place.y);
  layer->addChildAt(display, 0);
}

// Where the road and others leave room for a face, which must stay on the map when it's spread out.
rt::Point MapElement::placeBeside(const LevelButton& level, double size, bool areSeveral) const {
  constexpr rt::Point OFFSETS[] = {{72, 6}, {-72, 6}, {58, 54}, {-58, 54}, {66, -42}, {-66, -42}};
  constexpr double ROOM = 72;
  // Stays the answer when no offset fits: the face then lies on the level itself.
  rt::Point best{level.x(), level.y()};
  double mostRoom = 0;
  const double panel = GameConfig::SOCIAL_PANEL_ENABLED ? 45 : 0;
  // One face of 62 without the panel may stand as far right as 578, several as far as 516; the
  // panel takes 45 more. At x 540 the first offset gives 612 and is refused, the second gives 468
  // and fits.
  const double widest = MAP_PIECE_WIDTH - panel - (areSeveral ? 2 : 1) * size;
  for (const rt::Point& offset : OFFSETS) {
    const rt::Point place{level.x() + offset.x, level.y() + offset.y};
    if (place.x < size || place.x > widest) continue;
    // Room beyond 72 doesn't count. As a later place must be strictly better, the first offset
    // with that much room wins, so the order of OFFSETS is an order of preference.
    double room = ROOM;
    for (const auto& [id, other] : _levelButtons)
      if (other.get() != &level)
        room = std::min(room, std::hypot(other->x() - place.x, other->y() - place.y));
    // Friends are positioned in the space of the map, buttons in that of the piece; x() and y()
    // bring both together.
    for (const auto& other : _friends)
      room = std::min(room, std::hypot(other->x() - x() - place.x, other->y() - y() - place.y));
    if (room <= mostRoom) continue;
    mostRoom = room;
    best = place;
  }
  return best;
}

}  // namespace match
