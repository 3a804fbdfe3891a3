/*
 * Turns an error and the text of its stack trace into plain data for logs. errorAsData gathers
 * type, message and number, then asks stackTraceAsData, which cuts the text at each separator and
 * has frameOf take the pieces apart. Nothing here keeps state, and a trace without frames simply
 * leaves "s" out.
 */
#include "gs/core/APIError.h"

#include "runtime/core/Failure.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

std::string dotted(std::string name) {
  for (size_t at = name.find("::"); at != std::string::npos; at = name.find("::", at))
    name.replace(at, 2, ".");
  return name;
}

// "shop.Till/open()[Till.cpp:12]": whatever is missing is left out.
rt::Value frameOf(std::string_view line) {
  // Works from the back: "[Till.cpp:12]" gives "f" and "l" and is cut off, then the slash splits
  // "shop.Till" from "open()".
  rt::Value frame = rt::Value::object();
  size_t slash = line.find('/');
  const size_t end = line.rfind(']');
  const size_t start = end == std::string_view::npos ? end : line.rfind('[', end);
  if (start != std::string_view::npos && start > 0) {
    const std::string_view place = line.substr(start + 1, end - start - 1);
    const size_t colon = place.find(':');
    frame.set("f", place.substr(0, colon));
    const std::string_view number = colon == std::string_view::npos ? "" : place.substr(colon + 1);
    frame.set("l", rt::toInt(rt::leadingNumber(number).value_or(0)));
    line = line.substr(0, start);
    // In "open()[src/Till.cpp:12]" the slash belongs to the file, so no class is read from it.
    if (slash != std::string_view::npos && slash >= start) slash = std::string_view::npos;
  }
  if (slash != std::string_view::npos) {
    frame.set("c", dotted(std::string(line.substr(0, slash))));
    line = line.substr(slash + 1);
  }
  frame.set("m", line);
  return frame;
}

}  // namespace

std::string ErrorUtils::typeName(const std::exception& error) {
  return dotted(rt::typeName(typeid(error)));
}

int ErrorUtils::errorId(const std::exception& error) {
  // Subclasses such as DataError count too, hence the cast; other errors get 0.
  return dynamic_cast<const APIError*>(&error) ? APIError::ID : 0;
}

rt::Value ErrorUtils::errorAsData(const std::exception& error, std::string_view trace) {
  rt::Value data = rt::Value::object({{"t", typeName(error)}, {"m", error.what()}, {"id", errorId(error)}});
  if (rt::Value frames = stackTraceAsData(trace); frames.isList()) data.set("s", frames);
  return data;
}

rt::Value ErrorUtils::stackTraceAsData(std::string_view trace) {
  constexpr std::string_view separator = "\n\tat ";
  size_t at = trace.find(separator);
  if (at == std::string_view::npos) return nullptr;
  rt::Value frames = rt::Value::list();
  while (at != std::string_view::npos) {
    // Whatever stands before the first separator is no frame and is dropped.
    const size_t first = at + separator.size();
    at = trace.find(separator, first);
    frames.push(frameOf(trace.substr(first, at == std::string_view::npos ? at : at - first)));
  }
  return frames;
}

}  // namespace gs
