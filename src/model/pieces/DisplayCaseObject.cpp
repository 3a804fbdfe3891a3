/*
 * Looks at its cell at the end of a move and fills it when it is empty. onMoveDone() asks
 * produce() for a piece, whose type drawType() reads or draws by the case's data, puts it on the
 * board and then plays its arrival. A piece made at the very first move end, if the case sets no
 * colour, is also recoloured to avoid a match.
 */
#include <array>

#include "logic/BoardMatcher.h"
#include "model/Board.h"
#include "model/GameObjectFactory.h"

namespace match {
namespace {

using Type = GameObjectType;

struct Share {
  Type type;
  double percent;
};
// The rows must follow the order of MENU_NAMES. A row with fewer than six shares is filled up with
// weight 0, which adds nothing to the draw.
constexpr std::array<Share, 6> MENUS[] = {
    {{{Type::ROW_BREAKER, 20},
      {Type::COLUMN_BREAKER, 20},
      {Type::X_BREAKER, 20},
      {Type::BOMB_BREAKER, 20},
      {Type::CHEESECAKE, 20}}},
    {{{Type::ROW_BREAKER, 50}, {Type::COLUMN_BREAKER, 50}}},
    {{{Type::ROW_BREAKER, 25}, {Type::COLUMN_BREAKER, 25}, {Type::X_BREAKER, 25}, {Type::BOMB_BREAKER, 25}}},
    {{{Type::ROW_BREAKER, 17},
      {Type::COLUMN_BREAKER, 17},
      {Type::X_BREAKER, 17},
      {Type::BOMB_BREAKER, 17},
      {Type::CHEESECAKE, 16},
      {Type::CANDY_BUTTERFLY, 16}}},
};
constexpr std::string_view MENU_NAMES[] = {"any", "line_breaker", "breakers", "butterfly_and_breakers"};

}  // namespace

// A glass bell over one piece, which can't be swapped away. When it has gone, the next one appears at the end
// of the move.
class DisplayCaseObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord& record) override {
    setColor(isExistCertainColor(record.color) ? record.color : MatchColor::ANY);
    if (board().isGameBoard())
      board().events.on<&DisplayCaseObject::onMoveDone>(BoardEventType::MOVE_COMPLETE, *this);
  }

 private:
  void onMoveDone() {
    // Spent at the first move end even if a piece still stands here.
    const bool isFirst = std::exchange(_isFirst, false);
    if (board().getObject(xGrid(), yGrid())) return;
    const rt::Ref<GameObject> piece = produce();
    // The cell stays empty, and the next move end tries again.
    if (!piece) return;
    board().addObjects({piece});
    // The player is to see it match.
    if (isFirst && !isExistCertainColor(color())) avoidMatch(*piece);
    board().presenter().playSound("sound_gateway_warp");
    board().presenter().play(*piece, AnimationType::TELEPORT_IN);
  }

  void avoidMatch(GameObject& piece) const {
    constexpr int TRIES = 20;
    auto& game = static_cast<Board&>(board());
    const BoardMatcher matcher(game);
    // After twenty new colours the last one stays, match or not.
    for (int i = 0; i < TRIES && matcher.hasMatchOnObject(&piece); ++i)
      piece.setColor(selectColor(game.getFinalColorSet(), game.random()));
    board().presenter().changed(piece);
  }

  rt::Ref<GameObject> produce() const {
    ObjectRecord record;
    record.type = drawType();
    record.xGrid = xGrid();
    record.yGrid = yGrid();
    record.color = color();
    record.fromDisplayCase = true;
    // One drawn from a menu or asked for as "spade" gets "Random"; one asked for by its own type
    // name doesn't.
    if (record.type == Type::CHEESECAKE && data() != toText(Type::CHEESECAKE)) record.data = "Random";
    return GameObjectFactory::createModel(record, board());
  }

  Type drawType() const {
    const std::string& wanted = data().text();
    if (wanted.empty()) return Type::MATCH_OBJECT;
    if (wanted == "spade") return Type::CHEESECAKE;
    for (size_t i = 0; i < std::size(MENU_NAMES); ++i) {
      if (wanted != MENU_NAMES[i]) continue;
      std::array<double, 6> weights{};
      for (size_t n = 0; n < weights.size(); ++n) weights[n] = MENUS[i][n].percent;
      return MENUS[i][board().random().roulette(weights.data(), weights.size())].type;
    }
    // Other text is taken as the name of a type.
    return gameObjectType(wanted);
  }

  bool _isFirst = true;
};

BOARD_PIECE(DisplayCaseObject)

}  // namespace match
