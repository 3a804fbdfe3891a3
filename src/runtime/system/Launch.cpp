/*
 * Lets one process per folder run by holding a lock on the folder itself, and turns arguments into
 * INVOKED events. A start that finds the lock taken leaves its arguments as a JSON file in a
 * subfolder; the running process looks there from update.
 */
#include "runtime/system/Launch.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace rt {
namespace {

constexpr const char* letters = "invoke";
// Looking for another start needn't happen in every frame.
constexpr int framesBetweenLooks = 15;

}  // namespace

Launch::~Launch() {
  if (_lock >= 0) close(_lock);
}

bool Launch::begin(const std::vector<std::string>& arguments) {
  Value list = Value::list();
  for (const std::string& argument : arguments) list.push(argument);
  if (!_folder.create()) logError(_folder.path(), ": this folder can't be made, so nothing will be saved");
  // With O_CLOEXEC no started program inherits the descriptor and holds the lock beyond this
  // process.
  _lock = ::open(_folder.path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  // Only a lock held elsewhere turns a start away; after another failure the game runs without
  // one.
  if (_lock >= 0 && flock(_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
    _folder.write(join(letters, '/', getpid(), ".json"), writeJson(list));
    return false;
  }
  if (_folder.exists(letters)) _folder.remove(letters);
  _arguments = std::move(list);
  return true;
}

void Launch::update() {
  // Taken out before the dispatch, so the start is announced once.
  if (Value arguments = std::exchange(_arguments, {}); !arguments.isAbsent()) {
    dispatchEventWith(INVOKED, false, std::move(arguments));
  }
  if (++_frame % framesBetweenLooks != 0 || !_folder.exists(letters)) return;
  for (const std::string& name : _folder.list(letters)) {
    if (!name.ends_with(".json")) continue;
    std::string letter = join(letters, '/', name);
    Value arguments = _folder.readJson(letter);
    _folder.remove(letter);
    if (arguments.isList()) dispatchEventWith(INVOKED, false, std::move(arguments));
  }
}

void Launch::exit(int code) {
  _isEnding = true;
  _exitCode = code;
}

}  // namespace rt
