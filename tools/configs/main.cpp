// Turns the configs and texts of content/ into the files that the game reads, and lists them in the master
// config.

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <set>

#include "app/Record.h"
#include "common/Bench.h"
#include "config/LocalizationUtil.h"
#include "configs/text/BlockDates.h"
#include "configs/text/ConfigText.h"
#include "configs/text/Names.h"
#include "configs/text/TextBook.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/system/Compression.h"

namespace fs = workshop::fs;
using workshop::Fault;

namespace {

constexpr const char* folder = "data/configs";

// A name added to Models.def needs a .jsonc file of that name, or an entry in withoutFile;
// otherwise main reports it as missing.
constexpr std::string_view models[] = {
#define MODEL(constant, name, mode) name,
#include "config/Models.def"
};
// These come from texts and levels.
constexpr std::string_view withoutFile[] = {"levelDictionary", "grulokLevelDictionary", "stringDictionary",
                                            "languageDictionary"};
// Members of configs that name texts.
constexpr std::string_view textMembers[] = {"text",         "text_key",      "texts_keys", "display_name",
                                            "text_gp_body", "text_gp_title", "perk_key"};

template <class List>
bool contains(const List& list, std::string_view text) {
  return std::find(std::begin(list), std::end(list), text) != std::end(list);
}

// Ships as it is, beside the game's configs.
constexpr std::string_view services = "GSDescriptor_live";

// How many episodes in a row have all their levels.
int countEpisodes(const fs::path& levels) {
  std::map<int, int> found;
  for (const fs::path& file : workshop::filesBelow(levels, ".txt")) {
    // The line break put in front lets a "level " on the very first line be found too. The
    // episode's number stands seven characters on; without a number the level counts for episode
    // 0, which is not looked at below.
    const std::string text = "\n" + workshop::readFile(file);
    for (size_t at = text.find("\nlevel "); at != std::string::npos; at = text.find("\nlevel ", at + 1)) {
      ++found[rt::toInt(rt::leadingNumber(std::string_view(text).substr(at + 7)).value_or(0))];
    }
  }
  // Stops at the first episode that is short of levels: with 1, 2 and 4 complete but not 3, the
  // answer is 2.
  int count = 0;
  while (found[count + 1] >= match::UserUtil::getMaxLevelForEpisode(count + 1)) ++count;
  return count;
}

struct Config {
  fs::path file;
  std::string name;
  std::string text;
};

// The lines stay where they are, so that places in the game's log are places in the source.
std::string shipped(const Config& config, int episodes) {
  // Comments have to go first, or a mark inside one would be worked on and a brace inside one
  // would shift the bounds of a repeated object.
  std::string text = configs::withBlockDates(configs::withoutComments(config.text), std::time(nullptr));
  // The quotes belong to the mark, so that "$episodes" turns into the number 12 and not into a
  // text. Searching from the start again comes to an end, as digits can't form a new mark.
  const std::string mark = "\"$episodes\"";
  for (size_t at = text.find(mark); at != std::string::npos; at = text.find(mark)) {
    text.replace(at, mark.size(), std::to_string(episodes));
  }
  std::string result;
  for (char letter : text) {
    // Drops the blanks that a comment left at the end of its line. The search stops at the line
    // break before, so a line of blanks becomes empty but isn't lost.
    if (letter == '\n') result.erase(result.find_last_not_of(' ') + 1);
    result += letter;
  }
  return result;
}

// `named` says that the value stands under one of textMembers. Lists hand it on to their items, so
// both names in "texts_keys": ["a", "b"] are looked up, while in an object the member's own key
// decides anew. An empty text passes.
void checkTexts(const Config& config, const rt::Value& value, const configs::TextBook& texts,
                bool named = false) {
  if (named && value.isText() && !value.text().empty() && !texts.has(value.text())) {
    throw Fault(config.file, workshop::lineAt(config.text, config.text.find('"' + value.text() + '"')),
                "there is no text " + value.text());
  }
  for (const rt::Value& item : value.items()) checkTexts(config, item, texts, named);
  for (const auto& [key, member] : value.members())
    checkTexts(config, member, texts, contains(textMembers, key));
}

std::string textFile(const std::vector<std::string>& texts) {
  return rt::writeJson(rt::Value::object({{"texts", match::storedValue(texts)}}), 1) + "\n";
}

// A file of the game, and its line in the master config.
class Shipment {
 public:
  explicit Shipment(workshop::Bench& bench) : _bench(bench) {}

  void add(const std::string& name, const std::string& text, std::string_view extension = ".json") {
    // The function gets copies of the name and text, but of the extension just a view, so pass a
    // literal there. The extension is appended rather than put in place of another, so a dot in a
    // name does no harm.
    _bench.add({name, {}, text, [&bench = _bench, name, text, extension](workshop::Outcome& outcome) {
                  outcome.write(bench.output() / folder / name.c_str() += extension, text);
                }});
  }
  // Higher priorities are loaded first.
  void addModel(const std::string& model, const std::string& name, const std::string& text,
                int priority = 0) {
    add(name, text);
    // The checksum has to be that of the file's final text, so nothing may change the text after
    // this.
    _models.set(model,
                rt::Value::object(
                    {{"name", name}, {"src", "embed"}, {"priority", priority}, {"checksum", rt::md5(text)}}));
  }
  // Writes the list as it stands at this moment, so it has to come after the last addModel. Files
  // given to add alone are not in the list.
  void addMaster() { add("MasterConfig", rt::writeJson(rt::Value::object({{"data", _models}}), 1) + "\n"); }

 private:
  workshop::Bench& _bench;
  rt::Value _models = rt::Value::object();
};

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) {
    std::fprintf(stderr, "usage: configs content/configs build/content\n");
    return 2;
  }
  // Made absolute first, because a bare "configs" would have no parent. From /work/content/configs
  // this gives /work/content.
  const fs::path sources = arguments[1], content = fs::absolute(sources).lexically_normal().parent_path();
  int faults = 0;
  // Reports a fault and goes on, so that one run shows the faults of many files. Other exceptions
  // pass through to the handler at the end of main.
  auto attempt = [&](auto work) {
    try {
      work();
    } catch (const Fault& fault) {
      std::fprintf(stderr, "%s\n", fault.what());
      ++faults;
    }
  };

  configs::TextBook texts;
  for (const fs::path& file : workshop::filesBelow(content / "texts", ".txt")) {
    attempt([&] { texts.read(file, workshop::readFile(file)); });
  }
  // Taken before other checks can add faults. With an incomplete book, names would be reported
  // that are merely unread, and TextBook::texts would look for entries that aren't there.
  const bool hasAllTexts = faults == 0;

  workshop::Bench bench("configs", arguments[2]);
  Shipment shipment(bench);
  // Keys before languages, trials before what they change.
  shipment.addModel("stringDictionary", "TextConfig_Key", textFile(texts.keys()), 100);
  if (hasAllTexts) {
    for (std::string_view locale : match::LocalizationUtil::ALL_LANGUAGE_LOCALE) {
      shipment.add("TextConfig_" + std::string(locale), textFile(texts.texts(locale)));
    }
  }
  // At least 1, so the first episode needs its land even while its levels are incomplete.
  const int episodes = std::max(1, countEpisodes(content / "levels"));
  for (int episode = 1; episode <= episodes; ++episode) {
    const fs::path land = content / "map" / ("episode_" + std::to_string(episode) + ".txt");
    attempt([&] {
      if (!fs::exists(land))
        throw Fault(land, 1, "the episode has all its levels, but no land to play them in");
    });
  }
  const fs::path code = content.parent_path() / "src";
  if (hasAllTexts && fs::exists(code))
    for (const fs::path& file : workshop::filesBelow(code))
      attempt([&] { texts.checkCode(file, workshop::readFile(file)); });
  const configs::Names names = configs::Names::read(code, sources, arguments[2]);
  std::set<std::string> found;
  for (const fs::path& file : workshop::filesBelow(sources, ".jsonc")) {
    attempt([&] {
      const Config config{file, file.stem().string(), workshop::readFile(file)};
      // This one is parsed just to find mistakes in its JSON. It gets no line in the master
      // config, and its names aren't checked.
      if (config.name == services) {
        configs::readConfig(file, config.text);
        return shipment.add(config.name, shipped(config, episodes));
      }
      // Noted before the checks, so that a faulty config isn't reported as missing as well.
      found.insert(config.name);
      if (!contains(models, config.name)) throw Fault(file, 1, "the game has no config of this name");
      const rt::Value value = configs::readConfig(file, config.text);
      if (!value["data"].isObject()) throw Fault(file, 1, "there is no \"data\" in it");
      if (hasAllTexts) checkTexts(config, value, texts);
      configs::checkNames(file, config.text, names);
      // 90 lies between the 100 of the text keys and the 0 of the other configs.
      shipment.addModel(config.name, config.name, shipped(config, episodes),
                        config.name == "experimentsConfig" ? 90 : 0);
    });
  }
  for (std::string_view model : models) {
    if (!contains(withoutFile, model) && !found.contains(std::string(model))) {
      attempt([&] { throw Fault(sources, 1, "there is no " + std::string(model) + ".jsonc"); });
    }
  }
  // One fault anywhere is enough to stop here, before the master config is added and the bench
  // runs.
  if (faults > 0) return 1;
  shipment.addMaster();
  shipment.add("application", workshop::readFile(sources / "application.xml"), ".xml");
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
