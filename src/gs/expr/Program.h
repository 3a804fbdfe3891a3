#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace gs::expr {

enum Opcode : uint8_t {
#define OPCODE(name) name,
#include "gs/expr/Opcodes.def"
#undef OPCODE
  Count
};

// A compiled expression: its version, the place of its tables, the code, and the tables of names and of
// constants. Numbers have 32 bits and begin with the highest.
struct Program {
  static constexpr int32_t Version = 1;
  // Where the code begins.
  static constexpr size_t CODE = 8;
  static constexpr int32_t ANY_ERROR = -1;

  static void put(std::string& bytes, int32_t number);
  static void putAt(std::string& bytes, size_t place, int32_t number);
  static void putTables(std::string& bytes, const std::vector<std::string>& names,
                        const std::vector<rt::Value>& constants);

  // Reads on from `place`; an ExpressionError where the program ends too early.
  static int32_t take(std::string_view bytes, size_t& place);
  static std::vector<std::string> takeNames(std::string_view bytes, size_t& place);
  static std::vector<rt::Value> takeConstants(std::string_view bytes, size_t& place);
};

}  // namespace gs::expr
