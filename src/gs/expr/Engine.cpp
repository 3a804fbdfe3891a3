/*
 * Interprets compiled expressions on a stack of values. load() splits a program into names,
 * constants and code, and must come before evaluate(), which clears what an earlier evaluation
 * left and runs the code from Program::CODE. step() reads one instruction at _pc and hands what
 * isn't control flow to fetch() and then calculate(); operands and results pass through _stack. A
 * loop runs its body by calling runAt() again from iter(), so runs nest, while _steps counts
 * across all of them.
 */
#include "gs/expr/Engine.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "gs/expr/Builtins.h"
#include "gs/expr/ExpressionError.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace gs::expr {
namespace {

// A joined text of 1000 letters costs 10 steps besides the one for its instruction.
constexpr size_t LETTERS_A_STEP = 100;

rt::Value orElse(const rt::Value& value, const rt::Value& otherwise) {
  return value.isNone() ? otherwise : value;
}

std::string_view symbolOf(Opcode opcode) {
  switch (opcode) {
    case ADD:
      return "+";
    case SUB:
      return "-";
    case MUL:
      return "*";
    case MOD:
      return "%";
    case POW:
      return "**";
    case GT:
      return ">";
    case GTEQ:
      return ">=";
    case LT:
      return "<";
    // Stands for LTEQ, the one opcode left among those that calculate() passes to
    // numericBinaryOp().
    default:
      return "<=";
  }
}

rt::Value reckon(Opcode opcode, double left, double right) {
  switch (opcode) {
    case ADD:
      return left + right;
    case SUB:
      return left - right;
    case MUL:
      return left * right;
    case MOD:
      // The result has the sign of the left side: -7 % 3 is -1.
      return std::fmod(left, right);
    case POW:
      return std::pow(left, right);
    case GT:
      return left > right;
    case GTEQ:
      return left >= right;
    case LT:
      return left < right;
    default:
      return left <= right;
  }
}

// "1" is 1, and true is too.
bool isLooselyEqual(const rt::Value& left, const rt::Value& right) {
  // A null on the left has been dealt with in equals().
  if (right.isNone()) return false;
  const auto isHeap = [](const rt::Value& value) { return value.isList() || value.isObject(); };
  // Two containers aren't compared through their texts. One container against a plain value is, so
  // the list [1, 2] equals "1,2".
  if (isHeap(left) && isHeap(right)) return left.isSame(right);
  const auto plain = [&](const rt::Value& value) {
    return isHeap(value) ? rt::Value(Engine::toText(value)) : value;
  };
  const rt::Value one = plain(left), other = plain(right);
  if (one.isText() && other.isText()) return one == other;
  // NaN equals nothing, itself included, so a text that is no number differs from every number.
  return Engine::toReal(one) == Engine::toReal(other);
}

}  // namespace

// ---- Values

void Engine::fail(const std::string& message) {
  // The message is an argument and not the format, because it can hold names from the program, and
  // a percent sign in them must stay plain text.
  throw ExpressionError("%s", message);
}

bool Engine::isInteger(const rt::Value& value) {
  // 2147483648 wraps to another number and so is no integer; a fraction and NaN fail the
  // comparison too.
  return value.isNumber() && value.number() == rt::toInt(value.number());
}

bool Engine::toBoolean(const rt::Value& value) {
  if (!value.isText()) return static_cast<bool>(value);
  // The text "0" is true here, since just the empty text and two words are false.
  const std::string text = rt::lowerCase(value.text());
  return !text.empty() && text != "no" && text != "false";
}

double Engine::toReal(const rt::Value& value) {
  if (value.isList()) return toReal(toText(value));
  // Just the two exact spellings are infinite. Another text with this ending is NaN and doesn't
  // reach rt::toNumber().
  if (value.isText() && value.text().ends_with("Infinity")) {
    constexpr double INFINITE = std::numeric_limits<double>::infinity();
    return value == "Infinity" ? INFINITE : value == "-Infinity" ? -INFINITE : std::nan("");
  }
  return rt::toNumber(value);
}

std::string Engine::toText(const rt::Value& value) {
  if (!value.isList()) return rt::toText(value);
  std::string text;
  for (const rt::Value& item : value.items()) {
    // Comparing addresses finds the first item, which gets no comma. Null items leave their place
    // empty: [1, null, [2, 3]] becomes "1,,2,3".
    if (&item != value.items().data()) text += ',';
    if (!item.isNone()) text += toText(item);
    if (text.size() > LONGEST_TEXT) fail("Text is too long");
  }
  return text;
}

bool Engine::elements(const rt::Value& collection, std::string_view user, rt::Value::List& items) {
  if (collection.isNone()) {
    errorOrVal("Argument to %s not an array, object, or number", user);
    return false;
  }
  if (collection.isList()) items = collection.items();
  if (collection.isNumber()) items = {collection};
  // Appends, so items has to come in empty for the values of an object.
  for (const auto& [key, value] : collection.members()) items.push_back(value);
  spend(items.size());
  return true;
}

void Engine::spend(size_t size) {
  // The size is capped before the cast, so that a huge one can't overflow the int but still goes
  // past the limit.
  _steps += static_cast<int>(std::min<size_t>(size, MOST_STEPS));
  if (_steps > MOST_STEPS) fail("Too many steps");
}

// ---- Running

void Engine::load(std::string program) {
  size_t place = 0;
  const int32_t version = Program::take(program, place);
  if (version != Program::Version)
    throw ExpressionError("Compiled version %d not %d", version, Program::Version);
  // The second number is the place of the tables. Names must be taken before constants, as both
  // move place forward.
  place = static_cast<size_t>(Program::take(program, place));
  _stringTable = Program::takeNames(program, place);
  _constantTable = Program::takeConstants(program, place);
  // Comes last, because the tables are read from program and the move takes its contents away.
  _program = std::move(program);
}

rt::Value Engine::evaluate(const rt::Value& global, const rt::Value& local, bool strict) {
  globalData = global;
  localData = local;
  _strictLevel = strict ? 1 : 0;
  _stack.clear();
  _tryStack.clear();
  _steps = _run = 0;
  runAt(Program::CODE);
  // A program has to leave exactly one value: none is an underflow, and more than one fails below.
  const rt::Value result = popStack();
  if (!_stack.empty()) fail("Too many values!");
  return result;
}

// An error goes on where the innermost try says, if that lies in this run.
void Engine::runAt(size_t start) {
  // Kept so that a loop goes on behind its body once the body's run has ended.
  const size_t before = std::exchange(_pc, start);
  const int run = ++_run;
  for (bool isRunning = true; isRunning;) {
    try {
      isRunning = step();
    } catch (const std::exception&) {
      // A nested run that ended by an error hasn't lowered _run, so it is set back here.
      _run = run;
      // Running out of steps can't be caught, or a program could go on for ever. An error whose
      // try lies in an outer run is thrown on, which unwinds iter() on the way.
      if (_steps > MOST_STEPS || _tryStack.empty() || _tryStack.back().run != run) throw;
      // Drops what was pushed since the try. The minimum keeps resize() from adding values when
      // the stack is already lower.
      _stack.resize(std::min(_stack.size(), _tryStack.back().stackSize));
      _pc = _tryStack.back().handler;
    }
  }
  _pc = before;
  --_run;
}

bool Engine::step() {
  // Charged before anything is read, so a jump back to itself ends at the limit too.
  spend(1);
  if (_pc >= _program.size()) fail("End of data");
  const auto opcode = static_cast<Opcode>(_program[_pc++]);
  switch (opcode) {
    case END:
      return false;
    case COND: {
      // Read even when no jump follows, since reading it moves _pc on to the next instruction.
      // Offsets count from behind this operand.
      const int32_t offset = getInt32();
      if (!toBoolean(popStack())) jump(offset);
      break;
    }
    case JUMP: {
      const int32_t offset = getInt32();
      jump(offset);
      break;
    }
    case TRY: {
      const auto offset = static_cast<ptrdiff_t>(getInt32());
      // _pc already stands behind the operand, so the handler is stored as an absolute place. The
      // height of the stack and the run are what runAt() needs to recover.
      _tryStack.push_back({_pc + static_cast<size_t>(offset), _stack.size(), _run});
      break;
    }
    case CATCH: {
      const int32_t type = getInt32();
      // The second operand isn't used, but has to be read to get past it.
      getInt32();
      if (type != Program::ANY_ERROR) fail("Catch for specific types not implemented yet");
      break;
    }
    case ENDTRY:
      if (_tryStack.empty()) fail("Try-catch stack underflow!");
      _tryStack.pop_back();
      break;
    case STRICT:
      ++_strictLevel;
      break;
    case NONSTRICT:
      --_strictLevel;
      break;
    case NOOP:
      break;
    default:
      // Both return false without touching the stack for an opcode that isn't theirs, so they can
      // be tried in turn.
      if (!fetch(opcode) && !calculate(opcode)) refuse(opcode);
  }
  return true;
}

// What brings values onto the stack, or takes one off.
bool Engine::fetch(Opcode opcode) {
  switch (opcode) {
    case FUNC: {
      // A statement of its own, because the name comes before the count in the code and C++
      // doesn't fix the order in which arguments are evaluated.
      const std::string& name = getName();
      pushStack(func(name, getInt32()));
      return true;
    }
    case ITER: {
      const std::string& name = getName();
      iter(name, getInt32());
      return true;
    }
    case EREF:
      pushStack(eref());
      return true;
    case GREF:
    case VREF:
      pushStack(variableReference(getName(), opcode == GREF));
      return true;
    case PREF:
      pushStack(pref(getName()));
      return true;
    case PUSH:
      pushStack(getConstant());
      return true;
    case POP:
      popStack();
      return true;
    default:
      return false;
  }
}

bool Engine::calculate(Opcode opcode) {
  switch (opcode) {
    case ADD:
      pushStack(add());
      return true;
    case DIV:
      pushStack(div());
      return true;
    case EQ:
      pushStack(equals());
      return true;
    case NE:
      pushStack(!equals());
      return true;
    case LOGAND:
    case LOGOR: {
      // Both sides have been computed by now and both must be popped, so nothing is
      // short-circuited here.
      const bool right = toBoolean(popStack()), left = toBoolean(popStack());
      pushStack(opcode == LOGAND ? left && right : left || right);
      return true;
    }
    case LOGNOT:
      pushStack(!toBoolean(popStack()));
      return true;
    case NEG:
      pushStack(neg());
      return true;
    case SUB:
    case MUL:
    case MOD:
    case POW:
    case GT:
    case GTEQ:
    case LT:
    case LTEQ:
      pushStack(numericBinaryOp(opcode));
      return true;
    default:
      return false;
  }
}

void Engine::refuse(Opcode opcode) {
  constexpr std::pair<Opcode, const char*> UNKNOWN[] = {
      {AND, "Bitwise-and"}, {OR, "Bitwise-or"},  {XOR, "Bitwise-xor"}, {NOT, "Bitwise-not"},
      {SET, "Assignment"},  {SHL, "Shift-left"}, {SHR, "Shift-right"}};
  for (const auto& [known, name] : UNKNOWN) {
    if (known == opcode) fail(std::string(name) + " not implemented yet");
  }
  fail("There is no such instruction");
}

const std::string& Engine::getName() {
  // A negative index becomes a huge one by the cast, so the one comparison covers both ends.
  const auto index = static_cast<size_t>(getInt32());
  if (index >= _stringTable.size()) fail("End of data");
  return _stringTable[index];
}

const rt::Value& Engine::getConstant() {
  const auto index = static_cast<size_t>(getInt32());
  if (index >= _constantTable.size()) fail("End of data");
  return _constantTable[index];
}

rt::Value Engine::popStack() {
  if (_stack.empty()) fail("Stack underflow!");
  rt::Value value = std::move(_stack.back());
  _stack.pop_back();
  return value;
}

// ---- Reckoning

rt::Value Engine::numericBinaryOp(Opcode opcode) {
  // The right side was pushed last and so comes off first. Null counts as 0.
  const rt::Value right = orElse(popStack(), 0), left = orElse(popStack(), 0);
  if (!left.isNumber() || !right.isNumber())
    return errorOrVal("Cannot do %s %s %s", left, symbolOf(opcode), right);
  const rt::Value result = reckon(opcode, left.number(), right.number());
  // Two integers give an integer that wraps: 2147483647 + 1 is -2147483648. Comparisons give a
  // boolean, which is passed on unchanged.
  return result.isNumber() && isInteger(left) && isInteger(right) ? rt::Value(rt::toInt(result.number()))
                                                                  : result;
}

// Texts are joined, if the left one isn't a number.
rt::Value Engine::add() {
  // Looks at the left side without popping it, as numericBinaryOp() pops both itself. So "a" + 1
  // is "a1", 1 + "a" is an error or null, and null + 1 is the text "1".
  if (_stack.size() > 1 && _stack[_stack.size() - 2].isNumber()) return numericBinaryOp(ADD);
  const rt::Value right = orElse(popStack(), ""), left = orElse(popStack(), "");
  const std::string text = toText(left) + toText(right);
  if (text.size() > LONGEST_TEXT) fail("Text is too long");
  spend(text.size() / LETTERS_A_STEP);
  return text;
}

rt::Value Engine::div() {
  const rt::Value right = orElse(popStack(), 0), left = orElse(popStack(), 0);
  // Not rounded for integers: 7 / 2 is 3.5. Texts are converted, and a divisor of 0 gives an
  // infinity or NaN instead of an error.
  return toReal(left) / toReal(right);
}

rt::Value Engine::neg() {
  const rt::Value value = popStack();
  // Null isn't taken as 0 here, unlike in the operations with two sides.
  return value.isNumber() ? rt::Value(-value.number()) : errorOrVal("Cannot negate %s", value);
}

// A number on the left equals no text.
bool Engine::equals() {
  const rt::Value right = popStack(), left = popStack();
  if (left.isNone()) return right.isNone();
  // The sides aren't interchangeable: "1" == 1 is true, but 1 == "1" is false.
  if (!left.isNumber()) return isLooselyEqual(left, right);
  return (right.isNumber() || right.isNone()) && left.number() == right.number();
}

// ---- Looking up

rt::Value Engine::variableReference(const std::string& name, bool isGlobal) const {
  // A local name hides the global one even when its value is null, because has() decides and not
  // the value.
  if (!isGlobal && localData.has(name)) return localData[name];
  if (globalData.isNone()) return errorOrVal("No global variable data defined");
  return globalData.has(name) ? globalData[name] : errorOrVal("Variable %s not found", name);
}

rt::Value Engine::pref(const std::string& name) {
  const rt::Value value = popStack();
  if (value.isNone()) return errorOrVal("Reference to %s on null object", name);
  if (!value.isObject()) return errorOrVal("Reference to %s on non-object (%s)", name, value);
  return value.has(name) ? value[name] : errorOrVal("Property %s not found", name);
}

rt::Value Engine::eref() {
  const rt::Value index = popStack(), container = popStack();
  if (container.isList()) {
    if (!isInteger(index)) return errorOrVal("Array index %s not an integer", index);
    // Stays a double until the range is checked, so that -1 is seen as negative and not as a huge
    // index.
    const double place = index.number();
    if (place < 0 || place >= static_cast<double>(container.size()))
      return errorOrVal("Array index %d out of range", place);
    return container[static_cast<size_t>(place)];
  }
  if (!container.isObject()) return errorOrVal("Index %s of a non-array (%s)", index, container);
  if (!index.isText()) return errorOrVal("Property name %s not a string", index);
  return container.has(index.text()) ? container[index.text()] : errorOrVal("Property %s not found", index);
}

// ---- Functions and loops

rt::Value Engine::func(const std::string& name, int32_t count) {
  const Builtin* builtin = Builtin::find(name);
  // An unknown function fails in either mode, and a try in the program can catch it.
  if (!builtin) fail("Undefined function " + name);
  if (strict() && count != builtin->needs) fail(sprintf("Wrong # arguments to %s: %d", name, count));
  // Surplus arguments lie on top, so the first one is kept: of two arguments to a function that
  // needs one, the second is dropped.
  for (int32_t i = builtin->needs; i < count; ++i) popStack();
  if (count < builtin->needs) return builtin->missing();
  return builtin->run(*this, builtin->needs > 0 ? popStack() : rt::Value());
}

// The body runs once for each element, which has the name meanwhile.
void Engine::iter(const std::string& name, int32_t offset) {
  // The body begins right behind the operands. The jump over it comes before the runs, as runAt()
  // returns to where _pc stood when it was called.
  const size_t body = _pc;
  jump(offset);
  if (localData.isNone()) localData = rt::Value::object();
  // Nested loops need different names, since the inner one would remove the outer one's name at
  // its end.
  if (localData.has(name)) fail(sprintf("For: Name %s already exists", name));
  rt::Value::List items;
  // A null collection makes the whole loop null and the body doesn't run; an empty list gives an
  // empty list.
  if (!elements(popStack(), "for", items)) return pushStack(nullptr);
  struct Binding {
    rt::Value data;
    const std::string& name;
    ~Binding() { data.remove(name); }
  } binding{localData, name};
  // The binding's destructor also runs when the body throws, so the name is removed on that way
  // out too.
  rt::Value results = rt::Value::list();
  for (const rt::Value& item : items) {
    localData.set(name, item);
    runAt(body);
    // The body leaves its result on the stack: doubling each of [1, 2, 3] collects [2, 4, 6].
    results.push(popStack());
  }
  pushStack(results);
}

}  // namespace gs::expr
