/*
 * Draws a board's floor with its rim, and the mask that repeats the background over its holes.
 * Both walk the cells and ask isHole(), and both use addEdges() for the rim, so that the pieces of
 * rim on the mask lie exactly over those of the floor. The mask's images take their texture
 * corners from their place on the stage, which Holes works out again before drawing whenever the
 * board or the stage has changed.
 */
#include "view/TilesBuilder.h"

#include "model/GameObject.h"
#include "runtime/stage/Image.h"
#include "view/GameSprite.h"
#include "view/LevelBackground.h"

namespace match {
namespace {

// What lies outside the board is a hole too.
bool isHole(const AbstractBoard& board, int x, int y) {
  // This comes first, so that getObject() is only asked for cells on the board.
  if (!board.isOnBoard(x, y)) return true;
  const GameObject* object = board.getObject(x, y);
  // A cell without an object is no hole: it still has a floor.
  return object && isOffBoard(object->type());
}

double topOf(const AbstractBoard& board, int y) {
  // Rows count upwards on the board but downwards on the stage. With 9 rows, row 8 gives 0 and row
  // 0 gives 8 cells.
  return (board.height() - 1 - y) * GameSprite::CELL;
}

// A side of a cell: its outward step, and the step along it towards its first end.
struct Side {
  const char* name;
  int outX, outY, firstX, firstY;
  const char *first, *second;
};
// The step to the second end is the first one negated. The names are parts of texture names, so
// they can't be changed alone.
constexpr Side SIDES[] = {
    {"top", 0, 1, -1, 0, "left", "right"},
    {"bottom", 0, -1, -1, 0, "left", "right"},
    {"left", -1, 0, 0, 1, "top", "bottom"},
    {"right", 1, 0, 0, 1, "top", "bottom"},
};

// The part of the background that lies behind the board's holes. The board may shake or slide, and the stage
// may turn: it follows.
class Holes : public rt::Container {
 public:
  bool beforeDraw() override {
    const rt::Stage* at = stage();
    if (!at || childCount() == 0) return false;
    const rt::Point size = {at->stageWidth(), at->stageHeight()};
    const rt::Matrix place = matrixTo(nullptr);
    // Corners are set only after a move or a change of size. A hole that is added later goes
    // unnoticed here, so buildMask() adds them all before the mask is handed out.
    if (place == _place && size == _size) return true;
    _place = place;
    _size = size;
    for (int i = 0; i < childCount(); ++i) {
      // The cast is unchecked: nothing but images may be added to this container.
      auto& hole = static_cast<rt::Image&>(*childAt(i));
      for (int corner = 0; corner < 4; ++corner) {
        const rt::Point own = {corner % 2 * hole.ownWidth(), corner / 2 * hole.ownHeight()};
        // The corner goes from the image to this container, then to the stage, then to the
        // picture.
        hole.setCorner(corner,
                       LevelBackground::placeBehind(place.apply(hole.matrix().apply(own)), size.x, size.y));
      }
    }
    return true;
  }

 private:
  rt::Matrix _place;
  rt::Point _size;
};

}  // namespace

rt::Ref<rt::Image> TilesBuilder::add(const std::string& texture, rt::Container& to) {
  const auto image = rt::make<rt::Image>(_services.texture(texture));
  to.addChild(image);
  return image;
}

void TilesBuilder::addEdges(const AbstractBoard& board, int x, int y, bool inside, rt::Container& edges) {
  for (const Side& side : SIDES) {
    const int outX = x + side.outX, outY = y + side.outY;
    // The cell itself must not be a hole. The mask leaves out sides that face beyond the board.
    if (!isHole(board, outX, outY) || (inside && !board.isOnBoard(outX, outY))) continue;
    // At each end the rim turns towards a cell that juts out, goes on along the next one, or turns around the
    // corner.
    const auto end = [&](const char* name, int stepX, int stepY) -> std::string {
      // The diagonal cell is asked first, then the neighbour along the side. A cell alone has
      // "top_left_corner_right_corner" above it; a cell in the middle of a straight upper border
      // has "top_top_top".
      if (!isHole(board, outX + stepX, outY + stepY)) return std::string(name) + "_bevel";
      return isHole(board, x + stepX, y + stepY) ? std::string(name) + "_corner" : side.name;
    };
    const std::string first = end(side.first, side.firstX, side.firstY),
                      second = end(side.second, -side.firstX, -side.firstY);
    const auto edge = add(std::string(side.name) + "_" + first + "_" + second, edges);
    const double width = edge->ownWidth(), height = edge->ownHeight();
    rt::Point place = {x * GameSprite::CELL, topOf(board, y)};
    if (side.outY != 0) {
      // These hold the corners,
      if (first.ends_with("corner")) place.x -= height;
      place.y += side.outY > 0 ? -height : GameSprite::CELL;
    } else {
      // and these leave them out.
      if (first.ends_with("bevel")) place.y += width;
      place.x += side.outX < 0 ? -width : GameSprite::CELL;
    }
    edge->setPosition(place.x, place.y);
  }
}

void TilesBuilder::buildTiles(AbstractBoard& board) {
  // Positions of an earlier build would otherwise stay for cells that are holes now.
  board.tileSpritePos.clear();
  const auto floor = rt::make<rt::Container>(), edges = rt::make<rt::Container>();
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) {
      if (isHole(board, x, y)) continue;
      const rt::Point place = {x * GameSprite::CELL, topOf(board, y)};
      add((x + y) % 2 ? "dark_tile" : "light_tile", *floor)->setPosition(place.x, place.y);
      board.addTileSpritePos(LevelDef::cellKey(x, y), place);
      addEdges(board, x, y, false, *edges);
    }
  }
  // The rim is added after all the tiles, so no neighbouring tile covers it; flattening waits
  // until everything is in place.
  floor->addChild(edges);
  floor->flatten();
  _tiles.addChild(floor);
}

rt::Ref<rt::Container> TilesBuilder::buildMask(const AbstractBoard& board) {
  const auto mask = rt::make<rt::Container>(), edges = rt::make<rt::Container>();
  const auto holes = rt::make<Holes>();
  const rt::Ref<rt::Texture> background = LevelBackground::getBG(_services, board.level());
  for (int y = 0; y < board.height(); ++y) {
    for (int x = 0, first = 0; x < board.width(); ++x) {
      if (!isHole(board, x, y)) {
        // Holes side by side in a row share one image, and `first` is where the current run
        // begins. In a row of 6 with holes at 0, 1 and 5, the image that ends at 1 is 2 cells
        // wide; cell 4 then sets `first` to 5, and the last image is 1 wide.
        first = x + 1;
        addEdges(board, x, y, true, *edges);
      } else if (x + 1 == board.width() || !isHole(board, x + 1, y)) {
        const auto hole = rt::make<rt::Image>(background);
        hole->setOwnSize((x + 1 - first) * GameSprite::CELL, GameSprite::CELL);
        hole->setPosition(first * GameSprite::CELL, topOf(board, y));
        holes->addChild(hole);
      }
    }
  }
  // The holes go below the rim and aren't flattened, since their corners change when the board
  // moves.
  mask->addChild(holes);
  if (edges->childCount() > 0) {
    edges->flatten();
    mask->addChild(edges);
  }
  return mask;
}

}  // namespace match
