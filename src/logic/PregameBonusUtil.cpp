#include "logic/PregameBonusUtil.h"

#include <array>
#include <functional>

#include "app/NotificationType.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/MetaGame.h"

namespace match {
namespace {

using Boosters = std::vector<MatchManager::Booster>;
using Pieces = std::vector<rt::Ref<GameObject>>;

constexpr double DELAY_INTERVAL = 0.2;
// From a companion's last landing until it has left the board.
constexpr double FAREWELL = 1.95;
constexpr NotificationType::Name NEXT = NotificationType::PREGAME_START_NEXT_BOOSTERS;

// The steps of one placement. Each ends by sending NEXT, as the medal and whoever else takes part do.
class Placement : public rt::Object {
 public:
  Placement(Board& board, const Boosters& boosters) : _board(board) {
    Boosters ordinary, streak, costume;
    for (const MatchManager::Booster& booster : boosters) {
      const bool isCostume =
          booster.source == "chef" || booster.source == "pomociwave" || booster.source == "missterypomo";
      (booster.source == "sombreroBonusEvent" ? streak : isCostume ? costume : ordinary).push_back(booster);
    }
    _steps.push_back([this, ordinary, pieces = select(ordinary)] { flyAll(ordinary, pieces); });
    if (!board.game().inEpicFiestaMap() && !LevelDef::inGrulok()) addHops("sombrero", streak);
    addHops("chef", costume);
    // The medal comes with the level, and not again with a gift in the middle of it.
    if (board.rules().playing()) return;
    _steps.push_back([this] {
      const bool hasMedal =
          _board.game().applyMedal(_board, [&board = _board] { board.bus().dispatchEventWith(NEXT); });
      if (!hasMedal) next();
    });
  }

  void start() {
    _board.bus().on<&Placement::next>(NEXT, *this);
    _board.bus().dispatchEventWith(NEXT);
  }

 private:
  Pieces select(const Boosters& boosters) { return PregameBonusUtil::selectObjects(_board, boosters.size()); }

  void addHops(std::string_view who, const Boosters& boosters) {
    if (boosters.empty()) return;
    _steps.push_back([this, who, boosters, pieces = select(boosters)] {
      _board.presenter().delayedCall(DELAY_INTERVAL, *this, [this, who, boosters, pieces] {
        // A costume's gift can come in the middle of a level: the player waits for it too.
        if (_board.rules().playing()) _board.rules().setGameState(GameState::PLACING_BOOSTERS);
        hop(who, boosters, pieces, 0);
      });
    });
  }

  void next() {
    const rt::Ref<Placement> keep(this);
    if (_step < _steps.size()) return _steps[_step++]();
    _stepsDone = true;
    finish();
  }

  // All set off before the next step begins, which doesn't wait for them to land.
  void flyAll(const Boosters& boosters, const Pieces& pieces) {
    _flying = pieces.size();
    for (size_t i = 0; i < pieces.size(); ++i) {
      _board.presenter().delayedCall(DELAY_INTERVAL * static_cast<double>(i + 1), *this,
                                     [this, piece = pieces[i], type = boosters[i].type] {
                                       _board.presenter().playSound("sound_piece_flying");
                                       _board.presenter().flyStar(*piece, landing(piece, type));
                                     });
    }
    _board.presenter().delayedCall(DELAY_INTERVAL * static_cast<double>(pieces.size() + 1), *this,
                                   [this] { _board.bus().dispatchEventWith(NEXT); });
  }

  std::function<void()> landing(const rt::Ref<GameObject>& piece, GameObjectType type) {
    return [placement = rt::Weak<Placement>(this), piece, type] {
      const rt::Ref<Placement> keep(placement.get());
      if (!keep) return;
      keep->place(piece, type);
      --keep->_flying;
      keep->finish();
    };
  }

  void hop(std::string_view who, const Boosters& boosters, const Pieces& pieces, size_t i) {
    if (i >= pieces.size()) {
      return _board.presenter().delayedCall(i > 0 ? FAREWELL : 0, *this,
                                            [this] { _board.bus().dispatchEventWith(NEXT); });
    }
    _board.presenter().hop(who, *pieces[i],
                           [placement = rt::Weak<Placement>(this), who, boosters, pieces, i] {
                             const rt::Ref<Placement> keep(placement.get());
                             if (!keep) return;
                             keep->place(pieces[i], boosters[i].type);
                             keep->hop(who, boosters, pieces, i + 1);
                           });
  }

  // Another piece takes the booster when its own has gone meanwhile.
  void place(rt::Ref<GameObject> piece, GameObjectType type) {
    _board.presenter().playSound("sound_piece_landing");
    if (piece->isDisposed() || piece->type() != GameObjectType::MATCH_OBJECT) {
      const Pieces others = PregameBonusUtil::selectObjects(_board, 1);
      if (others.empty()) return;
      piece = others.front();
    }
    ObjectBreakerUtil::morphObjectTo(piece.get(),
                                     std::array{PregameBonusUtil::getBoosterType(type, _board.random())});
  }

  void finish() {
    if (!_stepsDone || _flying > 0) return;
    _board.bus().off<&Placement::next>(NEXT, *this);
    _board.presenter().playVoice("pomo_happy_3");
    _board.bus().dispatchEventWith(NotificationType::DISPATCH_MISSTERYPOMO_EXPLODE);
    // The level may have been decided meanwhile.
    if (_board.rules().placingBooster()) _board.rules().setGameState(GameState::GAME_PLAYING);
    _board.placement = nullptr;
  }

  Board& _board;
  std::vector<std::function<void()>> _steps;
  size_t _step = 0;
  size_t _flying = 0;
  bool _stepsDone = false;
};

}  // namespace

void PregameBonusUtil::spawn(const std::vector<MatchManager::Booster>& boosters, Board& board) {
  auto placement = rt::make<Placement>(board, boosters);
  board.placement = placement;
  placement->start();
}

GameObjectType PregameBonusUtil::getBoosterType(GameObjectType booster, RandomUtil& random) {
  if (booster == GameObjectType::GENERIC_BOMB_BREAKER) return GameObjectType::BOMB_BREAKER;
  if (booster != GameObjectType::LINE_BREAKER) return booster;
  return random.nextNumber() < 0.5 ? GameObjectType::COLUMN_BREAKER : GameObjectType::ROW_BREAKER;
}

std::vector<rt::Ref<GameObject>> PregameBonusUtil::selectObjects(Board& board, size_t count) {
  Pieces pieces;
  if (count == 0) return pieces;
  for (const rt::Ref<GameObject>& piece : board.objects()) {
    if (piece && piece->type() == GameObjectType::MATCH_OBJECT && !piece->modifier()) pieces.push_back(piece);
  }
  board.random().shuffle(pieces);
  if (pieces.size() > count) pieces.resize(count);
  return pieces;
}

}  // namespace match
