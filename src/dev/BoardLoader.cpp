/*
 * Writes a board as JSON to a chosen file and reads its pieces back. Loading goes from the chooser
 * to read(), which checks the whole file and the state of the board before replacePieces() changes
 * anything.
 */
#include "dev/BoardLoader.h"

#include <fstream>

#include "app/Logging.h"
#include "model/GameObjectFactory.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Files.h"
#include "ui/workbench/FileChooser.h"

namespace match {
namespace {

// A missing coordinate reads as -1 and so fails the range check, as does one equal to the width or
// height.
bool fits(const rt::Value& record, const Board& board) {
  const int x = record["xGrid"].integer(-1), y = record["yGrid"].integer(-1);
  const GameObjectType type = gameObjectType(record["type"].text());
  const bool isKnown = type != GameObjectType::NONE && type != GameObjectType::UNKNOWN;
  return isKnown && x >= 0 && x < board.width() && y >= 0 && y < board.height();
}

// Cells, covers and whatever feeds the board aren't in the file, so they stay.
void replacePieces(Board& board, const rt::Value& records) {
  // Goes over a copy, so that the board's own list may change while pieces are disposed of.
  for (const rt::Ref<GameObject>& piece : AbstractBoard::Objects(board.objects())) {
    if (piece) piece->dispose();
  }
  std::vector<rt::Ref<GameObject>> pieces;
  for (const rt::Value& record : records.items())
    pieces.push_back(GameObjectFactory::createModel(ObjectRecord::read(record), board));
  board.addObjects(pieces);
}

}  // namespace

void BoardLoader::save(const Board& board) {
  const std::string text = rt::writeJson(board.toJSONObject());
  Logging::trace(text);
  // The text is copied into the callback, which can run after save() has returned.
  FileChooser::save(FILE, [text](const std::filesystem::path& file) {
    if (file.empty()) return;
    std::ofstream stream(file, std::ios::binary);
    // Flushed within the condition, so that a write that fails only when the buffer is emptied is
    // reported too.
    if (stream << text && stream.flush())
      rt::logInfo("the board is in ", file.string());
    else
      rt::logError(file.string(), " can't be written");
  });
}

void BoardLoader::load(Board& board) {
  // The board may be gone by the time a file is chosen, hence the weak reference.
  FileChooser::open("", [target = rt::Weak<Board>(&board)](const std::filesystem::path& file) {
    if (target && !file.empty()) read(file, *target);
  });
}

void BoardLoader::read(const std::filesystem::path& file, Board& board) {
  const rt::Value data = rt::Folder(file.parent_path().string()).readJson(file.filename().string());
  if (data.isAbsent()) return;
  const rt::Value& objects = data["objects"];
  if (!objects.isList()) return rt::logError(file.string(), ": there are no \"objects\" in it");
  // All records are checked before the first piece goes; a single bad one leaves the board
  // untouched.
  for (const rt::Value& record : objects.items()) {
    if (!fits(record, board))
      return rt::logError(file.string(), ": no piece of this board: ", rt::writeJson(record));
  }
  if (!board.interactable()) return rt::logWarning("a board can only be loaded while it waits for a move");
  replacePieces(board, objects);
}

}  // namespace match
