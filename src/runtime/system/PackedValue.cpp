/*
 * Turns a value into a tag byte followed by its content, and back. Lists and objects put a count
 * before their items and recurse, so they need no closing mark. The reader takes bytes off the
 * front of a single view as it goes and gives up at the first thing that doesn't fit.
 */
#include "runtime/system/PackedValue.h"

#include <bit>
#include <cstdint>

namespace rt {
namespace {

// Saved files hold these: they never change.
enum Tag : char {
  absent = 'a',
  null = 'n',
  no = 'f',
  yes = 't',
  number = 'd',
  text = 's',
  list = 'l',
  object = 'o'
};

// Bounds the recursion of writer and reader, whatever nesting a value or a file asks for.
constexpr int deepest = 512;

// Seven bits go into each byte, lowest first, and the high bit says that more follow: 300 becomes
// AC 02.
void writeCount(std::string& out, uint64_t count) {
  for (; count >= 0x80; count >>= 7) out += static_cast<char>(count | 0x80);
  out += static_cast<char>(count);
}

void writeText(std::string& out, std::string_view value) {
  writeCount(out, value.size());
  out += value;
}

void write(std::string& out, const Value& value, int depth) {
  if (depth > deepest) {
    out += Tag::null;
    return;
  }
  switch (value.kind()) {
    case Value::Kind::null:
      out += Tag::null;
      break;
    case Value::Kind::boolean:
      out += value.boolean() ? Tag::yes : Tag::no;
      break;
    case Value::Kind::number: {
      out += Tag::number;
      // Shifting writes the lowest byte first on every machine, and as the bits are taken
      // unchanged, -0 comes back as -0.
      uint64_t bits = std::bit_cast<uint64_t>(value.number());
      for (int i = 0; i < 8; ++i) out += static_cast<char>(bits >> (8 * i));
      break;
    }
    case Value::Kind::text:
      out += Tag::text;
      writeText(out, value.text());
      break;
    case Value::Kind::list:
      out += Tag::list;
      writeCount(out, value.size());
      for (const Value& item : value.items()) write(out, item, depth + 1);
      break;
    case Value::Kind::object:
      out += Tag::object;
      writeCount(out, value.size());
      for (const auto& [key, member] : value.members()) {
        writeText(out, key);
        write(out, member, depth + 1);
      }
      break;
    // A kind without a form of its own still takes up an item, so the count written before it
    // stays right.
    default:
      out += Tag::absent;
  }
}

class Reader {
 public:
  explicit Reader(std::string_view bytes) : _rest(bytes) {}

  bool read(Value& value, int depth) {
    if (_rest.empty() || depth > deepest) return false;
    char tag = _rest[0];
    _rest.remove_prefix(1);
    uint64_t count = 0;
    std::string_view word;
    switch (tag) {
      case Tag::absent:
        // The value stays as it was passed in; each caller here passes a fresh one.
        return true;
      case Tag::null:
        value = nullptr;
        return true;
      case Tag::no:
        value = false;
        return true;
      case Tag::yes:
        value = true;
        return true;
      case Tag::number: {
        if (_rest.size() < 8) return false;
        uint64_t bits = 0;
        for (int i = 0; i < 8; ++i)
          bits |= uint64_t(static_cast<unsigned char>(_rest[static_cast<size_t>(i)])) << (8 * i);
        _rest.remove_prefix(8);
        value = std::bit_cast<double>(bits);
        return true;
      }
      case Tag::text:
        if (!readText(word)) return false;
        value = word;
        return true;
      case Tag::list:
        value = Value::list();
        if (!readCount(count)) return false;
        // No memory is set aside by the count: one that promises too much fails as soon as the
        // bytes run out.
        for (; count > 0; --count) {
          Value item;
          if (!read(item, depth + 1)) return false;
          value.push(std::move(item));
        }
        return true;
      case Tag::object:
        value = Value::object();
        if (!readCount(count)) return false;
        for (; count > 0; --count) {
          Value member;
          if (!readText(word) || !read(member, depth + 1)) return false;
          // The key is a view into the input, and it outlasts the reading of the member because
          // each level of the recursion has its own word.
          value.set(word, std::move(member));
        }
        return true;
      default:
        return false;
    }
  }
  bool isAtEnd() const { return _rest.empty(); }

 private:
  bool readCount(uint64_t& count) {
    count = 0;
    // Nine bytes at most, with shifts from 0 to 56, give 63 bits; a tenth could lose bits off the
    // top. A count that goes on longer is refused.
    for (int shift = 0; shift < 63 && !_rest.empty(); shift += 7) {
      auto part = static_cast<unsigned char>(_rest[0]);
      _rest.remove_prefix(1);
      count |= uint64_t(part & 0x7F) << shift;
      if (part < 0x80) return true;
    }
    return false;
  }
  bool readText(std::string_view& word) {
    uint64_t length = 0;
    // Compared with what is left, so a false length can't reach beyond the input.
    if (!readCount(length) || length > _rest.size()) return false;
    word = _rest.substr(0, length);
    _rest.remove_prefix(length);
    return true;
  }

  std::string_view _rest;
};

}  // namespace

std::string packValue(const Value& value) {
  std::string bytes;
  write(bytes, value, 0);
  return bytes;
}

std::optional<Value> unpackValue(std::string_view bytes) {
  Reader reader(bytes);
  Value value;
  // Bytes left over mean that this wasn't one whole value.
  if (!reader.read(value, 0) || !reader.isAtEnd()) return std::nullopt;
  return value;
}

}  // namespace rt
