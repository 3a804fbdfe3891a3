/*
 * Turns layout files into trees of entries and keeps them by name. `start` comes first, since no
 * name has a file before it. `loadLayouts` fills `loaded`, and the getters for both orientations
 * look only there, whereas `getUIBuilderLayout` reads its JSON itself when first asked and keeps
 * it in `trees`. XML goes through `parseLayout` to `readPlaces`, which calls itself for children
 * and has `readName` take each name apart. A file that can't be read or parsed throws. The stores
 * have no lock.
 */
#include "assets/Layouts.h"

#include <cmath>
#include <limits>
#include <map>
#include <memory>
#include <stdexcept>

#include "app/StringUtil.h"
#include "assets/EmbeddedFiles.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

std::unique_ptr<EmbeddedFiles> files;
std::map<std::string, Layouts::Orientations, std::less<>> loaded;
std::map<std::string, rt::Value, std::less<>> trees;

// The same list is read with both macros defined alike, so constants marked as missing can be
// looked up too.
constexpr struct {
  std::string_view constant;
  Layouts::Name name;
} names[] = {
#define LAYOUT(constant, name) {#constant, name},
#define MISSING_LAYOUT(constant, name) {#constant, name},
#include "assets/Layouts.def"
};

// The last maps look like earlier ones.
constexpr int firstRepeatedMap = 226, lastRepeatedMap = 267, repeatedAfter = 57;

std::string fileOf(std::string_view name) {
  if (!files) return {};
  std::string file = files->fileOf(name);
  if (!file.empty() || !name.starts_with("Episode")) return file;
  const int episode = static_cast<int>(rt::leadingNumber(name.substr(7)).value_or(0));
  const auto nameOf = [](int number) { return "Episode" + std::to_string(number) + "Layout"; };
  if (episode < firstRepeatedMap || episode > lastRepeatedMap || name != nameOf(episode)) return file;
  // Map 226 takes the layout of 169, and 267 that of 210.
  return files->fileOf(nameOf(episode - repeatedAfter));
}

std::string readFile(const std::string& file) {
  rt::FileError error;
  std::optional<std::string> text = files->content.read(file, &error);
  if (!text) throw std::runtime_error(error.text);
  return std::move(*text);
}

// None when there is no such file; an empty one for a name that belongs to a display tree.
rt::Ref<Layout> readLayout(const std::string& name) {
  const std::string file = fileOf(name);
  if (file.empty()) return nullptr;
  if (!file.ends_with(".xml")) return rt::make<Layout>();
  rt::ParseError error;
  const std::optional<rt::XmlElement> root = rt::parseXml(readFile(file), &error);
  if (!root) throw std::runtime_error(error.at(file));
  return Layouts::parseLayout(*root);
}

// "BT:onExit:generic_exit:anchor-Top-Right^20": what it becomes, what it calls, its name, and where it keeps
// to.
void readName(SubObject& entry, const std::string& text) {
  const std::vector<std::string_view> parts = StringUtil::split(text, ':');
  const auto part = [&](size_t index) { return std::string(index < parts.size() ? parts[index] : ""); };
  // The anchor is the last part, whatever the type. In the example above it gives "Top" and
  // "Right^20"; the word "anchor" itself is skipped.
  if (parts.back().starts_with("anchor")) {
    const std::vector<std::string_view> edges = StringUtil::split(parts.back(), '-');
    entry.anchor.assign(edges.begin() + 1, edges.end());
  }
  std::string name = part(0);
  // A lone part is a picture's name, even if it reads "BT".
  if (parts.size() > 1) {
    for (const std::string_view type : {Layout::BUTTON, Layout::SCALE_BUTTON, Layout::CLASS, Layout::TEXT}) {
      // Takes the constant and not the equal part of the text: `type` is only a view, and the text
      // is gone after parsing.
      if (parts[0] == type) entry.type = type;
    }
  }
  if (entry.type == Layout::BUTTON || entry.type == Layout::SCALE_BUTTON) {
    entry.data = part(1);
    name = part(2);
  } else if (entry.type != Layout::IMAGE) {
    name = part(1);
    if (entry.type == Layout::CLASS) entry.instanceName = part(2);
  }
  constexpr std::string_view wide = "_landscape";
  // Set before the name is shortened: "exit_landscape" keeps that as its texture but goes by
  // "exit".
  entry.textureName = name;
  const size_t at = name.find(wide);
  entry.name = at == std::string::npos ? name : name.erase(at, wide.size());
}

void readPlaces(Layout& layout, const rt::XmlElement& element) {
  layout.width = rt::toInt(element.number("width"));
  layout.height = rt::toInt(element.number("height"));
  for (const rt::XmlElement& child : element.children) {
    auto entry = rt::make<SubObject>();
    // Before `readName`, which replaces it for buttons with what they call.
    entry->data = child.attribute("data");
    readName(*entry, child.attribute("name"));
    entry->x = child.number("x", std::numeric_limits<double>::quiet_NaN());
    entry->y = child.number("y", std::numeric_limits<double>::quiet_NaN());
    entry->isVisible = child.attribute("visible") != "NO";
    entry->wideAdjust = child.attribute("wideadjust") == "YES";
    readPlaces(*entry, child);
    layout.children.push_back(std::move(entry));
  }
}

}  // namespace

SubObject* Layout::getChildByName(std::string_view childName, bool recursive, bool useInstanceName) const {
  for (const rt::Ref<SubObject>& child : children) {
    // An entry with an instance name is then no longer found by its plain name.
    const bool byInstance = useInstanceName && !child->instanceName.empty();
    if ((byInstance ? child->instanceName : child->name) == childName) return child.get();
    if (!recursive) continue;
    if (SubObject* found = child->getChildByName(childName, true, useInstanceName)) return found;
  }
  return nullptr;
}

void Layouts::start(const rt::Folder& content) {
  // The index keeps a reference to `content`, which therefore has to outlive it.
  files = std::make_unique<EmbeddedFiles>(content, std::initializer_list<std::string_view>{"layouts/"});
  loaded.clear();
  trees.clear();
}

bool Layouts::has(Name name) {
  return !fileOf(name).empty();
}

Layouts::Name Layouts::getByConstant(std::string_view constant) {
  for (const auto& each : names) {
    if (each.constant == constant) return each.name;
  }
  return {};
}

void Layouts::loadLayouts(Name name, bool forceBoth) {
  // The first load decides: a later call with another `forceBoth` changes nothing until the layout
  // is unloaded.
  if (loaded.find(name) != loaded.end()) return;
  const std::string key(name);
  Orientations found{readLayout(key), readLayout(key + "Landscape")};
  if (forceBoth && !found.portrait) found.portrait = found.landscape;
  if (forceBoth && !found.landscape) found.landscape = found.portrait;
  // Kept even when neither file exists, so they aren't looked for again.
  loaded.emplace(key, std::move(found));
}

const Layouts::Orientations* Layouts::getLayouts(Name name) {
  const auto found = loaded.find(name);
  // The pointer holds until the layout is unloaded or `start` is called.
  return found == loaded.end() ? nullptr : &found->second;
}

rt::Ref<Layout> Layouts::getOrientationLayouts(Name name, std::string_view orientation) {
  const Orientations* found = getLayouts(name);
  if (!found) return nullptr;
  // Anything but "portrait" means landscape.
  return orientation == "portrait" ? found->portrait : found->landscape;
}

void Layouts::unloadLayout(Name name) {
  const auto found = loaded.find(name);
  if (found == loaded.end()) return;
  for (const rt::Ref<Layout>& layout : {found->second.portrait, found->second.landscape}) {
    // Whoever still holds the layout finds it empty from here on. Both orientations may be the
    // same object; clearing it twice does no harm.
    if (layout) layout->children.clear();
  }
  loaded.erase(found);
}

rt::Ref<Layout> Layouts::parseLayout(const rt::XmlElement& root) {
  auto layout = rt::make<Layout>();
  readPlaces(*layout, root);
  return layout;
}

const rt::Value& Layouts::getUIBuilderLayout(Name name) {
  // Gives the reference something lasting to point to when there is no file. Such a name isn't
  // stored, so it is looked up again next time.
  static const rt::Value none;
  const auto found = trees.find(name);
  if (found != trees.end()) return found->second;
  const std::string file = fileOf(name);
  if (file.empty()) return none;
  rt::ParseError error;
  rt::Value tree = rt::parseJson(readFile(file), &error);
  if (tree.isAbsent()) throw std::runtime_error(error.at(file));
  return trees.emplace(name, std::move(tree)).first->second;
}

}  // namespace match
