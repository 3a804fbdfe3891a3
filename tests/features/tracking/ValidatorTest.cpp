#include <gtest/gtest.h>

#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "features/tracking/AnalyticsValidator.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

TEST(AnalyticsValidator, NamesEveryFaultOfARecord) {
  const struct {
    const char *event, *values, *faults;
  } cases[] = {
      {"GAME_BONUS", R"({"item_id": "coins", "currency_cd": "coins", "amount": 5, "item_qty": 1, "hc_bal": 0,
                         "source": "mail"})",
       ""},
      {"GAME_BONUS", R"({"item_id": "coins", "amount": 0, "item_qty": 2, "item_bal": 7, "hc_bal": -1})",
       "Field 'currency_cd' is missing\n"
       "Field 'amount' should be a number greater than 0, but was 0\n"
       "Field 'item_qty' for coins should be 1, but was 2\n"
       "Field 'item_bal' should not exist\n"
       "Field 'hc_bal' should be greater than 0, but was -1\n"
       "Field 'source' is missing\n"},
      {"GAME_BONUS", R"({"item_qty": 0})", "Field 'item_id' is missing\n"},
      {"GAME_BONUS", R"({"item_id": "rainbow", "item_qty": 0.5, "item_bal": 3, "hc_bal": 0, "source": ""})",
       "Field 'item_qty' for items should be greater than 0, but was 0.5\n"
       "Field 'source' should not be empty\n"},
      {"GAME_STOREBUY", R"({"currency_cd": "coins", "amount": 600, "item_sku": "com.orvo.velloran.tier3",
                            "level_cd": 3, "room_id": null, "hc_bal": 5})",
       "Field 'room_id' should be [letters]*(_)*[numbers]+ , but was null\n"
       "Field 'round_id' is missing\n"},
      {"GAME_ITEMBUY", R"({"item_id": "keep_playing", "currency_cd": "coins", "amount": 9, "item_qty": 1,
                           "level_cd": 3, "room_id": "0", "hc_bal": 0})",
       ""},
      {"GAME_POWERUP", R"({"item_id": "unlimited_lives"})",
       "Non-storable items should not be tracked with GAME_POWERUP\n"},
      {"APP_STARTED", "{}", ""},
  };
  const auto faultsOf = [](AnalyticsValidator& validator, const char* event, const char* values) {
    try {
      validator.validate(event, rt::parseJson(values));
    } catch (const DataForTrackingErrorException& faults) {
      return std::string(faults.what());
    }
    return std::string();
  };
  const auto switchTo = [](bool isOn) {
    ModelManager::instance()
        .getModel(ModelManager::TRACKING_VALIDATOR_CONFIG)
        ->setObjects(rt::Value::object({{"enabled", isOn}}));
  };
  switchTo(false);
  AnalyticsValidator off;
  EXPECT_EQ(faultsOf(off, "GAME_BONUS", "{}"), "");
  switchTo(true);
  EXPECT_EQ(faultsOf(off, "GAME_BONUS", "{}"), "") << "it's asked once";
  AnalyticsValidator validator;
  for (const auto& each : cases)
    EXPECT_EQ(faultsOf(validator, each.event, each.values), each.faults) << each.event << each.values;
  switchTo(false);

  const struct {
    const char* id;
    bool isNonStorable;
  } things[] = {{"extra_moves", false},    {"moves_5", true},
                {"costume_chef_2", false}, {"costume_chef_charge", false},
                {"costume", true},         {"perk_golden", false},
                {"perk_chef", true},       {"row_breaker", false}};
  for (const auto& thing : things)
    EXPECT_EQ(AnalyticsValidator::itemIsNonStorable(thing.id), thing.isNonStorable) << thing.id;
}

}  // namespace
}  // namespace match
