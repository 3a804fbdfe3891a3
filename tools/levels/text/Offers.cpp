/*
 * Reads which boosters are offered from which level on, and adds them to levels or takes them off
 * again. The constructor turns lines into offers, and usual picks those that hold for a level.
 * addTo and takeFrom both build on usual, so that one finds what the other put in.
 */
#include <algorithm>
#include <cstdio>

#include "levels/text/LevelText.h"

#include "model/types/BoosterType.h"

namespace levels {
namespace {

constexpr size_t PLACES = 5;

}  // namespace

std::string readBooster(workshop::Line& line, std::string_view list, size_t before) {
  const std::string booster = line.word("a booster");
  const bool isPregame = list == match::BoosterType::PREGAME_BOOSTERS;
  // `before` counts those already listed, so a sixth booster fails; the pregame list has no such
  // limit.
  if (!isPregame && before >= PLACES)
    line.fail("\"" + booster + "\" finds no place: below the board there is room for five");
  if (match::BoosterType::boosterKind(booster) != (isPregame ? "pregame_booster" : "booster"))
    line.fail("there is no booster \"" + booster + "\" for " + (isPregame ? "before" : "use in") +
              " a level");
  return booster;
}

Offers::Offers(const std::vector<workshop::Line>& lines) {
  for (workshop::Line line : lines) {
    const std::string kind = line.word("\"boosters\" or \"pregame\"");
    if (kind != "boosters" && kind != "pregame")
      line.fail("\"" + kind + "\" is neither \"boosters\" nor \"pregame\"");
    const std::string list = kind == "boosters" ? "boosters" : "pregame_boosters";
    // Counts the offers for the same list, whatever level they start at.
    const auto before =
        std::count_if(_offers.begin(), _offers.end(), [&](const Offer& other) { return other.key == list; });
    Offer offer{list, readBooster(line, list, static_cast<size_t>(before)), 0};
    const std::string from = line.word("the first level, such as 1_3");
    int episode = 0, game = 0;
    if (std::sscanf(from.c_str(), "%d_%d", &episode, &game) != 2) line.fail("\"" + from + "\" is no level");
    if (!line.done()) line.fail("\"" + line.peek() + "\" is one word too many");
    // Levels compare by their running number: an offer from 1_9 has 9, and level 2_1, with 16,
    // gets it.
    offer.from = numericId(episode, game);
    _offers.push_back(offer);
  }
}

rt::Value Offers::usual(const char* key, const rt::Value& level) const {
  rt::Value list = rt::Value::list();
  const int id = numericId(level["episode"].integer(), level["game"].integer());
  for (const Offer& offer : _offers) {
    if (offer.key == key && id >= offer.from) list.push(offer.booster);
  }
  return list;
}

void Offers::addTo(rt::Value& level) const {
  for (const char* key : {"boosters", "pregame_boosters"}) {
    // An empty list, as "boosters none" writes it, is the level's own and stays empty.
    if (!level.has(key)) level.set(key, usual(key, level));
  }
}

void Offers::takeFrom(rt::Value& level) const {
  for (const char* key : {"boosters", "pregame_boosters"}) {
    // A list of the level's own that equals the usual one goes too; addTo brings it back from the
    // same offers.
    if (level[key] == usual(key, level)) level.remove(key);
  }
}

}  // namespace levels
