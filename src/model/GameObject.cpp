#include "model/GameObject.h"

#include <algorithm>

#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"
#include "model/level/TextureName.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// These stand in the glass, or break it themselves.
bool isAboveGlass(GameObjectType type) {
  return type == GameObjectType::GLASS || type == GameObjectType::SODA || type == GameObjectType::COLORWALL;
}

}  // namespace

void GameObjectModifier::onDispose() {
  if (GameObject* object = std::exchange(_object, nullptr)) object->setModifier(nullptr);
  rt::Object::onDispose();
}

void GameObjectModifier::explode() {
  const rt::Ref<GameObjectModifier> keep(this);
  const rt::Ref<GameObject> worn(_object);
  if (!worn) return;
  ++explodeCount;
  // Still worn, so that those who hear of it see what was hit.
  worn->board().send(BoardEventType::MODIFIER_EXPLODE, worn.get());
  const bool isLast = explodeCount >= explodeNum;
  worn->board().presenter().breakModifier(*worn, _type, isLast);
  if (isLast) dispose();
}

std::string GameObjectModifier::textureName() const {
  const MatchColor color = _object ? _object->color() : MatchColor::NONE;
  // More than two look like two.
  return TextureName{_type, color, std::clamp(explodeNum - explodeCount, 1, 2)}.get();
}

void GameObject::setModifier(rt::Ref<GameObjectModifier> modifier) {
  _modifier = _type == GameObjectType::CANDY_CORN ? nullptr : std::move(modifier);
  if (_modifier && _modifier->shrinks()) mark(DID_SHRINK);
  _board->presenter().changed(*this);
}

void GameObject::explode(double offset) {
  if (isDisposed()) return;
  if (animationOffset <= 0 || offset < animationOffset) animationOffset = offset;
  if (has(EXPLODED)) return;
  const rt::Ref<GameObject> keep(this);
  mark(EXPLODED);

  // Glass takes hits from outside for the piece under it. A piece that goes by itself cracks the glass on its
  // way, and a match beside the piece passes the glass by.
  rt::Ref<GameObject> cracked;
  const MatchManager* rules = _board->matchManager();
  if (rules && !isAboveGlass(_type) && !has(ADJACENT_MATCH) && rules->UnderGlass(*this)) {
    GameObject* glass = rules->GetGlass(*this);
    if (glass->breakable()) {
      if (!has(DIRECT_MATCH) && !has(SELF_EXPLODED) && !has(FROM_EXPLODE_QUEUE))
        return glass->explode(offset);
      cracked = glass;
    }
  }
  if (_modifier && _modifier->explodable()) {
    const rt::Ref<GameObjectModifier> modifier = _modifier;
    return modifier->explode();
  }
  ++explodeCount;
  if (_armed) {
    doExplode();
  } else {
    doBaseExplode();
  }
  if (cracked) cracked->explode(offset);
}

void GameObject::doBaseExplode() {
  const rt::Ref<GameObject> keep(this);
  // Still in its cell, where those who hear of it look for it.
  _board->send(BoardEventType::EXPLODE, this);
  tellCell();
  if (has(DIRECT_MATCH)) tellNeighbours();
  if (explodeCount >= explodeNum) _board->removeReference(*this);
  _board->presenter().explode(*this);
}

// What lies under it first, since glass takes the hits for that too.
void GameObject::tellCell() {
  const GameObject* master = findMaster();
  const GameObject& whole = master ? *master : *this;
  for (Layer layer : {Layer::UNDER, Layer::GLASS}) {
    for (int x = whole.xGrid(); x < whole.xGrid() + whole.fieldWidth(); ++x) {
      for (int y = whole.yGrid(); y > whole.yGrid() - whole.fieldHeight(); --y) {
        const rt::Ref<GameObject> other = _board->getObject(x, y, layer);
        if (other && other != this && !other->isDisposed()) other->onHitWithin(*this);
      }
    }
  }
}

void GameObject::tellNeighbours() {
  const auto tell = matchable() ? &GameObject::onMatchBeside : &GameObject::onSwapBeside;
  for (Direction way : {Direction::NONE, Direction::N, Direction::E, Direction::S, Direction::W}) {
    const int x = _xGrid + stepX(way), y = _yGrid + stepY(way);
    if (!_board->isOnBoard(x, y)) continue;
    for (Layer layer : {Layer::PIECES, Layer::OVER}) {
      const rt::Ref<GameObject> other = _board->getObject(x, y, layer);
      if (other && other != this && !other->isDisposed()) (other.get()->*tell)(*this);
    }
  }
}

void GameObject::explodeBeside(const GameObject& matched) {
  mark(ADJACENT_MATCH);
  explodeColorInfo = matched.color();
  explode(matched.animationOffset);
}

void GameObject::readHits(const rt::Value& data) {
  explodeNum = std::max(rt::toInt(rt::toNumber(data)), 1);
}

void GameObject::becomeObject(rt::Ref<GameObject> other) {
  _board->morphObject(*this, std::move(other));
  // The turn goes on even if nothing else is to be seen.
  _board->presenter().queueEmpty();
}

void GameObject::charge(double offset, bool) {
  if (animationOffset < 0 || offset < animationOffset) animationOffset = offset;
}

void GameObject::disarm() {
  // What it wears takes the next hit, and the piece has its own effect still before it.
  if (_modifier && _modifier->explodable()) return;
  _armed = false;
  breakType = BreakType::NONE;
}

void GameObject::arm(GameObjectType held) {
  _armed = true;
  heldExplosionType = held;
}

void GameObject::onAnimationComplete() {
  _marks &= static_cast<uint16_t>(~STEP_MARKS);
  explodeColorInfo = MatchColor::ANY;
  morphType = BreakType::NONE;
  resetAnimationOffset();
}

// Made bare: a look-alike draws nothing from the board's chance and hears nothing.
rt::Ref<GameObject> GameObject::clone() const {
  rt::Ref<GameObject> copy = GameObjectFactory::createBare(_type, *_board);
  copy->setCell(_xGrid, _yGrid);
  // The pieces of its match gather once, and not in the copy again.
  if (!_data.instance<MatchCombo>()) copy->setData(_data);
  copy->setColor(_color);
  // A blocker that has lost layers is seen without them.
  if (explodeCount < explodeNum) copy->explodeCount = explodeCount;
  if (_modifier) {
    const auto worn = GameObjectFactory::createModifier(_modifier->type(), *copy, _modifier->data());
    if (worn) worn->explodeCount = _modifier->explodeCount;
    copy->setModifier(worn);
  }
  return copy;
}

// The match that a special came from is for pictures only, and a spawner uses up its list.
void GameObject::joinBoard(AbstractBoard& board) {
  _board = &board;
  view = nullptr;
  _data = _data.instance<MatchCombo>() ? rt::Value() : _data.clone();
  const rt::Ref<GameObjectModifier> worn = std::exchange(_modifier, nullptr);
  if (!worn) return;
  _modifier = GameObjectFactory::createModifier(worn->type(), *this, worn->data());
  _modifier->explodeCount = worn->explodeCount;
  _modifier->explodeNum = worn->explodeNum;
}

std::string GameObject::textureName(bool lastHit) const {
  const int hits = lastHit ? 1 : std::max(explodeNum - explodeCount, 1);
  return TextureName{_type, _color, hits, explodeCount + 1, std::string(id())}.get();
}

rt::Value GameObject::toJSONObject() const {
  return rt::Value::object(
      {{"type", toText(_type)}, {"xGrid", _xGrid}, {"yGrid", _yGrid}, {"color", toText(_color)}});
}

void GameObject::onDispose() {
  if (_modifier) rt::Ref<GameObjectModifier>(_modifier)->dispose();
  _board->removeReference(*this);
  _board->presenter().removed(*this);
  view = nullptr;
  // A special keeps the match that it came from, whose pieces may keep theirs.
  _data = {};
  rt::Object::onDispose();
}

}  // namespace match
