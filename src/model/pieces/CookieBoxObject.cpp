/*
 * Counts moves down and puts a drawn piece in its own place when it opens. The end of a valid move
 * lowers _turnsLeft through setTurnsLeft(), which explodes the box at zero; doExplode() then draws
 * the content, removes the box and fills its cell.
 */
#include <algorithm>

#include "model/BoardConfig.h"
#include "model/GameObjectFactory.h"
#include "runtime/core/Numbers.h"

namespace match {

// Whoever opens it in time finds something good in it. When its time is up it opens by itself, on something
// else.
class CookieBoxObject : public GameObject {
 public:
  CookieBoxObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_explode_candle";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    // At least 1, so data of 0 still give it one move. Data of another kind keep the count as it
    // was, 5 at first.
    if (data.isNumber() || data.isText()) _turnsLeft = std::max(rt::toInt(rt::toNumber(data)), 1);
  }
  void onMade(const ObjectRecord&) override {
    board().events.on<&CookieBoxObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE, *this);
  }
  int turnsLeft() const override { return std::max(_turnsLeft, 0); }
  void setTurnsLeft(int turns) override {
    // Stored before explode(), for drawContent() tells by it whether time ran out: going from 1 to
    // 0 takes the expired table, a hit with 2 left takes the other.
    _turnsLeft = turns;
    board().presenter().changed(*this);
    if (turns <= 0) explode();
  }
  rt::Ref<GameObject> clone() const override {
    rt::Ref<GameObject> copy = GameObject::clone();
    static_cast<CookieBoxObject&>(*copy)._turnsLeft = _turnsLeft;
    return copy;
  }

 protected:
  void doExplode() override {
    // It still reads its cell after doBaseExplode(), which may let go of the last other reference.
    const rt::Ref<GameObject> keep(this);
    AbstractBoard& whole = board();
    const rt::Value content = drawContent();
    doBaseExplode();
    if (!content) return;
    ObjectRecord record = ObjectRecord::read(content);
    record.xGrid = record.yGrid = -1;
    const rt::Ref<GameObject> found = GameObjectFactory::createModel(record, whole);
    if (!found) return;
    found->setCell(xGrid(), yGrid());
    found->mark(EXPLODED);
    whole.addObjects({found});
  }

 private:
  void onMoveDone() {
    if (!spawned()) setTurnsLeft(_turnsLeft - 1);
  }

  rt::Value drawContent() const {
    const bool isExpired = _turnsLeft <= 0;
    const LevelDef* level = board().level();
    const rt::Value* table =
        level ? isExpired ? &level->cookie_box_expired_table : &level->cookie_box_table : nullptr;
    // Without a level, or with an empty table in it, the default from the config serves.
    if (!table || table->size() == 0) {
      const char* usual = isExpired ? "mystery_box_expired_default" : "mystery_box_default";
      table = &board().config().levelEditTemplate[usual]["layout"];
    }
    const rt::Value::List& entries = table->items();
    std::vector<double> weights;
    for (const rt::Value& entry : entries) weights.push_back(entry["percent"].number());
    const size_t drawn = board().random().roulette(weights.data(), weights.size());
    // An index past the end yields an empty value, and doExplode() then adds no new piece.
    return drawn < entries.size() ? entries[drawn] : rt::Value();
  }

  int _turnsLeft = 5;
};

BOARD_PIECE(CookieBoxObject)

}  // namespace match
