/*
 * Puts together the key of a tooltip from a booster's id, its kind and what the player may do with
 * it, then looks up the text. A key without a text gives an empty string.
 */
#include "features/boosters/BoosterHint.h"

#include "config/TextManager.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

std::string textOf(const std::string& key) {
  const TextManager texts;
  return texts.keyExists(key) ? texts.getText(key) : "";
}

std::string hint(std::string_view booster, std::string_view what) {
  // Every kind other than "pregame_booster" gets the in-game wording. For a pregame booster "x",
  // use() looks up "x_pregame_boost_use_tooltip".
  const bool isBefore = BoosterType::boosterKind(booster) == "pregame_booster";
  return textOf(rt::join(booster, isBefore ? "_pregame" : "_ingame", "_boost_", what, "_tooltip"));
}

}  // namespace

std::string BoosterHint::use(std::string_view booster) {
  return hint(booster, "use");
}

std::string BoosterHint::buy(std::string_view booster) {
  return hint(booster, "buy");
}

std::string BoosterHint::free(std::string_view id) {
  return textOf(rt::join(id, "_tooltip"));
}

}  // namespace match
