/*
 * Keeps its way as text in its data, where onMade() settles it, onMoveDone() turns it, and id()
 * and charge() read it. doExplode() only sounds and refreshes the look until explodeCount reaches
 * explodeNum, then calls charge(). That has the line broken at once, while the bull's own
 * explosion waits for the end of its run.
 */
#include <algorithm>

#include "logic/ObjectBreakerUtil.h"

namespace match {

// A bull that turns on with each move. With the third hit it charges the way that it looks, and breaks all
// that it runs into.
class DirectionBreakerBombObject : public GameObject {
 public:
  DirectionBreakerBombObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeNum = 3;
  }

  void onMade(const ObjectRecord&) override {
    // Level makers leave it to chance.
    if (!board().isGameBoard()) return;
    constexpr Direction WAYS[] = {Direction::N, Direction::NE, Direction::E, Direction::SE,
                                  Direction::S, Direction::SW, Direction::W, Direction::NW};
    const std::string& given = data().text();
    Direction way = direction(given);
    if (given == "Random" || given == "random") way = WAYS[board().random().select(std::size(WAYS))];
    // Text that names no direction becomes N, so that later reads find a real one.
    setData(toText(way == Direction::NONE ? Direction::N : way));
    board().events.on<&DirectionBreakerBombObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE, *this);
  }
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  void onSwapBeside(GameObject& gone) override { explodeBeside(gone); }
  std::string_view id() const override {
    constexpr const char* NAMES[][3] = {{"straight_0", "straight_1", "straight_2"},
                                        {"diagonal_0", "diagonal_1", "diagonal_2"}};
    const Direction way = direction(data().text());
    // A diagonal way has a step on both axes and so takes the second row: NE after one hit gives
    // "diagonal_1".
    return NAMES[stepX(way) && stepY(way)][std::clamp(explodeCount, 0, 2)];
  }

 protected:
  void doExplode() override {
    constexpr const char* SOUNDS[] = {"sfx_bull_hit_01", "sfx_bull_hit_02", "sfx_bull_hit_03"};
    // The count has this hit in it already, so the first one plays index 0.
    board().presenter().playSound(SOUNDS[std::clamp(explodeCount - 1, 0, 2)]);
    if (explodeCount >= explodeNum) return charge();
    board().presenter().changed(*this);
    board().presenter().queueEmpty();
  }

 private:
  void onMoveDone() {
    setData(toText(getNextClockwiseDirection(direction(data().text()))));
    board().presenter().changed(*this);
  }

  void charge() {
    constexpr double PACE = 0.09;
    auto isBlocked = [this](int x, int y, bool) { return stops(x, y); };
    const auto end = ObjectBreakerUtil::breakInDirectionEndWithBomb(*this, direction(data().text()), 1, false,
                                                                    isBlocked, "smokeExplodeEffect");
    // The longer axis gives the cells run, straight or diagonal: 3 across and 3 up are 3 cells,
    // which take 0.27. With no cell to run it still takes 0.09.
    const int cells = std::max(std::abs(end.x - xGrid()), std::abs(end.y - yGrid()));
    // Only marks the end of the run for play(); it isn't added to the board here.
    const rt::Ref<GameObject> there = clone();
    there->setCell(end.x, end.y);
    board().presenter().playSound("sfx_bull_charge");
    board().presenter().play(
        *this, AnimationType::DEFAULT, there.get(),
        [bull = rt::Ref<DirectionBreakerBombObject>(this)] {
          bull->board().presenter().playSound("sfx_bull_explode");
          bull->doBaseExplode();
        },
        std::max(PACE * cells, PACE));
  }

  // One more hit wouldn't clear that cell.
  bool stops(int x, int y) const {
    // With 3 layers and 1 gone, 2 are left and one hit isn't enough; with 2 gone, it is.
    auto isStrong = [](int count, int taken) { return count - taken > 1; };
    if (const GameObject* glass = board().getObject(x, y, GameObjectType::GLASS);
        glass && isStrong(glass->explodeNum, glass->explodeCount))
      return true;
    const GameObject* piece = board().getObject(x, y);
    if (!piece) return false;
    if (!piece->breakable() || isStrong(piece->explodeNum, piece->explodeCount)) return true;
    const GameObjectModifier* worn = piece->modifier();
    // A modifier decides by its own layers; a piece without one stops the bull here only if it is
    // TAFFY.
    return worn ? isStrong(worn->explodeNum, worn->explodeCount) : piece->type() == GameObjectType::TAFFY;
  }
};

BOARD_PIECE(DirectionBreakerBombObject)

}  // namespace match
