#include "model/AbstractBoard.h"

#include <algorithm>

#include "model/GameObject.h"
#include "model/GameObjectFactory.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

size_t slot(int key) {
  return static_cast<size_t>(key);
}

}  // namespace

AbstractBoard::AbstractBoard(BoardPresenter& presenter, RandomUtil& random, const BoardConfig& config)
    : _presenter(&presenter), _random(&random), _config(&config) {}

AbstractBoard::~AbstractBoard() = default;

void AbstractBoard::onDispose() {
  clear();
  rt::Object::onDispose();
}

GameObject* AbstractBoard::getObject(int x, int y, GameObjectType type) const {
  GameObject* object = getObject(x, y, getLayerIdFromType(type));
  return object && object->type() == type ? object : nullptr;
}

bool AbstractBoard::isClosed(int x, int y, Direction side) const {
  const GameObject* wall = getObject(x, y, Layer::OVER);
  return wall && isAmong(wall->type(), WALL) && wall->closes(side);
}

void AbstractBoard::setObject(int x, int y, Layer layer, rt::Ref<GameObject> object) {
  Objects& objects = _layers[static_cast<int>(layer)];
  const size_t key = slot(getKey(x, y));
  if (key >= objects.size()) {
    if (!object) return;
    objects.resize(key + 1);
  }
  objects[key] = std::move(object);
}

void AbstractBoard::exchange(GameObject& first, GameObject& second) {
  Objects& objects = _layers[static_cast<int>(Layer::PIECES)];
  std::swap(objects[slot(first.key())], objects[slot(second.key())]);
  const int x = first.xGrid(), y = first.yGrid();
  first.setCell(second.xGrid(), second.yGrid());
  second.setCell(x, y);
}

void AbstractBoard::resetLayer(Layer layer) {
  const int rows = layer == Layer::PIECES ? 2 * _height : _height;
  Objects& objects = _layers[static_cast<int>(layer)];
  objects.clear();
  objects.resize(slot(rows * _width));
}

void AbstractBoard::place(rt::Ref<GameObject> object) {
  GameObject& placed = *object;
  setObject(placed.xGrid(), placed.yGrid(), placed.layer(), std::move(object));
  placed.onAddedToBoard();
}

void AbstractBoard::addObject(rt::Ref<GameObject> object) {
  GameObject& placed = *object;
  place(std::move(object));
  presenter().added(placed);
}

void AbstractBoard::addObjects(const std::vector<rt::Ref<GameObject>>& objects) {
  for (const rt::Ref<GameObject>& object : objects) {
    if (GameObject* standing = getObject(object->xGrid(), object->yGrid(), object->layer()))
      standing->dispose();
    place(object);
  }
  for (const rt::Ref<GameObject>& object : objects) presenter().added(*object);
}

void AbstractBoard::removeReference(GameObject& object) {
  // A level may keep an object on another layer than its kind's.
  const size_t key = slot(object.key());
  for (Objects& layer : _layers) {
    if (key < layer.size() && layer[key] == &object) {
      layer[key] = nullptr;
      return;
    }
  }
}

void AbstractBoard::removeObjects(const std::vector<rt::Ref<GameObject>>& objects) {
  for (const rt::Ref<GameObject>& object : objects) object->dispose();
}

void AbstractBoard::morphObject(GameObject& oldObject, rt::Ref<GameObject> newObject) {
  rt::Ref<GameObject> keep(&oldObject);
  newObject->setCell(oldObject.xGrid(), oldObject.yGrid());
  oldObject.beforeMorph(*newObject);
  oldObject.dispose();
  addObjects({std::move(newObject)});
}

void AbstractBoard::marked(GameObject& object) {
  _marked.emplace_back(&object);
}

bool AbstractBoard::loadLevel(LevelDef& level) {
  rt::Ref<LevelDef> keep(&level);
  reset();
  // Twice what a screen has room for.
  constexpr int LARGEST = 20;
  if (std::min(level.width, level.height) <= 0 || std::max(level.width, level.height) > LARGEST) {
    rt::logError("level ", level.id(), " has ", level.width, " by ", level.height,
                 " cells, which is no board");
    return false;
  }
  _level = keep;
  _width = level.width;
  _height = level.height;
  readLevelCells();
  return true;
}

void AbstractBoard::readLevelCells() {
  _levelColors.assign(slot(cells()), MatchColor::NONE);
  _levelGlass.assign(slot(cells()), false);
  for (int y = 0; y < _height; ++y) {
    for (int x = 0; x < _width; ++x) {
      const std::string cell = LevelDef::cellKey(x, y);
      const size_t key = slot(getKey(x, y));
      if (_level->hasColorDefined(cell))
        _levelColors[key] = matchColor(_level->objects()[cell]["color"].text());
      _levelGlass[key] = _level->underGlass(cell);
    }
  }
}

void AbstractBoard::clear() {
  presenter().boardReset();
  for (Objects& layer : _layers) {
    // Whoever is disposed frees its own slot, so the list is walked by place.
    for (size_t i = 0; i < layer.size(); ++i) {
      if (rt::Ref<GameObject> object = layer[i]) object->dispose();
    }
    layer.clear();
  }
  explodeQueue.clear();
  tileSpritePos.clear();
  _marked.clear();
}

void AbstractBoard::reset() {
  clear();
  _level = nullptr;
  _width = _height = 0;
  paused = false;
}

void AbstractBoard::resetForReplay() {
  clear();
}

void AbstractBoard::initPortals() {
  portals.clear();
  for (const rt::Ref<GameObject>& object : layer(Layer::ENDS)) {
    if (!object) continue;
    const bool inlet = object->type() == GameObjectType::PORTAL_INLET;
    if (!inlet && object->type() != GameObjectType::PORTAL_OUTLET) continue;
    const int id = rt::toInt(rt::toNumber(object->data()));
    auto portal =
        std::find_if(portals.begin(), portals.end(), [id](const Portal& known) { return known.id >= id; });
    if (portal == portals.end() || portal->id != id) portal = portals.insert(portal, Portal{id});
    (inlet ? portal->inletX : portal->outletX) = object->xGrid();
    (inlet ? portal->inletY : portal->outletY) = object->yGrid();
  }
}

void AbstractBoard::initSpawners() {
  spawners.clear();
  for (const rt::Ref<GameObject>& object : layer(Layer::ENDS)) {
    if (!object || object->type() != GameObjectType::SPAWNER) continue;
    const rt::Value& data = object->data();
    if (data.isText() && data.text() != NO_DROP_DOWN) {
      object->setData({});
    } else if (data.isObject() && data["name"]) {
      object->setData(_level->spawners[data["name"].text()].clone());
    }
    spawners.push_back(object);
  }
}

void AbstractBoard::initCollectors() {
  collectors.clear();
  for (const rt::Ref<GameObject>& object : layer(Layer::ENDS)) {
    if (object && object->type() == GameObjectType::COLLECTOR) collectors.push_back(object);
  }
  const bool collects = std::any_of(goals.begin(), goals.end(), [](const rt::Ref<LevelRequirementDef>& goal) {
    return goal->type == LevelRequirementDef::Type::COLLECT;
  });
  if (!collects || !collectors.empty()) return;
  rt::logInfo("LEVEL LACKS COLLECTORS. ADDING AUTOMATICALLY.");
  for (int x = 0; x < _width; ++x) {
    collectors.push_back(GameObjectFactory::createModel(GameObjectType::COLLECTOR, x, 0, *this));
  }
  addObjects(collectors);
}

rt::Value AbstractBoard::toJSONObject() const {
  rt::Value records = rt::Value::list();
  for (const rt::Ref<GameObject>& object : objects()) {
    if (object) records.push(object->toJSONObject());
  }
  return rt::Value::object({{"objects", records}});
}

void AbstractBoard::fromJSONObject(const rt::Value& record) {
  clear();
  std::vector<rt::Ref<GameObject>> made;
  for (const rt::Value& item : record["objects"].items()) {
    if (auto object = GameObjectFactory::createModel(ObjectRecord::read(item), *this))
      made.push_back(std::move(object));
  }
  addObjects(made);
}

}  // namespace match
