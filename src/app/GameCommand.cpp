/*
 * Turns a line into a command and sends it as an event named after the command. Blanks in the
 * first quoted text are masked before the line is split at blanks, and come back value by value.
 */
#include "app/GameCommand.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "app/StringUtil.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

constexpr std::string_view PROTECTED = "&nbsp;";

}  // namespace

std::string GameCommand::replaceSpace(std::string_view text) {
  const size_t first = text.find('"');
  const size_t last = first == std::string_view::npos ? first : text.find('"', first + 1);
  if (last == std::string_view::npos) return std::string(text);
  std::string result(text.substr(0, first));
  // Starts at the opening quote and keeps it, so that the value can later be read as a JSON
  // string. Tabs are masked too, and return as plain blanks.
  for (char letter : text.substr(first, last - first)) {
    if (std::isspace(static_cast<unsigned char>(letter)))
      result += PROTECTED;
    else
      result += letter;
  }
  return result.append(text.substr(last));
}

std::string GameCommand::restoreSpace(std::string_view text) {
  std::string result(text);
  for (size_t at = result.find(PROTECTED); at != std::string::npos; at = result.find(PROTECTED, at + 1)) {
    result.replace(at, PROTECTED.size(), " ");
  }
  return result;
}

GameCommand GameCommand::fromString(std::string_view text) {
  const std::string line = replaceSpace(text);
  // The words are views into `line`, which must outlive them.
  const std::vector<std::string_view> words = StringUtil::split(line, ' ');
  GameCommand command;
  command.name = words.front();
  // A last key without a value says nothing.
  for (size_t i = 1; i + 1 < words.size(); i += 2) {
    const std::string value = restoreSpace(words[i + 1]);
    const rt::Value parsed = rt::parseJson(value);
    // Drops the first letter of the key: "-offsetX 12" sets offsetX to the number 12. The `min`
    // keeps an empty word from throwing.
    command.param.set(words[i].substr(std::min<size_t>(1, words[i].size())),
                      parsed.isAbsent() ? value : parsed);
  }
  return command;
}

GameCommandDispatcher& GameCommandDispatcher::instance() {
  static rt::Ref<GameCommandDispatcher> dispatcher = rt::make<GameCommandDispatcher>();
  return *dispatcher;
}

void GameCommandDispatcher::executeCommand(const GameCommand& command) {
  GameCommandEvent event(command);
  dispatchEvent(event);
}

}  // namespace match
