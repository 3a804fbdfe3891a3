/*
 * Writes and reads the byte form of a compiled expression. putTables stores the names and then the
 * constants, so takeNames must run before takeConstants on the same place, which moves on past
 * whatever was read. Reading goes through takeBytes, which throws instead of running past the end.
 */
#include "gs/expr/Program.h"

#include <bit>

#include "gs/expr/ExpressionError.h"

namespace gs::expr {
namespace {

// Constants begin with their kind.
enum Kind : char { NUMBER, TEXT, TRUE, FALSE, NONE };

std::string_view takeBytes(std::string_view bytes, size_t& place, size_t size) {
  // Comparing with what is left, not adding place and size, avoids a sum that overflows; the first
  // test keeps the subtraction from wrapping. At place 6 of 8, taking 4 fails as 4 > 2.
  if (place > bytes.size() || size > bytes.size() - place) throw ExpressionError("End of data");
  const std::string_view taken = bytes.substr(place, size);
  place += size;
  return taken;
}

// Bounds a count before a vector of that size is allocated.
size_t takeCount(std::string_view bytes, size_t& place) {
  const int32_t count = Program::take(bytes, place);
  // Each has at least a byte.
  if (count < 0 || static_cast<size_t>(count) > bytes.size()) throw ExpressionError("End of data");
  return static_cast<size_t>(count);
}

}  // namespace

void Program::put(std::string& bytes, int32_t number) {
  bytes.resize(bytes.size() + 4);
  putAt(bytes, bytes.size() - 4, number);
}

void Program::putAt(std::string& bytes, size_t place, int32_t number) {
  const auto bits = static_cast<uint32_t>(number);
  // Shifts by 24, 16, 8 and 0: 258 becomes 0, 0, 1, 2. The four bytes must exist already.
  for (size_t i = 0; i < 4; ++i) bytes[place + i] = static_cast<char>(bits >> (24 - 8 * i));
}

int32_t Program::take(std::string_view bytes, size_t& place) {
  uint32_t bits = 0;
  // Goes through unsigned char, as a negative char would also set the bits of the bytes before it.
  for (const char byte : takeBytes(bytes, place, 4)) bits = bits << 8 | static_cast<unsigned char>(byte);
  return static_cast<int32_t>(bits);
}

void Program::putTables(std::string& bytes, const std::vector<std::string>& names,
                        const std::vector<rt::Value>& constants) {
  put(bytes, static_cast<int32_t>(names.size()));
  for (const std::string& name : names) {
    // A name's length has two bytes, the high one first: 300 is 1, 44.
    if (name.size() > 0xFFFF) throw ExpressionError("Name is too long");
    bytes += static_cast<char>(name.size() >> 8);
    bytes += static_cast<char>(name.size());
    bytes += name;
  }
  put(bytes, static_cast<int32_t>(constants.size()));
  for (const rt::Value& each : constants) {
    bytes += each.isNumber() ? NUMBER : each.isText() ? TEXT : each.isNull() ? NONE : each ? TRUE : FALSE;
    if (each.isNumber()) {
      // Stored bit for bit, so the number comes back without rounding.
      const auto bits = std::bit_cast<uint64_t>(each.number());
      put(bytes, static_cast<int32_t>(bits >> 32));
      put(bytes, static_cast<int32_t>(bits));
    } else if (each.isText()) {
      put(bytes, static_cast<int32_t>(each.text().size()));
      bytes += each.text();
    }
  }
}

std::vector<std::string> Program::takeNames(std::string_view bytes, size_t& place) {
  std::vector<std::string> names(takeCount(bytes, place));
  for (std::string& name : names) {
    const std::string_view size = takeBytes(bytes, place, 2);
    name = takeBytes(
        bytes, place,
        static_cast<size_t>(static_cast<unsigned char>(size[0]) << 8 | static_cast<unsigned char>(size[1])));
  }
  return names;
}

std::vector<rt::Value> Program::takeConstants(std::string_view bytes, size_t& place) {
  std::vector<rt::Value> constants(takeCount(bytes, place));
  for (rt::Value& each : constants) {
    const char kind = takeBytes(bytes, place, 1)[0];
    if (kind == NUMBER) {
      // Separate initialisers make sure that the high half is read first; within one expression
      // the two calls could run in either order.
      const auto high = static_cast<uint32_t>(take(bytes, place)),
                 low = static_cast<uint32_t>(take(bytes, place));
      each = std::bit_cast<double>(uint64_t{high} << 32 | low);
    } else if (kind == TEXT) {
      const size_t size = takeCount(bytes, place);
      each = takeBytes(bytes, place, size);
    } else {
      each = kind == NONE ? rt::Value(nullptr) : rt::Value(kind == TRUE);
    }
  }
  return constants;
}

}  // namespace gs::expr
