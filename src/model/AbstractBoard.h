#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "model/BoardEvents.h"
#include "model/BoardPresenter.h"
#include "model/level/LevelDef.h"
#include "model/level/LevelRequirementDef.h"
#include "model/types/Direction.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Geometry.h"
#include "runtime/core/Object.h"

namespace match {

class GameObject;
class MatchManager;
struct BoardConfig;

// An inlet and the outlet that pieces come out of. One without both ends is no portal.
struct Portal {
  int id = 0;
  int inletX = -1, inletY = -1, outletX = -1, outletY = -1;
  bool isComplete() const { return inletX >= 0 && outletX >= 0; }
};

// In a spawner's data: no collectible comes out of it.
constexpr std::string_view NO_DROP_DOWN = "no_drop_down";

// What lies on a board: nine layers of objects by cell, the goals and the limit, and the lists drawn from the
// layers. Rows count from 0 at the bottom; a cell's key in every layer is row times width plus column. The
// pieces layer goes on above the top row, where new pieces wait. The game's board and the editor's build on
// this one.
class AbstractBoard : public rt::Object {
 public:
  using Objects = std::vector<rt::Ref<GameObject>>;

  AbstractBoard(BoardPresenter& presenter, RandomUtil& random, const BoardConfig& config);
  ~AbstractBoard() override;

  int width() const { return _width; }
  int height() const { return _height; }
  int cells() const { return _width * _height; }
  LevelDef* level() const { return _level.get(); }

  int getKey(int x, int y) const { return y * _width + x; }
  bool isOnBoard(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }
  // None outside; rows above the board exist on the pieces layer only.
  GameObject* getObject(int x, int y, Layer layer = Layer::PIECES) const {
    if (x < 0 || y < 0 || x >= _width) return nullptr;
    const Objects& objects = _layers[static_cast<int>(layer)];
    auto key = static_cast<size_t>(getKey(x, y));
    return key < objects.size() ? objects[key].get() : nullptr;
  }
  // The object of that type on its own layer of the cell.
  GameObject* getObject(int x, int y, GameObjectType type) const;
  // A wall in the cell closes that side of it.
  bool isClosed(int x, int y, Direction side) const;
  const Objects& objects() const { return _layers[static_cast<int>(Layer::PIECES)]; }
  const Objects& layer(Layer layer) const { return _layers[static_cast<int>(layer)]; }
  // Writes one slot and nothing else: what was there is neither disposed nor told. Grows the layer when
  // needed.
  void setObject(int x, int y, Layer layer, rt::Ref<GameObject> object);
  // Two pieces trade cells, with nobody told.
  void exchange(GameObject& first, GameObject& second);
  // Makes a layer's list afresh, for the board factory.
  void resetLayer(Layer layer);

  // Places one object over whatever was in its slot, which stays undisposed.
  void addObject(rt::Ref<GameObject> object);
  // Places objects; whoever stood in a slot is disposed.
  void addObjects(const std::vector<rt::Ref<GameObject>>& objects);
  // Frees the slot that holds this very object.
  void removeReference(GameObject& object);
  void removeObjects(const std::vector<rt::Ref<GameObject>>& objects);
  // Puts one object in the place of another, which is disposed.
  void morphObject(GameObject& oldObject, rt::Ref<GameObject> newObject);

  // False, with the board empty, for a level without cells.
  virtual bool loadLevel(LevelDef& level);
  // Disposes everything on the board.
  virtual void clear();
  virtual void reset();
  virtual void resetForReplay();

  rt::Value toJSONObject() const;
  void fromJSONObject(const rt::Value& record);

  // ---- Level colours and glass as the level was designed, by cell key
  MatchColor levelColor(int key) const { return _levelColors[static_cast<size_t>(key)]; }
  bool levelGlass(int key) const { return _levelGlass[static_cast<size_t>(key)]; }

  // ---- For pieces
  // None on the editor's board.
  MatchManager* matchManager() const { return _matchManager; }
  BoardPresenter& presenter() const { return *_presenter; }
  RandomUtil& random() const { return *_random; }
  const BoardConfig& config() const { return *_config; }
  bool isGameBoard() const { return _matchManager; }
  // Counts the steps of the turn, from 1; the stamp of a piece's last move.
  int32_t turnStep() const { return _turnStep; }
  // Counts the swaps: a piece that came after the last one is new.
  int32_t swaps() const { return _swaps; }
  // Has been marked for the first time in this step: it hears when the step has been shown.
  void marked(GameObject& object);

  BoardEvents events;
  void send(BoardEventType type, GameObject* object = nullptr) { events.send({type, object}); }

  std::vector<rt::Ref<LevelRequirementDef>> goals;
  rt::Ref<LevelRequirementDef> limit;
  // Pieces that explode one a step, the last one first.
  std::vector<rt::Ref<GameObject>> explodeQueue;
  // The level's forced records; the spawner takes from the end.
  std::vector<rt::Value> forcedSpawnQueue;
  // By id.
  std::vector<Portal> portals;
  std::vector<rt::Ref<GameObject>> spawners;
  std::vector<rt::Ref<GameObject>> collectors;
  // Where the upper left corner of each cell's floor is seen, in the view's space and by cell key. Holes have
  // no floor. Tutorials cut their windows there.
  std::map<std::string, rt::Point> tileSpritePos;
  void addTileSpritePos(const std::string& key, rt::Point place) { tileSpritePos[key] = place; }
  // While set, the turn stands still.
  bool paused = false;

 protected:
  void onDispose() override;
  void initPortals();
  void initSpawners();
  void initCollectors();
  // Reads what the level's cells say about colours and glass.
  void readLevelCells();

  int _width = 0;
  int _height = 0;
  rt::Ref<LevelDef> _level;
  std::array<Objects, NUM_OF_LAYER> _layers;
  MatchManager* _matchManager = nullptr;
  int32_t _turnStep = 1;
  int32_t _swaps = 0;
  std::vector<rt::Ref<GameObject>> _marked;
  std::vector<MatchColor> _levelColors;
  std::vector<bool> _levelGlass;

 private:
  void place(rt::Ref<GameObject> object);

  BoardPresenter* _presenter;
  RandomUtil* _random;
  const BoardConfig* _config;
};

}  // namespace match
