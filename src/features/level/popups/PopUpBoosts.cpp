#include "features/level/popups/PopUpBoosts.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/level/BoosterPlaces.h"
#include "features/profile/User.h"
#include "model/types/BoosterType.h"
#include "view/ViewServices.h"

namespace match {
namespace {

constexpr std::string_view PREGAME_BOOSTER = "pregame_booster", NAME = "popup_boostSlot_instance_";
constexpr std::string_view MEDAL = BoosterType::MEDAL_OF_EVERLASTING_LIFE;
// From the left; others stand before them.
constexpr std::string_view BOOST_POSITION_PRIORITY[] = {BoosterType::RAINBOW, BoosterType::PLUS_EXTRA_MOVES,
                                                        BoosterType::GENERIC_BOMB_BREAKER, MEDAL};

int placeOf(std::string_view boost) {
  const auto* found =
      std::find(std::begin(BOOST_POSITION_PRIORITY), std::end(BOOST_POSITION_PRIORITY), boost);
  return found == std::end(BOOST_POSITION_PRIORITY)
             ? -1
             : static_cast<int>(found - std::begin(BOOST_POSITION_PRIORITY));
}

Singleton& game() {
  return Singleton::instance();
}

bool isFree(std::string_view boost) {
  return game().questions().isBoosterUnlimited(boost);
}

}  // namespace

PopUpBoosts::PopUpBoosts(const LevelDef& level) : _board(game().gameController()->board()), _level(level) {}

void PopUpBoosts::onCreated() {
  rt::Container::onCreated();
  setName("PopUpBoosts");
  const GameQuestions& questions = game().questions();
  std::vector<std::string> boosts;
  for (const rt::Value& boost : _level.pregame_boosters.items()) boosts.push_back(boost.text());
  if (questions.isMedalOffered(_level.numericId)) {
    boosts.emplace_back(MEDAL);
    game().user()->addSeenStorableBooster(MEDAL);
  }
  std::stable_sort(boosts.begin(), boosts.end(), [](const std::string& one, const std::string& other) {
    return placeOf(one) < placeOf(other);
  });
  // Numbered from the right.
  for (size_t left = boosts.size(); const std::string& boost : boosts) {
    --left;
    const bool isMedal = boost == MEDAL;
    addSlot(boost, isMedal ? boost : rt::join(NAME, left),
            isMedal && questions.isMedalLocked(_level.numericId));
  }
  for (size_t left = MAX_BOOST_SLOTS - std::min(MAX_BOOST_SLOTS, boosts.size()); left > 0; --left) {
    addSlot(BoostSlot::DEFAULT_BOOST, rt::join(NAME, left - 1), true).closedHint =
        [&level = _level, place = MAX_BOOST_SLOTS - left] { return BoosterPlaces::closedHint(level, place); };
  }
  lineUp();
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    if (isFree(slot->boost()) && getBoardPregameBoostIndex(slot->boost()) < 0)
      toggleBoostSelected(slot->boost());
  }
  update();
  rt::EventDispatcher& bus = game().bus();
  bus.on<&PopUpBoosts::update>(NotificationType::BOOSTERS_CHANGE, *this);
  bus.on<&PopUpBoosts::onBought>(NotificationType::STORE_BUY, *this);
  bus.on<&PopUpBoosts::onFreeTimeOver>(NotificationType::RETURN_TO_LIMITED_BOOSTER_LOGIC, *this);
}

BoostSlot& PopUpBoosts::addSlot(std::string_view boost, const std::string& name, bool isLocked) {
  const auto slot = rt::make<BoostSlot>(BoostSlot::PREGAME_BOOSTERS,
                                        std::string(isLocked ? BoostSlot::DEFAULT_BOOST : boost), 0,
                                        isLocked ? BoostSlot::Mode::LOCKED : BoostSlot::Mode::NORMAL, true);
  slot->setName(name);
  slot->setPivot(BoostSlot::WIDTH / 2, BoostSlot::HEIGHT / 2);
  slot->on<&PopUpBoosts::onTap>("triggered", *this);
  _boostSlots.push_back(slot);
  addChild(slot);
  return *slot;
}

void PopUpBoosts::lineUp() {
  const double step = BoostSlot::WIDTH + GAP_PIXELS;
  double x = -step * (static_cast<double>(_boostSlots.size()) - 1) / 2;
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    slot->setX(x);
    x += step;
  }
}

void PopUpBoosts::onTap(rt::Event& event) {
  const std::string boost = static_cast<const BoostSlot*>(event.currentTarget())->boost();
  // It comes along anyway.
  if (isFree(boost)) return;
  const GameQuestions& questions = game().questions();
  if (boost == MEDAL) {
    questions.tapMedal();
  } else if (questions.pregameBoosters()[boost].integer() <= 0) {
    if (const rt::Value item = questions.itemForSale(PREGAME_BOOSTER, boost))
      game().bus().dispatchEventWith("purchase_item", false, item);
    return;
  } else {
    toggleBoostSelected(boost);
  }
  update();
}

int PopUpBoosts::getBoardPregameBoostIndex(std::string_view type) const {
  const std::vector<rt::Value>& chosen = _board.pregameBoosters;
  const auto found = std::find_if(chosen.begin(), chosen.end(),
                                  [&](const rt::Value& booster) { return booster["type"].text() == type; });
  return found == chosen.end() ? -1 : static_cast<int>(found - chosen.begin());
}

bool PopUpBoosts::isWon(std::string_view boost) const {
  const int index = getBoardPregameBoostIndex(boost);
  return index >= 0 && _board.pregameBoosters[static_cast<size_t>(index)]["reward"];
}

void PopUpBoosts::toggleBoostSelected(std::string_view boost) {
  std::vector<rt::Value>& chosen = _board.pregameBoosters;
  const int index = getBoardPregameBoostIndex(boost);
  if (index < 0) {
    chosen.push_back(rt::Value::object({{"type", boost}}));
  } else {
    chosen.erase(chosen.begin() + index);
  }
  game().bus().dispatchEventWith(index < 0 ? NotificationType::BOOSTER_SELECTED
                                           : NotificationType::BOOSTER_UNSELECTED);
}

void PopUpBoosts::update() {
  const GameQuestions& questions = game().questions();
  const rt::Value owned = questions.pregameBoosters();
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    if (!slot->isEnabled()) continue;
    const std::string& boost = slot->boost();
    if (boost != MEDAL) slot->setCount(owned[boost].integer());
    slot->setSelected(boost == MEDAL ? questions.isMedalWorn() : getBoardPregameBoostIndex(boost) >= 0);
    slot->setForceSelected(isWon(boost));
  }
}

// By itself, not in a pack: it's for this level, whichever row the player has tapped it in.
void PopUpBoosts::onBought(rt::Event& event) {
  const std::string& boost = event.data()["name"].text();
  const bool isHere =
      event.data()["type"] == PREGAME_BOOSTER &&
      std::ranges::any_of(_boostSlots, [&](const auto& slot) { return slot->boost() == boost; });
  if (isHere && getBoardPregameBoostIndex(boost) < 0) toggleBoostSelected(boost);
  update();
}

// It would cost one now, and nobody has asked the player.
void PopUpBoosts::onFreeTimeOver(rt::Event& event) {
  const std::string boost = event.data().text();
  if (getBoardPregameBoostIndex(boost) >= 0 && !isWon(boost)) toggleBoostSelected(boost);
  update();
}

void PopUpBoosts::rewardSelectBoost(std::string_view boost, std::string_view origin) {
  if (boost.empty()) return;
  const char* map = game().questions().inEpicFiestaMap() ? "epicFiesta" : "mainMap";
  const bool isForThisLevel =
      ModelManager::instance().data(ModelManager::ADS_PGB_CONFIG)[map]["MustPlayLevel"].integer() == 1;
  if (!isForThisLevel) game().userBoostersManager()->addBooster(PREGAME_BOOSTER, boost, 1, true);
  if (getBoardPregameBoostIndex(boost) < 0) toggleBoostSelected(boost);
  if (isForThisLevel) {
    rt::Value& chosen = _board.pregameBoosters[static_cast<size_t>(getBoardPregameBoostIndex(boost))];
    chosen.set("reward", true);
    chosen.set("rewardOrigin", origin);
  }
  update();
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    if (slot->boost() == boost) celebrate(*slot);
  }
}

void PopUpBoosts::celebrate(BoostSlot& slot) {
  slot.doRewardAnimation();
  constexpr rt::ParticleSettings::Color COLORS[] = {
      {1, 0, 1, 0.8}, {1, 0, 0, 0.8}, {1, 1, 0, 0.8}, {0, 1, 0, 0.8}, {0, 0, 1, 0.8}};
  for (const auto& color : COLORS) {
    game().viewServices()->toolkit->addParticleEffect(
        *this, {.color = color,
                .place = {slot.x(), slot.y()},
                .spread = {BoostSlot::WIDTH / 2, BoostSlot::HEIGHT / 2},
                .startSize = 15,
                .endSize = 0,
                .speed = 180});
  }
}

}  // namespace match
