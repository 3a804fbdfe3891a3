/*
 * Turns one layout file into the text of a game document, either a JSON display tree or an XML
 * list of entries. build picks the format by the file's name, expands the lines with the parts
 * that belong to that format and hands the items to treeOf or entriesOf. For a tree, a Tree is
 * made for one item and makes further ones for its children; for entries, addEntry calls itself
 * for the children while it appends to one string. Names are checked on the way, and the first
 * fault ends the build with an exception.
 */
#include "layouts/text/Document.h"

#include <algorithm>
#include <cmath>

#include "layouts/text/Items.h"
#include "runtime/core/Class.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace layouts {
namespace {

using rt::Value;

// Which names belong to layouts of entries; all others are display trees.
constexpr std::string_view entryLayouts[] = {
#define XML_LAYOUT(name) name,
#include "assets/Layouts.def"
};
// Takes the names from all three macros, so an XML layout stands in both arrays: this one says
// that a name is known, the other one which format it has.
constexpr std::string_view allLayouts[] = {
#define LAYOUT(constant, name) name,
#define UNNAMED_LAYOUT(name) name,
#define XML_LAYOUT(name) name,
#include "assets/Layouts.def"
};

// Works on plain arrays through std::begin and std::end. Within this template, Names is the type
// of the array and hides the struct Names.
template <class Names>
bool holds(const Names& names, std::string_view name) {
  return std::find(std::begin(names), std::end(names), name) != std::end(names);
}

// The lettering by what it is for, with the size that it mostly has.
constexpr struct {
  std::string_view word, font;
  // Used when the line has no "size=". It needn't agree with the number in the font's name:
  // "label" is 42 in a font of Size55.
  double size;
} fonts[] = {{"title", "Headline_Size46_StrokeB75750F", 46},
             {"label", "Headline_Size55_StrokeGray", 42},
             {"body", "Caption_Size46_Color84253F", 32},
             {"digits", "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth", 34},
             {"score", "Digits_Size42_ColorWhite_StrokeBlue_FixedWidth", 34}};

// "12", "0xFF8800", "#FF8800", "true", or a text.
Value valueOf(const std::string& text) {
  if (text == "true" || text == "false") return text == "true";
  // "#" and six digits make seven characters: "#FF8800" is read as "0xFF8800". If the digits can't
  // be read, the value is 0 and not the text.
  if (text[0] == '#' && text.size() == 7) return rt::wholeNumber("0x" + text.substr(1)).value_or(0);
  // Whatever isn't taken as a number stays a text, so a word such as "easeOut" needs no mark to be
  // one.
  if (const std::optional<double> number = rt::wholeNumber(text)) return *number;
  return text;
}

// The key must match letter by letter, unlike the name of a picture, which is compared in small
// letters.
void checkText(const Item& item, const std::string& key, const Names& names) {
  if (!names.texts.empty() && !names.texts.contains(key)) item.fail("there is no text \"" + key + "\"");
}

void checkPicture(const Item& item, const std::string& picture, const Names& names) {
  // Entries may ask for a picture the other way round.
  const std::string name = picture.substr(0, picture.find("_flip"));
  // The set holds small letters, so "Arrow_flipX" is looked up as "arrow", while the message keeps
  // "Arrow". Without "_flip", find gives npos and substr takes the whole name.
  if (!names.pictures.empty() && !names.pictures.contains(rt::lowerCase(name)))
    item.fail("there is no picture \"" + name + "\"");
}

// Only a name that begins with "_" is held to be a field. Another one, or an empty one, passes
// unchecked.
void checkField(const Item& item, const std::string& name, const Names& names) {
  if (name[0] == '_' && !names.fields.empty() && !names.fields.contains(name))
    item.fail("no class has a field \"" + name + "\"");
}

Value resource(const char* kind, const std::string& texture) {
  return Value::object({{"cls", kind}, {"textureName", texture}});
}

// Plain arguments of a constructor are wrapped as {"value": 46}, whereas a texture names its class
// through resource.
Value argument(Value value) {
  return Value::object({{"value", std::move(value)}});
}

// "move 0.5 y+=15 alpha<0.2 forever back ease=easeOut delay=1 pause=2": over a change, from a value, to a
// value. The class of what moves is none where only the game knows it.
Value motionOf(const Item& item, const rt::Class* mover) {
  Value motion = Value::object({{"time", valueOf(item.word(0, "its seconds"))}});
  // Where a property ends, by how much it changes and where it starts. "move 0.5 x=40 y+=15
  // alpha<0.2" puts 40 under "properties" for x, 15 under "delta" for y and 0.2 under "from" for
  // alpha.
  Value properties = Value::object(), changes = Value::object(), starts = Value::object();
  // Gives the name back once it is checked, so that it can stand right inside set. Without a mover
  // every name passes.
  const auto moved = [&](std::string name) {
    if (mover && !mover->property(name)) item.fail("move knows no \"" + name + "\"");
    return name;
  };
  for (size_t i = 1; i < item.words.size(); ++i) {
    const std::string& word = item.words[i];
    // A start has no "=", so read in Items.cpp leaves it among the words, while "y+=15" is split
    // there into the name "y+" and the value "15".
    const size_t less = word.find('<');
    if (word == "forever")
      properties.set("repeatCount", 0);
    else if (word == "back")
      properties.set("reverse", true);
    else if (less != std::string::npos)
      starts.set(moved(word.substr(0, less)), valueOf(word.substr(less + 1)));
    else
      item.fail("move knows no \"" + word + "\"");
  }
  // The words of the lines and the members that they set. They belong to the motion and not to
  // what moves, so they aren't checked against the mover.
  constexpr std::pair<std::string_view, const char*> options[] = {
      {"ease", "transition"}, {"delay", "delay"}, {"times", "repeatCount"}, {"pause", "repeatDelay"}};
  // The values come after the words, so "times=3" has the last say over a "forever" on the same
  // line: both set "repeatCount".
  for (const auto& [name, text] : item.values) {
    const auto option = std::find_if(std::begin(options), std::end(options),
                                     [&](const auto& each) { return each.first == name; });
    if (option != std::end(options))
      properties.set(option->second, valueOf(text));
    else if (name.ends_with('+'))
      changes.set(moved(name.substr(0, name.size() - 1)), valueOf(text));
    else
      properties.set(moved(name), valueOf(text));
  }
  // Groups that stay empty aren't written, so a plain "move 0.5" gives no more than its time.
  if (properties.size()) motion.set("properties", properties);
  if (changes.size()) motion.set("delta", changes);
  if (starts.size()) motion.set("from", starts);
  return motion;
}

// ## Display trees

class Tree {
 public:
  // Keeps references to the item and the names, so both must outlive the Tree. isInButton is true
  // for all that lies below a "press", however deep.
  Tree(const Item& item, const Names& names, bool isInButton = false)
      : _item(item),
        _names(names),
        _isInButton(isInButton),
        _params(Value::object()),
        _custom(Value::object()) {}

  // describe runs first, because it sets the class that the checks ask for and says which word is
  // the name. The values of the line come after text and place, so that "touchable=true" or
  // "pivotX=0" written there replaces what those two have set.
  Value node() {
    const size_t nameAt = describe();
    if (const std::string name = _item.word(nameAt); !name.empty())
      checkField(_item, name, _names), _params.set("name", name);
    // For an image nameAt is 1, so "image arrow _arrow" with its two words passes and a third word
    // fails.
    if (_item.words.size() > nameAt + 1) _item.fail(_item.kind + " has too many words");
    place();
    // "key", "as" and "tag" go into customParams. The "size=" of a text is skipped, since text has
    // already put it among the constructor's arguments. The rest must be properties of the class,
    // as far as that is known.
    for (const auto& [name, text] : _item.values) {
      if (name == "key")
        checkText(_item, text, _names), _custom.set("localizeKey", text);
      else if (name == "as")
        _custom.set("customComponentClass", text);
      else if (name == "tag")
        _custom.set("tag", text);
      else if (name != "size" || _item.kind != "text")
        checkProperty(name), _params.set(name, valueOf(text));
    }
    for (const Item& child : _item.children) add(child);
    Value node = Value::object({{"cls", _class}});
    // Pointers, so that the members are read only now, after the children and motions have been
    // added. Empty ones are left out of the node.
    const std::pair<const char*, const Value*> members[] = {{"constructorParams", &_arguments},
                                                            {"params", &_params},
                                                            {"customParams", &_custom},
                                                            {"tweenData", &_motions},
                                                            {"children", &_children}};
    for (const auto& [name, value] : members) {
      if (value->size()) node.set(name, *value);
    }
    return node;
  }

 private:
  // Answers which word is the name.
  size_t describe() {
    // Where a kind needs nothing else, word 0 is the name. Where word 0 is the texture, the
    // lettering or the class, the name is word 1.
    const std::string& kind = _item.kind;
    if (kind == "group" || kind == "press") {
      _class = kind == "group" ? "rt.Container" : "com.orvo.uicomponents.button.ContainerButton";
      return 0;
    }
    if (kind == "image" || kind == "tiled" || kind == "sliced") {
      _class = kind == "image" ? "rt.Image" : kind == "tiled" ? "rt.TiledImage" : "rt.SlicedImage";
      const std::string texture = _item.word(0, "its texture");
      checkPicture(_item, texture, _names);
      _arguments = Value::list({resource(kind == "sliced" ? "SlicedTexture" : "Texture", texture)});
      return 1;
    }
    if (kind == "quad") {
      _class = "rt.Quad";
      _arguments = Value::list({argument(_item.width), argument(_item.height)});
      return 0;
    }
    if (kind == "text") {
      text();
      return 1;
    }
    if (kind == "new") {
      _class = _item.word(0, "its class");
      return 1;
    }
    // fail never returns, so there is nothing to answer for an unknown kind.
    _item.fail("there is no \"" + kind + "\"");
  }

  // Classes of the game itself are known only there. Its button adds nothing to the engine's.
  const rt::Class* knownClass() const {
    const std::string_view plain = _item.kind == "press" ? std::string_view("rt.Button") : _class;
    // With "as" the thing gets a class of the game, so there is nothing to check against. Null
    // lets every property pass, in checkProperty and in motionOf alike.
    return _item.value("as") ? nullptr : rt::Class::find(plain);
  }

  void checkProperty(const std::string& name) const {
    const rt::Class* known = knownClass();
    if (known && !known->property(name)) _item.fail(_item.kind + " knows no \"" + name + "=\"");
  }

  void text() {
    _class = "rt.TextField";
    const std::string word = _item.word(0, "its lettering");
    const auto font =
        std::find_if(std::begin(fonts), std::end(fonts), [&](const auto& each) { return each.word == word; });
    if (font == std::end(fonts)) _item.fail("no lettering is called \"" + word + "\"");
    if (!_item.hasSize()) _item.fail("a text needs its size");
    // "size=28" on the line wins over the size of the lettering, which would be 32 for "body". The
    // default is turned into a text first, so that both go the same way through valueOf.
    const double size = rt::toNumber(valueOf(_item.value("size", rt::numberText(font->size))));
    // The list carries no names, so the order alone tells the arguments apart.
    _arguments = Value::list({argument(_item.width), argument(_item.height), argument(""),
                              argument(std::string(font->font)), argument(size), argument(0xFFFFFF)});
    _params.set("autoScale", true);
    // It may be all that there is of a button.
    if (!_isInButton) _params.set("touchable", false);
  }

  void place() {
    const bool isPicture = _item.kind == "image";
    if (_item.x != 0) _params.set("x", _item.x);
    if (_item.y != 0) _params.set("y", _item.y);
    if (isPicture) {
      // How large it is by itself only the game knows.
      _custom.set("centred", true);
      // But a button may have no other face.
      if (!_isInButton) _params.set("touchable", false);
    }
    // Without a size there is neither a pivot nor a width to write; only the place counts.
    if (!_item.hasSize()) return;
    const bool isHolder = _item.kind == "group" || _item.kind == "press";
    // An item's place is its middle, so the pivot lies at half the size: 240x88 gives 120 and 44.
    // If the line names no place, x is 120 as well, and the left edge comes to lie at 0. An image
    // gets "centred" instead.
    if (!isPicture) _params.set("pivotX", _item.width / 2), _params.set("pivotY", _item.height / 2);
    // The size of a group or a press only moves its pivot and isn't written as width and height.
    if (!isHolder) _params.set("width", _item.width), _params.set("height", _item.height);
  }

  // "move" and "set" change this node; every other kind becomes a child with a Tree of its own.
  void add(const Item& child) {
    if (child.kind == "move") {
      // What moves is this node, so the motion is checked against its class and not against one of
      // the child.
      _motions.push(motionOf(child, knownClass()));
    } else if (child.kind == "set") {
      // "set layout VerticalLayout gap=10"
      Value params = Value::object();
      for (const auto& [name, text] : child.values) params.set(name, valueOf(text));
      _params.set(child.word(0, "the property"),
                  Value::object({{"cls", child.word(1, "its class")}, {"params", params}}));
    } else {
      // Once below a press, the flag stays true through groups as well, so pictures and texts
      // there aren't made untouchable.
      _children.push(Tree(child, _names, _isInButton || _item.kind == "press").node());
    }
  }

  const Item& _item;
  const Names& _names;
  const bool _isInButton;
  std::string _class;
  // _params and _custom begin as objects in the constructor. The others get their content from
  // describe and add, or stay empty and are left out.
  Value _arguments, _params, _custom, _motions, _children;
};

std::string treeOf(const std::vector<Item>& items, const Names& names) {
  Value root = Value::object(
      {{"cls", "rt.Container"}, {"params", Value::object({{"name", "root"}})}, {"children", Value::list()}});
  // root is written after the loop, so this must be the same list as the one in root and not a
  // copy of it.
  Value children = root["children"];
  // A "move" or "set" at the top has no node to belong to and fails in describe as an unknown
  // kind.
  for (const Item& item : items) children.push(Tree(item, names).node());
  return rt::writeJson(Value::object({{"version", "1.0"}, {"layout", root}})) + "\n";
}

// ## Entries and their places

std::string escaped(const std::string& text) {
  // Goes letter by letter over the source, so the "&" of a replacement isn't replaced again.
  // Values stand in double quotes, so a single quote may stay.
  std::string safe;
  for (const char letter : text)
    safe += letter == '&'   ? "&amp;"
            : letter == '"' ? "&quot;"
            : letter == '<' ? "&lt;"
                            : std::string(1, letter);
  return safe;
}

// The name carries the kind as a prefix: "button onClose close" gives "BT:onClose:close", while an
// image and a place have the bare word.
std::string entryName(const Item& item) {
  const std::string& kind = item.kind;
  std::string name;
  if (kind == "image")
    name = item.word(0, "its texture");
  else if (kind == "place")
    name = item.word(0, "its name");
  else if (kind == "text")
    name = "TX:" + item.word(0, "its name");
  else if (kind == "button" || kind == "label")
    name = (kind == "button" ? "BT:" : "SB:") + item.word(0, "its handler") + ":" + item.word(1, "its name");
  else if (kind == "element")
    name = "CL:" + item.word(0, "its class") + (item.words.size() > 1 ? ":" + item.words[1] : "");
  else
    item.fail("there is no \"" + kind + "\" in a layout of entries");
  // "keep=left,top" adds ":anchor-left-top".
  if (const std::optional<std::string> edges = item.value("keep")) {
    name += ":anchor-" + *edges;
    std::replace(name.begin(), name.end(), ',', '-');
  }
  return name;
}

// width and height are those of what holds the item. A place of 290 in a width of 580 is written
// as a share of about 0.5, whereas the item's own size is written in units.
void addEntry(const Item& item, const Names& names, double width, double height, int depth,
              std::string& text) {
  // The item's width also divides the places of its children, so it must be above 0.
  if (!item.hasSize()) item.fail("every entry needs its size");
  if (item.kind == "image") checkPicture(item, item.word(0, "its texture"), names);
  // The second word of a button is both its name and its picture.
  if (item.kind == "button") checkPicture(item, item.word(1, "its name"), names);
  const auto attribute = [&](const char* name, const std::string& value) {
    text += std::string(" ") + name + "=\"" + escaped(value) + "\"";
  };
  const std::string indent(static_cast<size_t>(2 * depth), ' ');
  text += indent + "<entry";
  attribute("name", entryName(item));
  // A share that gives back the same unit, whatever the rounding.
  attribute("x", rt::numberText((item.x + 0.01) / width));
  attribute("y", rt::numberText((item.y + 0.01) / height));
  attribute("width", rt::numberText(item.width));
  attribute("height", rt::numberText(item.height));
  // Somebody else brings what lies there.
  if (item.kind == "place") attribute("data", "place");
  if (item.children.empty()) {
    text += "/>\n";
    return;
  }
  text += ">\n";
  for (const Item& child : item.children) addEntry(child, names, item.width, item.height, depth + 1, text);
  text += indent + "</entry>\n";
}

std::string entriesOf(const std::vector<Item>& items, const Names& names) {
  // The size is needed as the divisor for the entries at the top. The count is tested first, so
  // items[0] isn't touched when there are no items.
  if (items.size() != 1 || items[0].kind != "layout" || !items[0].hasSize())
    throw std::invalid_argument("a layout of entries lies in one line \"layout 580x600\"");
  const Item& top = items[0];
  std::string text =
      "<layout width=\"" + rt::numberText(top.width) + "\" height=\"" + rt::numberText(top.height) + "\">\n";
  for (const Item& item : top.children) addEntry(item, names, top.width, top.height, 1, text);
  return text + "</layout>\n";
}

}  // namespace

// A name that begins with "Episode" passes without standing in the list; it becomes a tree unless
// entryLayouts holds it.
Document build(const workshop::fs::path& file, const std::vector<workshop::fs::path>& partFiles,
               const Names& names) {
  const std::string name = file.stem().string();
  if (!holds(allLayouts, name) && !name.starts_with("Episode"))
    throw workshop::Fault(file, 1, "the game asks for no layout of this name (src/assets/Layouts.def)");
  const bool hasEntries = holds(entryLayouts, name);
  // Each format has parts of its own.
  std::vector<workshop::fs::path> ownParts = partFiles;
  // Drops the part files of the other format: "entries.txt" stays for a layout of entries, and all
  // other files stay for a tree.
  std::erase_if(ownParts, [&](const auto& each) { return (each.stem() == "entries") != hasEntries; });
  // parts and lines must both live as long as items: an item that comes from a part points to the
  // line of that part.
  const Parts parts(ownParts);
  const std::vector<Line> lines = readLines(file);
  const std::vector<Item> items = parts.expand(lines);
  try {
    return {name + (hasEntries ? ".xml" : ".json"),
            hasEntries ? entriesOf(items, names) : treeOf(items, names)};
  } catch (const std::invalid_argument& error) {
    // An invalid_argument knows no line, so the fault names the first one.
    throw workshop::Fault(file, 1, error.what());
  }
}

}  // namespace layouts
