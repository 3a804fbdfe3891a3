#include <algorithm>
#include <cstdlib>

#include "model/GameObject.h"

namespace match {

// Lies under the ice, over as many cells as its data say ("2x1"), to the right and down. It comes free when
// no ice is left over it.
class PopsicleObject : public GameObject {
 public:
  PopsicleObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_discover_popsicle";
  }

  // A word and "_" may stand before the size.
  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    const std::string size = data.text().substr(data.text().rfind('_') + 1);
    const size_t times = size.find('x');
    _width = std::max(std::atoi(size.c_str()), 1);
    _height = times == std::string::npos ? 1 : std::max(std::atoi(size.c_str() + times + 1), 1);
  }
  int fieldWidth() const override { return _width; }
  int fieldHeight() const override { return _height; }

  // Designers put a new one over others, which then go.
  void onAddedToBoard() override {
    if (board().isGameBoard()) return;
    const AbstractBoard::Objects floor = board().layer(Layer::FLOOR);
    for (const rt::Ref<GameObject>& other : floor) {
      if (other && other != this && other->type() == type() && overlaps(*other)) other->dispose();
    }
  }

 private:
  bool overlaps(const GameObject& other) const {
    return other.xGrid() < xGrid() + _width && xGrid() < other.xGrid() + other.fieldWidth() &&
           other.yGrid() > yGrid() - _height && yGrid() > other.yGrid() - other.fieldHeight();
  }

  int _width = 1, _height = 1;
};

BOARD_PIECE(PopsicleObject)

}  // namespace match
