/*
 * Compiles and runs an expression anew on each call, with the player's state as global data and no
 * local data.
 */
#include "gs/expr/PlayerScore.h"

#include "gs/expr/Engine.h"
#include "gs/expr/EngineParser.h"

namespace gs::expr {

rt::Value playerScore(rt::Ref<SystemServices> system, std::string_view expression, const rt::Value& state) {
  Engine engine(std::move(system));
  engine.load(EngineParser::parse(expression));
  return engine.evaluate(state, nullptr);
}

}  // namespace gs::expr
