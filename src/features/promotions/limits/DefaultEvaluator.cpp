/*
 * Runs the whole expression on a clone of the data with a fresh Budget, and turns any
 * std::exception into a logged warning and false.
 */
#include "features/promotions/limits/DefaultEvaluator.h"

#include "features/promotions/limits/Parsers.h"
#include "gs/core/DataUtils.h"

namespace match::limits {

bool DefaultEvaluator::evaluateBoolean() const {
  try {
    Budget budget;
    return BaseParser::convertToBoolean(
        ExpressionParser(_expression, gs::DataUtils::cloneData(_data), budget).parse());
  } catch (const std::exception& error) {
    _logger.warn("Error during eval", error);
    return false;
  }
}

}  // namespace match::limits
