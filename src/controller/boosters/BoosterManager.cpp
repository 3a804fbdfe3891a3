#include "controller/boosters/BoosterManager.h"

#include <algorithm>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "model/types/BoosterType.h"

namespace match {

class SingleBlockBreakerBooster;
class RowBreakerBooster;
class ColumnBreakerBooster;
class ColorBreakerBooster;
class SwapAnywhereBooster;
class WhipBooster;
class PlusExtraMovesBooster;
class PlusExtraCandleMovesBooster;
class BonusDetonator;
class ShuffleBooster;

namespace {

constexpr struct {
  std::string_view id;
  rt::Ref<AbstractBooster> (*make)(const AbstractBooster::Tools& tools, std::string_view id);
} BOOSTERS[] = {{BoosterType::SINGLE_BLOCK_BREAKER, makeBooster<SingleBlockBreakerBooster>},
                {BoosterType::ROW_BREAKER, makeBooster<RowBreakerBooster>},
                {BoosterType::COLUMN_BREAKER, makeBooster<ColumnBreakerBooster>},
                {BoosterType::COLOR_BREAKER, makeBooster<ColorBreakerBooster>},
                {BoosterType::SWAP_ANYWHERE, makeBooster<SwapAnywhereBooster>},
                {BoosterType::WHIP_BREAKER, makeBooster<WhipBooster>},
                {BoosterType::PLUS_EXTRA_MOVES, makeBooster<PlusExtraMovesBooster>},
                {BoosterType::PLUS_EXTRA_CANDLE_MOVES, makeBooster<PlusExtraCandleMovesBooster>},
                {BoosterType::BONUS_DETONATOR, makeBooster<BonusDetonator>},
                {BoosterType::SHUFFLE_BOOSTER, makeBooster<ShuffleBooster>}};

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
  cancel();
  _gestures->dispose();
  rt::Object::onDispose();
}

void BoosterManager::onStart(rt::Event& event) {
  const std::string& type = static_cast<GameCommandEvent&>(event).command.param["type"].text();
  start(type.empty() ? BoosterType::SINGLE_BLOCK_BREAKER : type);
}

void BoosterManager::start(std::string_view boosterType) {
  const auto* row = rowOf(boosterType);
  if (_current || !row) return;
  const rt::Ref<AbstractBooster> booster = row->make({_services, _board, *_gestures}, row->id);
  booster->on<&BoosterManager::onComplete>(AbstractBooster::COMPLETE, *this);
  booster->on<&BoosterManager::onCancel>(AbstractBooster::CANCEL, *this);
  setCurrent(booster);
  if (_current == booster) booster->execute();
}

// Those who count it hear first, then those who waited for its end.
void BoosterManager::onComplete() {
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
