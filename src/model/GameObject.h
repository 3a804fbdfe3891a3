#pragma once

#include "config/MatchColors.h"
#include "model/AbstractBoard.h"
#include "model/GameObjectModifier.h"
#include "model/MatchCombo.h"
#include "model/ObjectRecord.h"
#include "model/types/Direction.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Object.h"

namespace match {

class BoardMatcher;

// How a piece's break looks and sounds. The last three are a look that
// a break hands on to all that it reaches.
enum class BreakType : uint8_t {
  NONE,
  COLUMN,
  ROW,
  CROSS,
  X,
  SMALL_X,
  BOMB_X,
  EIGHT_DIRECTION,
  BIG_CROSS,
  BIG_BOMB,
  BOMB,
  SMALL_BOMB,
  DOUBLE_RAINBOW,
  CHEESECAKE,
  SODA,
  GATE,
  BUTTERFLY,
  RAINBOW,
  PINWHEEL
};

// What has happened to an object. The first five last until the presenter has shown the step.
enum Mark : uint16_t {
  EXPLODED = 1,        // has taken its hit of this step
  REPLACED = 2,        // promised to become something else; nobody else picks it
  DIRECT_MATCH = 4,    // part of a match that is being cleared
  ADJACENT_MATCH = 8,  // hit by a match beside it
  FROM_BOOSTER = 16,   // hit by a booster
  STEP_MARKS = 31,
  SELF_EXPLODED = 32,
  FROM_EXPLODE_QUEUE = 64,
  HAS_SCORED = 128,
  DID_SHRINK = 256,
  // Tags that rules hang on a piece for good.
  MATCH_EXPLODER_CENTER = 512,
  TAG_CATERPILLAR = 1024,
  TAG_SNAKE_EGG = 2048,
  // Has been told of as done with; goals count it once.
  COUNTED = 4096
};

// What begins as a copy of another one is an object of its own, with nobody who holds or hears it yet.
class Copyable : public rt::Object {
 protected:
  Copyable() = default;
  Copyable(const Copyable&) : rt::Object() {}
};

// Everything that stands on a board: pieces, specials, blockers, covers, tiles. It knows its cell, its
// colour, the hits that it has taken and can take, and what it wears; it says what the operators may do with
// it, and passes every hit through one cycle: the glass over it first, then what it wears,
// then the object itself.
//
// A kind is a small class that overrides a few of the hooks below, in a file of its own under pieces/, and a
// row in GameObjectTypes.def. Objects are made by the GameObjectFactory only.
class GameObject : public Copyable {
 public:
  GameObject(AbstractBoard& board, GameObjectType type, BreakType look = BreakType::NONE)
      : breakType(look), _board(&board), _type(type), _can(traits(type).can) {}

  AbstractBoard& board() const { return *_board; }
  GameObjectType type() const { return _type; }
  Layer layer() const { return traits(_type).layer; }
  int xGrid() const { return _xGrid; }
  int yGrid() const { return _yGrid; }
  int key() const { return _board->getKey(_xGrid, _yGrid); }
  // Moves it in name only; the board's layers are the caller's business. Stamps `lastMove`.
  void setCell(int x, int y) {
    _xGrid = static_cast<int16_t>(x);
    _yGrid = static_cast<int16_t>(y);
    lastMove = _board->turnStep();
  }
  Direction directionTo(const GameObject& other) const {
    return directionBetween(_xGrid, _yGrid, other._xGrid, other._yGrid);
  }

  MatchColor color() const { return _color; }
  virtual void setColor(MatchColor color) { _color = color; }
  const rt::Value& data() const { return _data; }
  // Kinds read their hits, turns or direction from it.
  virtual void setData(const rt::Value& data) { _data = data; }
  GameObjectModifier* modifier() const { return _modifier.get(); }
  void setModifier(rt::Ref<GameObjectModifier> modifier);

  // ---- What the operators may do with it. The modifier is asked first.
  bool interactable() const { return can(INTERACTABLE); }
  bool movable() const { return can(MOVABLE); }
  bool transportable() const { return can(TRANSPORTABLE); }
  bool matchable() const { return can(MATCHABLE); }
  bool chargeable() const { return can(CHARGEABLE); }
  bool breakable() const { return can(BREAKABLE); }
  bool empty() const { return can(HOLE); }
  bool can(Can what) const {
    if (_modifier) {
      ModifierReturnValue answer = _modifier->answer(what);
      if (answer != ModifierReturnValue::NA) return answer == ModifierReturnValue::YES;
    }
    return _can & what;
  }
  bool isFamily() const { return isAmong(_type, FAMILY); }
  // Walls close some sides of their cell.
  virtual bool closes(Direction) const { return false; }
  virtual bool tapable() const { return false; }
  virtual void onTap() {}

  // ---- Hits
  // One hit; at most one counts in a step. The offset is when it is seen, in seconds.
  virtual void explode(double offset = 0);
  // The kind's own explosion at once, past glass, modifier and count.
  virtual void forceExplode() { doExplode(); }
  // A break's hit on what charges instead of breaking.
  virtual void charge(double offset = 0, bool isBooster = false);
  // The next hit breaks it plainly, without its own effect.
  void disarm();
  // Its own effect again; `held` is the special whose pattern it delivers.
  void arm(GameObjectType held = GameObjectType::NONE);
  void resetAnimationOffset() { animationOffset = -1; }
  // Leaves its cell to another, which the hits of this step have passed by.
  void becomeObject(rt::Ref<GameObject> other);

  bool has(Mark mark) const { return _marks & mark; }
  void mark(Mark mark) {
    if (mark & STEP_MARKS && !(_marks & STEP_MARKS)) _board->marked(*this);
    _marks |= mark;
  }
  void unmark(Mark mark) { _marks &= static_cast<uint16_t>(~mark); }
  // Appeared during the running move.
  bool spawned() const { return _bornAtSwap == _board->swaps(); }

  // ---- Hooks for kinds
  // The factory's last word: takes from the record what only this kind knows.
  virtual void onMade(const ObjectRecord&) {}
  virtual void onAddedToBoard() {}
  virtual void beforeMorph(GameObject& /*newObject*/) {}
  // Asked in every reduce step; `swapped` is the pair that the player swapped, or none.
  virtual bool willSelfExplode(const BoardMatcher&, GameObject* const* /*swapped*/) const { return false; }
  // A piece beside it goes as part of a match. Blockers lose a layer by it, creatures feed on it. Walls hear
  // of a piece in their own cell as well.
  virtual void onMatchBeside(GameObject& /*matched*/) {}
  // Also what matches nothing may go like a match, as a rainbow does that was swapped. Few kinds care.
  virtual void onSwapBeside(GameObject& /*gone*/) {}
  // Something else in its cell takes a hit: for what lies under the pieces, and for glass.
  virtual void onHitWithin(GameObject& /*hit*/) {}
  // The presenter has shown the step in which the object was marked.
  virtual void onAnimationComplete();
  // For what is filled colour by colour: those that it still lacks.
  virtual std::vector<MatchColor> colorsLeftList() const { return {}; }
  // Moves left on a piece that counts down, such as a candle; -1 for those that do not.
  virtual int turnsLeft() const { return -1; }
  virtual void setTurnsLeft(int /*turns*/) {}
  // Which one of its kind it is, where there are several: a collectible's name.
  virtual std::string_view id() const { return {}; }
  // Of its picture, or of the one that it shows before its last hit; "" for what isn't seen.
  std::string textureName(bool lastHit = false) const;
  // For kinds that goals tell apart by more than type and colour: collectibles by their id,
  // pesos by their side.
  virtual bool isWantedBy(const LevelRequirementDef&) const { return true; }
  // For one hit, without what lies under or over it.
  virtual int points() const;
  // What the piece adds to its cell's score when a butterfly chooses where to fly;
  // `score` is what the cell has.
  virtual double butterflyScore(double score, const GameObject& butterfly) const;
  // Hit by another bottle: its own line goes off too.
  virtual void fireOwnLine() { forceExplode(); }
  // A hit that brings a colour, as a butterfly's does; for what is filled colour by colour.
  virtual void colorExplode(MatchColor) { explode(); }
  // Where a butterfly that has chosen the piece really goes.
  virtual GameObject* butterflyTarget() { return this; }
  virtual int fieldWidth() const { return 1; }
  virtual int fieldHeight() const { return 1; }
  // The cell that keeps the hits for all that an object covers.
  virtual GameObject* findMaster() const { return nullptr; }

  // A look-alike for the screen, on no layer.
  virtual rt::Ref<GameObject> clone() const;
  // On another board, where a copy of this one is to go on just as this one would. What links pieces together
  // is tied again once all of them stand there.
  void joinBoard(AbstractBoard& board);
  virtual void linkCopy() {}
  rt::Value toJSONObject() const;

  bool hasSpecifier(Specifier specifier) const { return specifiers & specifier; }

  int explodeCount = 0;
  int explodeNum = 1;
  uint8_t specifiers = 0;
  BreakType breakType;
  BreakType morphType = BreakType::NONE;
  GameObjectType heldExplosionType = GameObjectType::NONE;
  // Of the match beside it that hit it.
  MatchColor explodeColorInfo = MatchColor::ANY;
  // The match that it was last part of, and the one that a match exploder goes off by.
  MatchType matchType = MatchType::NONE;
  MatchType matchExploderType = MatchType::NONE;
  // The turn's step in which its cell was last written; the latest one of a match becomes the special.
  int32_t lastMove = 0;
  double animationOffset = -1;
  // Colours that were splashed over it since that swap, a bit each.
  int32_t dyedSwap = -1;
  uint8_t dyes = 0;
  // Keys of the sounds of its last hit and of the others.
  std::string_view explodeSound;
  std::string_view reduceSound;
  // Whatever shows it; the rules never look inside.
  rt::Ref<rt::Object> view;

 protected:
  // For kinds that a match beside them hits: at most once a step, past any glass.
  void explodeBeside(const GameObject& matched);
  // The kind's own explosion; overriders run the plain one too.
  virtual void doExplode() {
    doBaseExplode();
    breakPattern();
  }
  // What a special breaks around itself as it goes.
  virtual void breakPattern() {}
  // The plain explosion: tells the board, and leaves it with the last hit.
  virtual void doBaseExplode();
  // What lies under it, and the glass over it, hear of its hit.
  void tellCell();
  void onDispose() override;
  // For kinds whose data are the hits that they take: one at least.
  void readHits(const rt::Value& data);
  // For kinds whose answers change while they live.
  void setCan(Can what, bool yes) { _can = static_cast<uint8_t>(yes ? _can | what : _can & ~what); }

  rt::Value _data;

 private:
  void tellNeighbours();

  AbstractBoard* _board;
  rt::Ref<GameObjectModifier> _modifier;
  int32_t _bornAtSwap = _board->swaps();
  int16_t _xGrid = 0;
  int16_t _yGrid = 0;
  GameObjectType _type;
  uint8_t _can;
  MatchColor _color = MatchColor::ANY;
  bool _armed = true;
  uint16_t _marks = 0;
};

// Makes an object of one class. Each kind's file defines its own with BOARD_PIECE,
// and the type table finds it.
template <class Piece>
rt::Ref<GameObject> makePiece(AbstractBoard& board, GameObjectType type);
template <class Piece>
rt::Ref<GameObject> copyPiece(const GameObject& piece);

#define BOARD_PIECE(Piece)                                                           \
  template <>                                                                        \
  rt::Ref<GameObject> makePiece<Piece>(AbstractBoard & board, GameObjectType type) { \
    return rt::make<Piece>(board, type);                                             \
  }                                                                                  \
  template <>                                                                        \
  rt::Ref<GameObject> copyPiece<Piece>(const GameObject& piece) {                    \
    return rt::make<Piece>(static_cast<const Piece&>(piece));                        \
  }

}  // namespace match
