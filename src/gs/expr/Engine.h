#pragma once

#include <functional>

#include "gs/core/Format.h"
#include "gs/expr/Program.h"
#include "gs/system/SystemServices.h"

namespace gs::expr {

// Runs a program over two maps of data: a name is looked up among the local ones first. What can't be found
// or reckoned is null, unless it is run strictly; then it is an ExpressionError.
//
// Numbers that are whole and have no more than 32 bits count as integers, and wrap.
class Engine {
 public:
  // Programs come from servers: they end after so many steps, and make no longer texts.
  static constexpr int MOST_STEPS = 100000;
  static constexpr size_t LONGEST_TEXT = 1 << 20;

  explicit Engine(rt::Ref<SystemServices> sys) : sys(std::move(sys)) {}

  void load(std::string program);
  rt::Value evaluate(const rt::Value& globalData, const rt::Value& localData, bool strict = false);

  static bool isInteger(const rt::Value& value);
  static bool isFloating(const rt::Value& value) { return value.isNumber() && !isInteger(value); }
  // "", "no" and "false" are false in any capitals.
  static bool toBoolean(const rt::Value& value);
  // Of null 0, of absent and of maps NaN.
  static double toReal(const rt::Value& value);
  static std::string toText(const rt::Value& value);

  // ## For built-in functions
  bool strict() const { return _strictLevel > 0; }
  // What stands for a value that can't be had; the error in strict mode.
  template <class... Arguments>
  rt::Value errorOrVal(std::string_view message, const Arguments&... arguments) const {
    if (strict()) fail(sprintf(message, toText(arguments)...));
    return nullptr;
  }
  // The elements that a collection has; false for what is none.
  bool elements(const rt::Value& collection, std::string_view user, rt::Value::List& items);

  const rt::Ref<SystemServices> sys;
  rt::Value globalData, localData;

 private:
  struct Region {
    size_t handler, stackSize;
    int run;
  };

  // What is large counts as many steps.
  void spend(size_t size);
  [[noreturn]] static void fail(const std::string& message);
  void runAt(size_t start);
  // False at the end of a run.
  bool step();
  // False for what isn't theirs.
  bool fetch(Opcode opcode);
  bool calculate(Opcode opcode);
  [[noreturn]] void refuse(Opcode opcode);
  void jump(int32_t offset) { _pc += static_cast<size_t>(static_cast<ptrdiff_t>(offset)); }
  int32_t getInt32() { return Program::take(_program, _pc); }
  const std::string& getName();
  const rt::Value& getConstant();
  void pushStack(rt::Value value) { _stack.push_back(std::move(value)); }
  rt::Value popStack();

  rt::Value numericBinaryOp(Opcode opcode);
  rt::Value add();
  rt::Value div();
  rt::Value neg();
  bool equals();
  rt::Value variableReference(const std::string& name, bool isGlobal) const;
  rt::Value pref(const std::string& name);
  rt::Value eref();
  rt::Value func(const std::string& name, int32_t count);
  void iter(const std::string& name, int32_t offset);

  std::string _program;
  std::vector<std::string> _stringTable;
  std::vector<rt::Value> _constantTable;
  size_t _pc = 0;
  rt::Value::List _stack;
  std::vector<Region> _tryStack;
  // A for-expression's body is a run within the run.
  int _run = 0;
  int _strictLevel = 0, _steps = 0;
};

}  // namespace gs::expr
