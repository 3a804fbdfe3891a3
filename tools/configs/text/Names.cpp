/*
 * Finds misspelled names in configs by comparing them with words that really occur elsewhere.
 * Names::read collects these words once, mostly by picking quoted strings out of source files and
 * configs without parsing them. checkNames then parses one config and walks down through it,
 * carrying along whether it is inside a prize and whether the keys there are free. The first
 * unknown name ends the walk with a Fault. An empty set switches its check off, so a missing
 * source folder doesn't make configs fail.
 */
#include "configs/text/Names.h"

#include <algorithm>
#include <string_view>

#include "configs/text/ConfigText.h"
#include "runtime/core/Text.h"

namespace configs {
namespace {

// Members whose own members have any name; what stands in those is as strict as elsewhere.
constexpr std::string_view WITH_OWN_KEYS[] = {
    "popups", "skuRelatedValue", "colors", "colorsCondition", "default_spawners", "goals",
    // Trials, phones, products, services and levels.
    "experiments", "deviceSpecificNotch", "iosReplacement", "cnReplacement", "triggerToFunctionName",
    "dictionary", "levels"};
constexpr std::string_view PICTURES[] = {"asset", "rewardAsset", "boosterAsset", "imageName"};
constexpr std::string_view BADGES[] = {"cyclingBadges", "staticBadges"};
constexpr std::string_view PRODUCTS[] = {"bundles", "currencies", "sku", "lastPurchasedSku"};
// What stands there has to be a word of the code.
constexpr std::string_view WORDS[] = {"type",        "eventType",     "rewardType",    "bonusType",
                                      "costume",     "screenState",   "currency_type", "boostersToUse",
                                      "object_type", "gameObjectType"};
constexpr std::string_view BOOSTERS[] = {
#define BOOSTER(constant, id, kind, picture, stored) id,
#include "model/types/BoosterTypes.def"
};
// Which member of an entry says what the prize is.
constexpr std::string_view PRIZES[] = {"rewardName", "type", "subtype"};

template <class List>
bool contains(const List& list, std::string_view name) {
  return std::find(std::begin(list), std::end(list), name) != std::end(list);
}

// Accepts an empty name too, so a member may be left blank.
bool isKnown(const Names::Set& names, const std::string& name) {
  return names.empty() || name.empty() || names.contains(name);
}

// Takes in "rewards_week" and "dailyReward", but not "rewardType" or "rewardName", which describe
// a single prize.
bool holdsPrizes(const std::string& key) {
  return key == "reward" || key.starts_with("rewards") || key == "rewardPool" || key.ends_with("Reward");
}

// All of them, or those that stand right behind `mark`.
void addQuoted(Names::Set& names, const workshop::fs::path& file, std::string_view mark = "") {
  const std::string text = workshop::readFile(file);
  for (size_t from = text.find('"'); from != std::string::npos;) {
    // A quoted string has to end on its own line. An odd quote therefore spoils the pairing up to
    // the line break, and no further.
    const size_t to = text.find_first_of("\"\n", from + 1);
    if (to == std::string::npos) return;
    // The mark has to touch the opening quote. In "sku": "gold" with the mark "sku": the word sku
    // is passed over and gold is taken. An empty mark fits everywhere.
    const bool isMarked = std::string_view(text).substr(0, from).ends_with(mark);
    if (text[to] == '"' && isMarked) names.insert(text.substr(from + 1, to - from - 1));
    from = text.find('"', to + 1);
  }
}

// Keeps references to the file and the names, so it must not outlive them. The text is a copy
// without comments, so that a name which also occurs in a comment is reported at its real place;
// the lines are the same.
class Check {
 public:
  Check(const workshop::fs::path& file, const std::string& text, const Names& names)
      : _file(file), _text(withoutComments(text)), _names(names) {}

  void walk(const rt::Value& value, bool isPrize = false, bool hasOwnKeys = false) const {
    // Items of a list are still prizes if the list was, but their keys are strict again: free keys
    // reach one level down and no further.
    for (const rt::Value& item : value.items()) walk(item, isPrize);
    if (isPrize) checkPrize(value);
    if (value["type"].text().ends_with("booster")) checkGift(value["name"].text());
    // A price of zero or less counts as none.
    if (value.has("currency_type") && value["price_per_unit"].number() <= 0)
      fail(value["name"].text(), '"' + value["name"].text() + "\" has no \"price_per_unit\"");
    for (const auto& [key, member] : value.members()) {
      if (!hasOwnKeys && !isKey(key)) fail(key, "the game reads no \"" + key + '"');
      if (contains(WORDS, key)) checkWords(member);
      if (key == "class_name" && !isClass(member.text()))
        fail(member.text(), "there is no class \"" + member.text() + '"');
      if (contains(PICTURES, key) && !isKnown(_names.pictures, rt::lowerCase(member.text())))
        fail(member.text(), "there is no picture \"" + member.text() + '"');
      if (contains(BADGES, key)) checkAll(member, _names.badges, "badge");
      if (contains(PRODUCTS, key)) checkAll(member, _names.products, "product");
      // What a class is given with its popup is between the two.
      if (key == "params") continue;
      // What stands behind a prize's own name says how much of it.
      const bool isGift = isPrize && _names.prizes.contains(key);
      walk(member, !isGift && (isPrize || holdsPrizes(key)), contains(WITH_OWN_KEYS, key));
    }
  }

 private:
  [[noreturn]] void fail(const std::string& name, const std::string& complaint) const {
    throw workshop::Fault(_file, workshop::lineAt(_text, _text.find('"' + name + '"')), complaint);
  }
  // Some are counted, as "day1" and "rank_2".
  bool isKey(const std::string& key) const {
    // Configs are checked as written, with "$blocks" and the like still in them, hence the pass
    // for "$".
    if (key.starts_with('$') || isKnown(_names.code, key)) return true;
    // "day1" is cut to "day". "rank_2" is cut to "rank_", and if that is unknown, "rank" is tried.
    // A key of digits alone leaves nothing, which isKnown accepts.
    const std::string counted = key.substr(0, key.find_last_not_of("0123456789") + 1);
    return counted.size() < key.size() &&
           (isKnown(_names.code, counted) || isKnown(_names.code, key.substr(0, key.find_last_of('_'))));
  }
  // With or without what stands before its last dot.
  bool isClass(const std::string& name) const {
    // "ShopPopup" is found if the code has "popups.ShopPopup" in quotes.
    return isKnown(_names.code, name) ||
           std::any_of(_names.code.begin(), _names.code.end(),
                       [end = '.' + name](const std::string& word) { return word.ends_with(end); });
  }
  void checkWords(const rt::Value& value) const {
    for (const rt::Value& item : value.items()) checkWords(item);
    if (value.isText() && !isKey(value.text()))
      fail(value.text(), "the game knows no \"" + value.text() + '"');
  }
  void checkAll(const rt::Value& names, const Names::Set& known, const std::string& what) const {
    for (const rt::Value& name : names.items()) checkAll(name, known, what);
    if (!isKnown(known, names.text())) fail(names.text(), "there is no " + what + " \"" + names.text() + '"');
  }
  void checkGift(const std::string& name) const {
    if (!isKnown(_names.prizes, name)) fail(name, "there is no prize \"" + name + '"');
  }
  // {"type": "coins", …}, or {"coins": 5, "rainbow": 1}.
  void checkPrize(const rt::Value& entry) const {
    // Costumes have names of their own.
    if (entry.has("rewardType")) return;
    // The first of these members that holds a text decides, and the later ones aren't looked at.
    for (const std::string_view member : PRIZES)
      if (entry[member].isText()) return checkGift(entry[member].text());
    const auto isPlain = [](const auto& member) {
      return member.second.isNumber() || member.second.isText();
    };
    // Without such a member, the keys are prize names if numbers and texts are all that stands
    // behind them. An entry with lists or objects in it is left to walk, which goes on into them.
    if (std::all_of(entry.members().begin(), entry.members().end(), isPlain))
      for (const auto& [name, amount] : entry.members()) checkGift(name);
  }

  const workshop::fs::path& _file;
  const std::string _text;
  const Names& _names;
};

}  // namespace

Names Names::read(const workshop::fs::path& code, const workshop::fs::path& configs,
                  const workshop::fs::path& built) {
  Names names;
  if (workshop::fs::exists(code)) {
    for (const workshop::fs::path& file : workshop::filesBelow(code)) addQuoted(names.code, file);
    // Its constants. What it has besides are pictures and the analysts' names.
    addQuoted(names.prizes, code / "features/rewards/RewardsManager.cpp", " = ");
    // Has to stay inside this condition: without the source, the set would hold boosters alone, no
    // longer be empty, and refuse the other prizes.
    names.prizes.insert(std::begin(BOOSTERS), std::end(BOOSTERS));
    addQuoted(names.badges, code / "features/map/BadgeLayoutGroup.h");
    // A costume needs no code.
    addQuoted(names.code, configs / "costumeConfig.jsonc", "\"id\": ");
  }
  // Products come from the configs themselves, so they are checked even when there is no source
  // folder.
  for (const char* store : {"storeConfig.jsonc", "storeConfigPayers.jsonc"})
    if (workshop::fs::exists(configs / store)) addQuoted(names.products, configs / store, "\"sku\": ");
  names.pictures = workshop::builtPictures(built);
  return names;
}

void checkNames(const workshop::fs::path& file, const std::string& text, const Names& names) {
  // Both take the text with its comments and blank them out on their own.
  Check(file, text, names).walk(readConfig(file, text));
}

}  // namespace configs
