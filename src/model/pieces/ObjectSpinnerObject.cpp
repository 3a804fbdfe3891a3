#include <algorithm>
#include <array>

#include "logic/ObjectBreakerUtil.h"

namespace match {

// A turntable under four cells, of which its own is the upper left one. After each move it turns what stands
// on it by a quarter, unless something there can't be moved.
class ObjectSpinnerObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override {
    board().events.on<&ObjectSpinnerObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY,
                                                        *this);
  }

 private:
  // Tables may share cells, so one speaks for all: they turn row by row, from below.
  void onMoveDone() {
    std::vector<rt::Ref<ObjectSpinnerObject>> tables;
    for (const rt::Ref<GameObject>& object : board().layer(layer())) {
      if (object && object->type() == type())
        tables.emplace_back(static_cast<ObjectSpinnerObject*>(object.get()));
    }
    if (tables.empty() || tables.front() != this) return;
    for (const rt::Ref<ObjectSpinnerObject>& table : tables) table->turn();
  }

  void turn() {
    const int x = xGrid(), y = yGrid();
    // With the clock.
    std::array<std::pair<int, int>, 4> cells = {{{x, y}, {x + 1, y}, {x + 1, y - 1}, {x, y - 1}}};
    if (data() == "counter_clockwise") std::reverse(cells.begin(), cells.end());
    std::array<rt::Ref<GameObject>, 4> pieces;
    for (size_t i = 0; i < cells.size(); ++i) {
      if (!board().isOnBoard(cells[i].first, cells[i].second)) return;
      pieces[i] = board().getObject(cells[i].first, cells[i].second);
      if (pieces[i] && !pieces[i]->movable() && !pieces[i]->transportable()) return;
    }
    for (size_t i = 0; i < cells.size(); ++i) {
      const auto [toX, toY] = cells[(i + 1) % cells.size()];
      if (pieces[i]) ObjectBreakerUtil::moveObjectTo(*pieces[i], toX, toY);
    }
    board().presenter().playEffect(*this, "spin");
  }
};

BOARD_PIECE(ObjectSpinnerObject)

}  // namespace match
