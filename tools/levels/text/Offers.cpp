#include <cstdio>

#include "levels/text/LevelText.h"

namespace levels {

Offers::Offers(const std::vector<workshop::Line>& lines) {
  for (workshop::Line line : lines) {
    const std::string kind = line.word("\"boosters\" or \"pregame\"");
    if (kind != "boosters" && kind != "pregame")
      line.fail("\"" + kind + "\" is neither \"boosters\" nor \"pregame\"");
    Offer offer{kind == "boosters" ? "boosters" : "pregame_boosters", line.word("a booster"), 0};
    const std::string from = line.word("the first level, such as 1_3");
    int episode = 0, game = 0;
    if (std::sscanf(from.c_str(), "%d_%d", &episode, &game) != 2) line.fail("\"" + from + "\" is no level");
    if (!line.done()) line.fail("\"" + line.peek() + "\" is one word too many");
    offer.from = numericId(episode, game);
    _offers.push_back(offer);
  }
}

void Offers::addTo(rt::Value& level) const {
  for (const char* key : {"boosters", "pregame_boosters"}) {
    if (level[key].size() > 0) continue;
    rt::Value list = rt::Value::list();
    for (const Offer& offer : _offers) {
      if (offer.key == key && level["numericId"].integer() >= offer.from) list.push(offer.booster);
    }
    level.set(key, list);
  }
}

}  // namespace levels
