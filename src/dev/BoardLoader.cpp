#include "dev/BoardLoader.h"

#include "app/Logging.h"
#include "model/GameObjectFactory.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

bool fits(const rt::Value& record, const Board& board) {
  const int x = record["xGrid"].integer(-1), y = record["yGrid"].integer(-1);
  const GameObjectType type = gameObjectType(record["type"].text());
  const bool isKnown = type != GameObjectType::NONE && type != GameObjectType::UNKNOWN;
  return isKnown && x >= 0 && x < board.width() && y >= 0 && y < board.height();
}

// Cells, covers and whatever feeds the board aren't in the file, so they stay.
void replacePieces(Board& board, const rt::Value& records) {
  for (const rt::Ref<GameObject>& piece : AbstractBoard::Objects(board.objects())) {
    if (piece) piece->dispose();
  }
  std::vector<rt::Ref<GameObject>> pieces;
  for (const rt::Value& record : records.items())
    pieces.push_back(GameObjectFactory::createModel(ObjectRecord::read(record), board));
  board.addObjects(pieces);
}

}  // namespace

void BoardLoader::save(const Board& board, rt::AppFolder& folder) {
  const std::string text = rt::writeJson(board.toJSONObject());
  Logging::trace(text);
  if (folder.write(FILE, text))
    rt::logInfo("the board is in ", folder.pathOf(FILE));
  else
    rt::logError(folder.pathOf(FILE), " can't be written");
}

void BoardLoader::load(Board& board, const rt::Folder& folder) {
  const rt::Value data = folder.readJson(FILE);
  if (data.isAbsent()) return;
  const rt::Value& objects = data["objects"];
  if (!objects.isList()) return rt::logError(FILE, ": there are no \"objects\" in it");
  for (const rt::Value& record : objects.items()) {
    if (!fits(record, board)) return rt::logError(FILE, ": no piece of this board: ", rt::writeJson(record));
  }
  if (!board.interactable()) return rt::logWarning("a board can only be loaded while it waits for a move");
  replacePieces(board, objects);
}

}  // namespace match
