/*
 * Turns JSON text into a `Value` and a `Value` back into text. `parseJson` lets RapidJSON's reader
 * call `Builder`, which keeps the open lists and objects on a stack and puts each finished value
 * into the one around it. `writeJson` goes the other way: `write` calls itself for nested values
 * and appends everything to one string.
 */
#include "runtime/core/Json.h"

#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "runtime/core/Numbers.h"
#include "runtime/core/Utf8.h"

namespace rt {
namespace {

// Deeper than any file of ours; a hostile one must not exhaust the stack when its value is freed.
constexpr size_t deepest = 512;

// For {"a":[1]} the object is pushed, "a" is kept as its key, the list is pushed and 1 goes into
// it. The end of the list puts it under "a", and the end of the object makes that the result. A
// callback that returns false stops the reader.
struct Builder : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
  struct Level {
    Value value;
    std::string key;
  };
  Value result;
  std::vector<Level> levels;
  bool tooDeep = false;

  bool put(Value value) {
    if (levels.empty()) {
      result = std::move(value);
    } else if (levels.back().value.isList()) {
      levels.back().value.push(std::move(value));
    } else {
      levels.back().value.set(levels.back().key, std::move(value));
    }
    return true;
  }
  bool open(Value value) {
    // Counted before the push: with 512 levels open, the next one sets the flag and ends the
    // parse. `parseJson` reads the flag to choose its message.
    tooDeep = levels.size() >= deepest;
    levels.push_back({std::move(value), {}});
    return !tooDeep;
  }
  bool close() {
    // Taken off the stack before `put`, which must find the surrounding value on top, or no level
    // at all for the outermost.
    Value done = std::move(levels.back().value);
    levels.pop_back();
    return put(std::move(done));
  }

  bool Null() { return put(nullptr); }
  bool Bool(bool value) { return put(value); }
  // The library's own reading takes "0e71" for a huge number.
  bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
    return put(*wholeNumber({text, length}));
  }
  // The length is passed on, so an escaped zero character doesn't cut the text short.
  bool String(const char* text, rapidjson::SizeType length, bool) { return put(std::string(text, length)); }
  bool Key(const char* text, rapidjson::SizeType length, bool) {
    levels.back().key.assign(text, length);
    return true;
  }
  bool StartObject() { return open(Value::object()); }
  bool StartArray() { return open(Value::list()); }
  bool EndObject(rapidjson::SizeType) { return close(); }
  bool EndArray(rapidjson::SizeType) { return close(); }
};

// Half a letter, as one that was cut somewhere, would keep others from reading any of it.
void writeText(std::string& out, std::string_view given) {
  constexpr char digits[] = "0123456789abcdef";
  const auto isPlain = [](char letter) { return static_cast<unsigned char>(letter) < 0x80; };
  // Plain ASCII skips the way through `fromUtf8` and back.
  const std::string text(std::ranges::all_of(given, isPlain) ? std::string(given) : toUtf8(fromUtf8(given)));
  out += '"';
  for (char letter : text) {
    switch (letter) {
      case '"':
        out += "\\\"";
        break;
      case '\\':
        out += "\\\\";
        break;
      case '\n':
        out += "\\n";
        break;
      case '\r':
        out += "\\r";
        break;
      case '\t':
        out += "\\t";
        break;
      default:
        if (static_cast<unsigned char>(letter) < 0x20) {
          out += "\\u00";
          out += digits[letter >> 4];
          out += digits[letter & 15];
        } else {
          out += letter;
        }
    }
  }
  out += '"';
}

void breakLine(std::string& out, int indent, int depth) {
  if (indent <= 0) return;
  out += '\n';
  out.append(static_cast<size_t>(indent * depth), ' ');
}

// Asked for members of objects only. In a list such an item becomes null instead, so that the
// items behind it keep their index.
bool canWrite(const Value& value) {
  return !value.isAbsent() && !value.isInstance() && !value.isFunction();
}

void write(std::string& out, const Value& value, int indent, int depth) {
  switch (value.kind()) {
    case Value::Kind::boolean:
      out += value.boolean() ? "true" : "false";
      break;
    case Value::Kind::number:
      out += std::isfinite(value.number()) ? numberText(value.number()) : "null";
      break;
    case Value::Kind::text:
      writeText(out, value.text());
      break;
    case Value::Kind::list: {
      out += '[';
      bool first = true;
      for (const Value& item : value.items()) {
        if (!first) out += ',';
        first = false;
        breakLine(out, indent, depth + 1);
        write(out, item, indent, depth + 1);
      }
      // An empty list stays "[]" on one line, even when indented.
      if (!first) breakLine(out, indent, depth);
      out += ']';
      break;
    }
    case Value::Kind::object: {
      out += '{';
      bool first = true;
      for (const auto& [key, item] : value.members()) {
        // Skipped before `first` is touched, so a left-out member leaves no comma, and an object
        // with nothing else becomes "{}".
        if (!canWrite(item)) continue;
        if (!first) out += ',';
        first = false;
        breakLine(out, indent, depth + 1);
        writeText(out, key);
        out += indent > 0 ? ": " : ":";
        write(out, item, indent, depth + 1);
      }
      if (!first) breakLine(out, indent, depth);
      out += '}';
      break;
    }
    default:
      out += "null";
  }
}

}  // namespace

std::string ParseError::at(std::string_view file) const {
  std::string text(file);
  if (line > 0) text += ":" + std::to_string(line) + ":" + std::to_string(column);
  return text + ": " + message;
}

void locate(std::string_view text, size_t offset, ParseError& error) {
  error.line = error.column = 1;
  for (char letter : text.substr(0, offset)) {
    if (letter == '\n') {
      ++error.line;
      error.column = 1;
    } else {
      ++error.column;
    }
  }
}

Value parseJson(std::string_view text, ParseError* error) {
  constexpr std::string_view mark = "\xEF\xBB\xBF";
  // Cut off before the stream is made, so the reader's error offset and the text given to `locate`
  // start at the same byte.
  if (text.substr(0, mark.size()) == mark) text.remove_prefix(mark.size());
  rapidjson::MemoryStream stream(text.data(), text.size());
  rapidjson::Reader reader;
  Builder builder;
  // The first flag sends every number to `RawNumber` as text; the second keeps the reader from
  // using up the call stack on nested input.
  constexpr unsigned flags = rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseIterativeFlag;
  if (reader.Parse<flags>(stream, builder)) return builder.result;
  if (error) {
    error->message =
        builder.tooDeep ? "nested too deeply" : rapidjson::GetParseError_En(reader.GetParseErrorCode());
    locate(text, reader.GetErrorOffset(), *error);
  }
  return {};
}

std::string writeJson(const Value& value, int indent) {
  std::string out;
  write(out, value, indent, 0);
  return out;
}

}  // namespace rt
