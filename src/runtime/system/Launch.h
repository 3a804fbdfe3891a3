#pragma once

#include <string>
#include <vector>

#include "runtime/core/EventDispatcher.h"
#include "runtime/system/Files.h"

namespace rt {

// How the game was started and how it will end. Two games that save into one folder would undo each other's
// progress, so a second start hands its arguments to the first and gives way.
class Launch : public EventDispatcher {
 public:
  // The data are a list of texts. Comes after the start, and again for every later one.
  static constexpr const char* INVOKED = "invoke";

  explicit Launch(AppFolder& folder) : _folder(folder) {}
  ~Launch() override;

  // False when the game already runs: this process has nothing left to do.
  bool begin(const std::vector<std::string>& arguments);
  void update();

  void exit(int code = 0);
  bool isEnding() const { return _isEnding; }
  int exitCode() const { return _exitCode; }

 private:
  AppFolder& _folder;
  int _lock = -1;
  Value _arguments;
  int _frame = 0;
  bool _isEnding = false;
  int _exitCode = 0;
};

}  // namespace rt
