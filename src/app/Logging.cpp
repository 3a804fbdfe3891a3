/*
 * Logs values as one error line that starts with the caller's file and line, as in "game:
 * Shop.cpp:42, 7".
 */
#include "app/Logging.h"

#include "runtime/core/Numbers.h"

namespace match {

const gs::Logger& Logging::logger() {
  static const gs::Logger logger = gs::getLogger("com.vessoria.framework.utils.Logging");
  return logger;
}

void Logging::logToKibana(std::initializer_list<rt::Value> values, std::source_location place) {
  rt::Value::List items = values;
  // The switch counts only with at least one value before it, and both are cut from the line.
  if (items.size() >= 3 && items[items.size() - 2] == rt::Value("mVerbose")) {
    if (!items.back()) return;
    items.resize(items.size() - 2);
  }
  const std::string_view file = place.file_name();
  // Without a slash, `rfind` gives npos, and npos + 1 is 0: the whole name stays.
  std::string line = rt::join("game: ", file.substr(file.rfind('/') + 1), ':', place.line());
  for (const rt::Value& item : items) line += ", " + (item.isNone() ? std::string("null") : rt::toText(item));
  // One text for one fault: the server tells repeated lines by it.
  logger().error(line);
}

}  // namespace match
