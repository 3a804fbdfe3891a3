/*
 * Turns a booster's id into an object, holds it as the current one and ends it when it reports
 * back. A command leads to start(), which looks up the maker, listens to the new booster and
 * executes it. Completion is announced and tracked before the booster is dropped, while cancel()
 * drops it without a word on its use. Both ways end in setCurrent(), which tells the bus of the
 * change.
 */
#include "controller/boosters/BoosterManager.h"

#include <algorithm>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "model/types/BoosterType.h"

namespace match {

// These declare functions, not variables, since BoosterMaker is a function type. BOARD_BOOSTER
// defines each beside its class, so the classes themselves needn't be known here.
BoosterMaker makeSingleBlockBreakerBooster, makeRowBreakerBooster, makeColumnBreakerBooster,
    makeColorBreakerBooster, makeSwapAnywhereBooster, makeWhipBooster, makePlusExtraMovesBooster,
    makePlusExtraCandleMovesBooster, makeBonusDetonator, makeShuffleBooster;

namespace {

// A new booster needs a row here and a declaration above; an id without a row is ignored by
// start().
constexpr struct {
  std::string_view id;
  BoosterMaker* make;
} BOOSTERS[] = {{BoosterType::SINGLE_BLOCK_BREAKER, makeSingleBlockBreakerBooster},
                {BoosterType::ROW_BREAKER, makeRowBreakerBooster},
                {BoosterType::COLUMN_BREAKER, makeColumnBreakerBooster},
                {BoosterType::COLOR_BREAKER, makeColorBreakerBooster},
                {BoosterType::SWAP_ANYWHERE, makeSwapAnywhereBooster},
                {BoosterType::WHIP_BREAKER, makeWhipBooster},
                {BoosterType::PLUS_EXTRA_MOVES, makePlusExtraMovesBooster},
                {BoosterType::PLUS_EXTRA_CANDLE_MOVES, makePlusExtraCandleMovesBooster},
                {BoosterType::BONUS_DETONATOR, makeBonusDetonator},
                {BoosterType::SHUFFLE_BOOSTER, makeShuffleBooster}};

const auto* rowOf(std::string_view id) {
  const auto* row =
      std::find_if(std::begin(BOOSTERS), std::end(BOOSTERS), [&](const auto& each) { return each.id == id; });
  return row == std::end(BOOSTERS) ? nullptr : row;
}

}  // namespace

BoosterManager::BoosterManager(ViewServices& services, Board& board, MetaGame& game, rt::Container& container)
    : _services(services), _board(board), _game(game), _gestures(rt::make<GestureManager>(container)) {}

void BoosterManager::onCreated() {
  rt::Object::onCreated();
  GameCommandDispatcher& commands = GameCommandDispatcher::instance();
  commands.on<&BoosterManager::onStart>(NotificationType::BOOSTER, *this);
  commands.on<&BoosterManager::cancel>(NotificationType::CANCEL_BOOSTER, *this);
  for (const NotificationType::Name event : {NotificationType::START_GAME, NotificationType::COMPLETE_GAME})
    _services.bus.on<&BoosterManager::cancel>(event, *this);
  // However a level is left.
  _board.events.on<&BoosterManager::cancel>(BoardEventType::RESET, *this);
}

void BoosterManager::onDispose() {
  // The booster works with a reference to the gestures, so it has to end before they do.
  cancel();
  _gestures->dispose();
  rt::Object::onDispose();
}

void BoosterManager::onStart(rt::Event& event) {
  const std::string& type = static_cast<GameCommandEvent&>(event).command.param["type"].text();
  // A command that names no type means the single block breaker.
  start(type.empty() ? BoosterType::SINGLE_BLOCK_BREAKER : type);
}

void BoosterManager::start(std::string_view boosterType) {
  const auto* row = rowOf(boosterType);
  // The one in hand stays: a second request is dropped, not queued.
  if (_current || !row) return;
  const rt::Ref<AbstractBooster> booster = row->make({_services, _board, *_gestures}, row->id);
  // Both listeners must be there before execute(), as some boosters complete or cancel within that
  // very call.
  booster->on<&BoosterManager::onComplete>(AbstractBooster::COMPLETE, *this);
  booster->on<&BoosterManager::onCancel>(AbstractBooster::CANCEL, *this);
  setCurrent(booster);
  // Listeners to the change may already have cancelled this booster or put another in its place;
  // then it must not run. The local reference keeps it alive during execute().
  if (_current == booster) booster->execute();
}

// Those who count it hear first, then those who waited for its end.
void BoosterManager::onComplete() {
  // Copied, because a listener to the events below may cancel the booster and leave _current
  // empty.
  const std::string type = _current->type;
  _services.bus.dispatchEventWith(NotificationType::BOOSTER_USED, false, type);
  _services.bus.dispatchEventWith(NotificationType::BOOSTER_USED_TWO, false, type);
  _game.trackBooster(type);
  cancel();
}

void BoosterManager::onCancel() {
  _services.bus.dispatchEventWith(NotificationType::BOOSTER_CANCELLED, false, _current->type);
  cancel();
}

void BoosterManager::cancel() {
  // The local reference holds the booster until it is disposed and replaced. With none in hand
  // nothing happens, and no change is announced.
  if (const rt::Ref<AbstractBooster> booster = _current) {
    booster->dispose();
    setCurrent(nullptr);
  }
}

void BoosterManager::setCurrent(rt::Ref<AbstractBooster> booster) {
  _current = std::move(booster);
  _services.bus.dispatchEventWith(NotificationType::CURRENT_BOOSTER_CHANGE);
}

}  // namespace match
