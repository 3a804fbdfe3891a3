/*
 * Collects hits and throws pieces of its own colour when the count is full, then starts again from
 * zero. It never calls the base explosion, so it stays on the board. The swap number of the last
 * throw is remembered to hold back another throw until the move is complete.
 */
#include "logic/ThrownPieces.h"
#include "model/Board.h"

namespace match {

// A sugar skull that stays for the whole level. Every third hit makes it throw three pieces of its colour,
// but once a move only.
class CalaverasObject : public GameObject {
 public:
  CalaverasObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) { explodeNum = 3; }

  void onMade(const ObjectRecord& record) override {
    setColor(record.color == MatchColor::NONE ? MatchColor::ANY : record.color);
    if (!board().isGameBoard()) return;
    const auto& game = static_cast<const Board&>(board());
    // The order matters: RANDOM first becomes the colour that the board shares, and what is still
    // no certain colour, such as ANY, is then drawn from the level's set.
    if (color() == MatchColor::RANDOM) setColor(game.randomColor);
    if (!isExistCertainColor(color())) setColor(selectColor(game.defaultColorSet(), game.random()));
    board().events.on<&CalaverasObject::onMoveComplete>(BoardEventType::MOVE_COMPLETE, *this);
  }
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  void charge(double offset = 0, bool = false) override { explode(offset); }

 protected:
  void doExplode() override {
    BoardPresenter& presenter = board().presenter();
    presenter.queueEmpty();
    if (explodeCount < explodeNum) {
      presenter.playSound("sound_sugar_shrine_charge");
      presenter.playEffect(*this, "bump");
    } else if (_thrownSwap == board().swaps()) {
      // A full count in the same move goes back to 2 of 3 instead of being lost, so the first hit
      // after the move throws.
      explodeCount = explodeNum - 1;
    } else {
      explodeCount = 0;
      _thrownSwap = board().swaps();
      throwPieces();
    }
    presenter.changed(*this);
  }

 private:
  // Sets the mark back to -1, which stands for no throw yet in this move.
  void onMoveComplete() { _thrownSwap = -1; }

  void throwPieces() {
    board().presenter().playSound("sound_sugar_shrine_break");
    for (const rt::Ref<GameObject>& target : ThrownPieces::pickTargets(*this, 3, color()))
      ThrownPieces::throwOnto(*this, target, ThrownPieces::draw(board(), "", color(), {}));
  }

  int32_t _thrownSwap = -1;
};

BOARD_PIECE(CalaverasObject)

}  // namespace match
