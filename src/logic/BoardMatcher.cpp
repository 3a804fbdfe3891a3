/*
 * Finds groups of touching pieces of one colour, makes a match of each, and tells what two special
 * pieces give when swapped. A search loads the colours into `_grid`, `findGroup` fills `_group`
 * from a starting place, and `matchOfGroup` walks `_group` and gathers the matching places in
 * `_matched`. These buffers are shared by the const methods and overwritten by the next search, so
 * searches on one matcher must not overlap. `hasMatchOnObject` and the neighbour tests ask the
 * board directly and leave the buffers alone.
 */
#include "logic/BoardMatcher.h"

#include <algorithm>
#include <array>

#include "model/BoardConfig.h"

namespace match {
namespace {

using Type = GameObjectType;

struct Combination {
  Type first, second;
  MatchType type;
};

// Each pair stands here once, in either order. Pairs that aren't listed keep the zero value of
// `MatchType` in the table below, and callers compare that with `NONE`.
constexpr Combination COMBINATIONS[] = {
    {Type::RAINBOW, Type::MATCH_OBJECT, MatchType::MATCH_RAINBOW},
    {Type::RAINBOW, Type::PLUS_MOVES, MatchType::MATCH_RAINBOW},
    {Type::RAINBOW, Type::RAINBOW, MatchType::MATCH_RAINBOW_RAINBOW},
    {Type::RAINBOW, Type::PLUS_FIVE_SECONDS, MatchType::MATCH_RAINBOW_PLUS_FIVE_SECONDS},
    {Type::RAINBOW, Type::ROW_BREAKER, MatchType::MATCH_RAINBOW_LINEBREAKER},
    {Type::RAINBOW, Type::COLUMN_BREAKER, MatchType::MATCH_RAINBOW_LINEBREAKER},
    {Type::RAINBOW, Type::CANDY_BUTTERFLY, MatchType::MATCH_RAINBOW_BUTTERFLY},
    {Type::CANDY_BUTTERFLY, Type::CANDY_BUTTERFLY, MatchType::MATCH_DOUBLEFLY},
    {Type::CANDY_BUTTERFLY, Type::BOMB_BREAKER, MatchType::MATCH_BOMBFLY},
    {Type::CANDY_BUTTERFLY, Type::ROW_BREAKER, MatchType::MATCH_ROWFLY},
    {Type::CANDY_BUTTERFLY, Type::COLUMN_BREAKER, MatchType::MATCH_COLFLY},
    {Type::CANDY_BUTTERFLY, Type::X_BREAKER, MatchType::MATCH_XFLY},
    {Type::RAINBOW, Type::BOMB_BREAKER, MatchType::MATCH_RAINBOW_BOMB},
    {Type::RAINBOW, Type::X_BREAKER, MatchType::MATCH_RAINBOW_X},
    {Type::ROW_BREAKER, Type::ROW_BREAKER, MatchType::MATCH_LINEBREAKER_LINEBREAKER},
    {Type::ROW_BREAKER, Type::COLUMN_BREAKER, MatchType::MATCH_LINEBREAKER_LINEBREAKER},
    {Type::COLUMN_BREAKER, Type::COLUMN_BREAKER, MatchType::MATCH_LINEBREAKER_LINEBREAKER},
    {Type::ROW_BREAKER, Type::BOMB_BREAKER, MatchType::MATCH_LINEBREAKER_BOMB},
    {Type::COLUMN_BREAKER, Type::BOMB_BREAKER, MatchType::MATCH_LINEBREAKER_BOMB},
    {Type::ROW_BREAKER, Type::X_BREAKER, MatchType::MATCH_LINEBREAKER_X},
    {Type::COLUMN_BREAKER, Type::X_BREAKER, MatchType::MATCH_LINEBREAKER_X},
    {Type::BOMB_BREAKER, Type::BOMB_BREAKER, MatchType::MATCH_BOMB_BOMB},
    {Type::BOMB_BREAKER, Type::X_BREAKER, MatchType::MATCH_BOMB_X},
    {Type::X_BREAKER, Type::X_BREAKER, MatchType::MATCH_X_X},
};

constexpr size_t KINDS = static_cast<size_t>(Type::COUNT);

// Both ways round, since the move search asks for every pair on the board.
constexpr auto COMBINATION_OF = [] {
  std::array<std::array<MatchType, KINDS>, KINDS> table{};
  for (const Combination& row : COMBINATIONS) {
    table[static_cast<size_t>(row.first)][static_cast<size_t>(row.second)] = row.type;
    table[static_cast<size_t>(row.second)][static_cast<size_t>(row.first)] = row.type;
  }
  return table;
}();

// A rainbow swapped with another rainbow or with an `X_BREAKER` isn't among these and keeps its
// own colour.
bool takesPartnersColor(MatchType type) {
  switch (type) {
    case MatchType::MATCH_RAINBOW:
    case MatchType::MATCH_RAINBOW_PLUS_FIVE_SECONDS:
    case MatchType::MATCH_RAINBOW_LINEBREAKER:
    case MatchType::MATCH_RAINBOW_BUTTERFLY:
    case MatchType::MATCH_RAINBOW_BOMB:
      return true;
    default:
      return false;
  }
}

// The kind that carries the combination's effect; for the others it's the piece that the player moved.
GameObjectType carrier(MatchType type) {
  switch (type) {
    case MatchType::MATCH_BOMBFLY:
    case MatchType::MATCH_ROWFLY:
    case MatchType::MATCH_COLFLY:
    case MatchType::MATCH_XFLY:
      return Type::CANDY_BUTTERFLY;
    case MatchType::MATCH_RAINBOW_X:
      return Type::X_BREAKER;
    default:
      return Type::NONE;
  }
}

}  // namespace

void BoardMatcher::Places::reset(int size) {
  // Has to run before `add`, which indexes `seen` unchecked; `size` counts the border too.
  list.clear();
  seen.assign(BoardGrid::slot(size), 0);
}

void BoardMatcher::Places::add(int place) {
  // Drops duplicates, so a piece in both a row and a column counts once, and the walk in
  // `findGroup` comes to an end.
  if (seen[BoardGrid::slot(place)]) return;
  seen[BoardGrid::slot(place)] = 1;
  list.push_back(place);
}

// From the start outwards, each piece's neighbours left, right, above, below. The start joins as the
// neighbour of its first neighbour, so a piece on its own makes no group.
void BoardMatcher::findGroup(int start) const {
  // Emptied even when the start has no colour, so that `matchOfGroup` finds no leftovers and
  // returns null.
  _group.reset(_grid.size());
  const uint8_t color = _grid.color(start);
  if (!color) return;
  auto visit = [&](int place) {
    // No bounds are needed: the border has colour 0, which never equals the colour sought.
    for (int next : {place - 1, place + 1, place + _grid.up(), place - _grid.up()}) {
      if (_grid.color(next) == color) _group.add(next);
    }
  };
  visit(start);
  // The list grows while it is walked, hence the index: an iterator wouldn't survive a
  // reallocation. With two pieces A and B side by side and A as the start, the first visit adds B,
  // and visiting B adds A.
  for (size_t i = 0; i < _group.list.size(); ++i) visit(_group.list[i]);
}

// The match that goes through one piece; its pieces join those of the group.
MatchType BoardMatcher::matchOfPiece(int place) const {
  const uint8_t color = _grid.color(place);
  const int up = _grid.up();
  // `place` must hold a colour, as the walk is stopped at the edge only by the border's 0.
  auto reach = [&](int step) {
    int end = place;
    while (_grid.color(end + step) == color) end += step;
    return end;
  };
  const int left = reach(-1), right = reach(1), bottom = reach(-up), top = reach(up);
  // With a stride of 13, a bottom of 54 and a top of 80 give (80 - 54) / 13 + 1 = 3 pieces.
  const int across = right - left + 1, upright = (top - bottom) / up + 1;
  const bool row = across >= 3, column = upright >= 3;
  // Looks only for the square whose upper right corner is this piece. Its four pieces touch and so
  // share a group, and `matchOfGroup` asks each of them, the corner included.
  const bool square = _board.config().ENABLE_BUTTERFLY && _grid.color(place - 1) == color &&
                      _grid.color(place - up - 1) == color && _grid.color(place - up) == color;
  if (!row && !column && !square) return MatchType::NONE;

  // Lines are gathered before the kind is settled, so they join the match even if another piece
  // yields a better kind.
  if (row) {
    for (int at = left; at <= right; ++at) _matched.add(at);
  }
  if (column) {
    for (int at = bottom; at <= top; at += up) _matched.add(at);
  }
  // Five in a line goes before a crossing: a row of five met by a column of three is `MATCH_5`.
  if ((row && across >= 5) || (column && upright >= 5)) return MatchType::MATCH_5;
  if (row && column) {
    // An L needs the piece at the end of both lines; a crossing further in, a plus included, is a
    // T.
    const bool isCorner = (place == left || place == right) && (place == bottom || place == top);
    return isCorner ? MatchType::MATCH_L : MatchType::MATCH_T;
  }
  if (row && across == 4) return MatchType::MATCH_4_ROW;
  if (column && upright == 4) return MatchType::MATCH_4_COLUMN;
  // A square goes before a line of three through the same piece, while longer lines and crossings
  // have returned by now.
  if (!square) return MatchType::MATCH_3;
  for (int at : {place, place - 1, place - up - 1, place - up}) _matched.add(at);
  return MatchType::MATCH_B;
}

rt::Ref<MatchCombo> BoardMatcher::matchOfGroup() const {
  _matched.reset(_grid.size());
  MatchType best = MatchType::NONE;
  for (int place : _group.list) {
    const MatchType type = matchOfPiece(place);
    // The order of the enumerators is the ranking, the smaller value being the better match, so
    // reordering `MatchType` changes results. `NONE` is kept out of the comparison.
    if (type != MatchType::NONE && (best == MatchType::NONE || type < best)) best = type;
  }
  if (best == MatchType::NONE) return nullptr;

  rt::Ref<MatchCombo> match = rt::make<MatchCombo>();
  match->type = best;
  match->matches.reserve(_matched.list.size());
  // Picks the piece moved last, the first found winning a tie. Starting from 0 means that a piece
  // whose `lastMove` is 0 isn't picked, and if none is higher `matchPiece` stays as it was made.
  int32_t latest = 0;
  for (int place : _matched.list) {
    // A place with a colour had a piece when the grid was read, so the board must not have changed
    // since.
    GameObject* piece = _board.getObject(_grid.xOf(place), _grid.yOf(place));
    match->matches.emplace_back(piece);
    if (piece->lastMove > latest) {
      latest = piece->lastMove;
      match->matchPiece = piece;
    }
  }
  return match;
}

// Of each group with a match in it the first place, from the bottom row up.
std::vector<int> BoardMatcher::findMatchingGroups() const {
  std::vector<int> starts;
  for (int y = 0; y < _grid.height(); ++y) {
    for (int x = 0; x < _grid.width(); ++x) {
      const int place = _grid.place(x, y);
      if (!_grid.hasMatch(place)) continue;
      // Cleared at the first match only, so a board without matches is spared the work.
      if (starts.empty()) _visited.assign(BoardGrid::slot(_grid.size()), 0);
      if (_visited[BoardGrid::slot(place)]) continue;
      findGroup(place);
      for (int member : _group.list) _visited[BoardGrid::slot(member)] = 1;
      // Places grow row by row, so the smallest is the leftmost of the group's lowest row. The
      // scan may have met the group higher up, where its match lies, which is why the starts are
      // sorted afterwards.
      starts.push_back(*std::min_element(_group.list.begin(), _group.list.end()));
    }
  }
  std::sort(starts.begin(), starts.end());
  return starts;
}

std::vector<rt::Ref<MatchCombo>> BoardMatcher::getAllMatchesOnBoard() const {
  std::vector<rt::Ref<MatchCombo>> matches;
  _grid.readColors(_board);
  for (int start : findMatchingGroups()) {
    // Searched again because `_group` holds one group at a time and was overwritten by later ones.
    findGroup(start);
    rt::Ref<MatchCombo> match = matchOfGroup();
    // Needs no null check: each start comes from a group in which `hasMatch` found a line or
    // square.
    for (const rt::Ref<GameObject>& piece : match->matches) piece->matchType = match->type;
    matches.push_back(std::move(match));
  }
  return matches;
}

rt::Ref<MatchCombo> BoardMatcher::getMatchOnObject(const GameObject& object) const {
  if (!object.matchable()) return nullptr;
  _grid.readColors(_board);
  // The whole group counts, so a match can come back although the object only touches it and lies
  // in no line itself; `hasMatchOnObject` is stricter.
  findGroup(_grid.place(object.xGrid(), object.yGrid()));
  rt::Ref<MatchCombo> match = matchOfGroup();
  if (!match) return nullptr;
  match->matchPieceTargetX = object.xGrid();
  match->matchPieceTargetY = object.yGrid();
  return match;
}

bool BoardMatcher::hasMatchesOnBoard() const {
  _grid.readColors(_board);
  return _grid.hasMatches();
}

bool BoardMatcher::hasMatchOnObject(const GameObject* object) const {
  if (!object || !object->matchable()) return false;
  const int x = object->xGrid(), y = object->yGrid();
  const MatchColor color = object->color();
  // The same test as `BoardGrid::hasMatch`, asked of the board to spare reading all of it for one
  // piece. Without a border, the bounds have to be checked here, and the two must be changed
  // together.
  auto same = [&](int dx, int dy) {
    if (!_board.isOnBoard(x + dx, y + dy)) return false;
    const GameObject* other = _board.getObject(x + dx, y + dy);
    return other && other->color() == color && other->matchable();
  };
  const bool left = same(-1, 0), right = same(1, 0), above = same(0, 1), below = same(0, -1);
  if ((left && right) || (above && below)) return true;
  if ((left && same(-2, 0)) || (right && same(2, 0)) || (above && same(0, 2)) || (below && same(0, -2)))
    return true;
  if (!_board.config().ENABLE_BUTTERFLY) return false;
  for (int dx : {-1, 1}) {
    // A square needs the side neighbour, the one above or below, and the diagonal between them.
    if (!(dx < 0 ? left : right)) continue;
    if ((above && same(dx, 1)) || (below && same(dx, -1))) return true;
  }
  return false;
}

bool BoardMatcher::hasNeighbour(const GameObject& object, bool (*isFixed)(MatchColor)) const {
  if (!object.matchable()) return false;
  for (Direction way : {Direction::W, Direction::E, Direction::N, Direction::S}) {
    const int x = object.xGrid() + stepX(way), y = object.yGrid() + stepY(way);
    if (!_board.isOnBoard(x, y)) continue;
    const GameObject* other = _board.getObject(x, y);
    // `isFixed` judges the colour that the level gives for the neighbour's key, while the match
    // itself is by the colour that the piece has now.
    if (other && other->type() == Type::MATCH_OBJECT && isFixed(_board.levelColor(other->key())) &&
        other->color() == object.color() && other->matchable()) {
      return true;
    }
  }
  return false;
}

bool BoardMatcher::sameColorAsNearDefinedObject(const GameObject& object) const {
  return hasNeighbour(object, [](MatchColor color) { return isExistCertainColor(color); });
}

bool BoardMatcher::sameColorAsNearNotAnyObject(const GameObject& object) const {
  return hasNeighbour(object,
                      [](MatchColor color) { return color != MatchColor::NONE && color != MatchColor::ANY; });
}

MatchType BoardMatcher::getCombination(GameObjectType first, GameObjectType second, bool butterflies) {
  // With butterflies off, a pair holding one makes nothing, even with a rainbow.
  if (!butterflies && (first == Type::CANDY_BUTTERFLY || second == Type::CANDY_BUTTERFLY))
    return MatchType::NONE;
  return COMBINATION_OF[static_cast<size_t>(first)][static_cast<size_t>(second)];
}

rt::Ref<MatchCombo> BoardMatcher::getSwappedObjectsMatch(GameObject& first, GameObject& second) const {
  const MatchType type = getCombination(first.type(), second.type(), _board.config().ENABLE_BUTTERFLY);
  if (type == MatchType::NONE) return nullptr;
  rt::Ref<MatchCombo> match = rt::make<MatchCombo>();
  match->type = type;
  match->matches = {&first, &second};
  match->matchPiece = &first;
  // Swapping a `ROW_BREAKER` with a `CANDY_BUTTERFLY` makes the butterfly the match piece
  // whichever was moved. Only for a rainbow with an `X_BREAKER` does the list turn round too, so
  // that the `X_BREAKER` comes first.
  if (carrier(type) != Type::NONE && first.type() != carrier(type)) {
    match->matchPiece = &second;
    if (type == MatchType::MATCH_RAINBOW_X) std::swap(match->matches[0], match->matches[1]);
  }
  if (takesPartnersColor(type)) {
    // Exactly one of the two is a rainbow in these kinds, so the other has the colour to take. The
    // piece on the board is changed by this; `getCombination` answers without touching it.
    const bool isFirst = first.type() == Type::RAINBOW;
    (isFirst ? first : second).setColor((isFirst ? second : first).color());
  }
  return match;
}

}  // namespace match
