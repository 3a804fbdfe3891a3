/*
 * Turns a source picture into one plain SVG string in two passes. The first walks the XML tree,
 * works out expressions and conditions, puts parts and slot contents in place and appends to _out,
 * where a numbered mark stands for each reference to an id. The second, settle(), swaps the marks
 * for final ids and makes the shared paints they ask for, so _paints is complete only after it. An
 * Artist serves one picture, since its counters and buffers aren't reset, while the Library keeps
 * parsed files for many.
 */
#include "Drawing.h"

#include <cctype>
#include <cstring>
#include <set>
#include <utility>
#include <vector>

#include "Values.h"
#include "common/Files.h"

namespace art {

namespace fs = std::filesystem;

namespace {

using ScopeRef = std::shared_ptr<const Scope>;

// One use of a source file within a picture. Ids carry its number.
struct Sheet {
  // Owned by the Library, which must outlive the sheet.
  const Library::File* file;
  int number;
  // The ids as the source names them, expressions filled in but without the number. owner() looks
  // here to tell a file's own ids from shared paints.
  std::set<std::string> ids;
};
using SheetRef = std::shared_ptr<Sheet>;

// What stands between <part> and </part>, to be drawn where the part has its slot.
struct Filling {
  pugi::xml_node node;
  SheetRef sheet;
  ScopeRef scope;
  // The filling in force where the <part> itself stands, for a <slot> inside this content. Null
  // when there is none.
  const Filling* outer;
};

// A "#name" whose owner is only known once the whole picture is written.
struct Reference {
  std::string id;
  std::shared_ptr<const Sheet> sheet;
  ScopeRef scope;
  int line;
};

// Counts nested calls of children(), so plain elements, repeats and slots use it up as well as
// parts.
constexpr int deepest = 40;
// XML 1.0 allows this character nowhere, so well-formed source text can't be mistaken for a mark.
constexpr char mark = '\x01';

// pugixml hands out text with its entities decoded, so they have to be encoded again on the way
// out.
void escape(std::string& out, std::string_view text) {
  for (const char letter : text) {
    if (letter == '&') {
      out += "&amp;";
    } else if (letter == '<') {
      out += "&lt;";
    } else if (letter == '"') {
      out += "&quot;";
    } else {
      out += letter;
    }
  }
}

bool isOneOf(const char* name, std::initializer_list<const char*> names) {
  for (const char* each : names)
    if (std::strcmp(name, each) == 0) return true;
  return false;
}

// Attributes of <part> that place and dress it; all others are values for the part's file.
bool dresses(const char* name) {
  return isOneOf(name, {"transform", "opacity", "clip-path", "mask", "filter", "style"});
}

class Artist {
 public:
  explicit Artist(Library& library) : _library(library) {}

  std::string picture(const fs::path& source, const std::map<std::string, std::string>& values) {
    const Library::File& file = _library.open(source);
    const pugi::xml_node root = file.document.document_element();
    const SheetRef sheet = open(file);
    auto scope = std::make_shared<Scope>();
    scope->values = values;
    if (std::strcmp(root.name(), "svg") != 0) fail(*sheet, root, "the outermost element must be <svg>");
    _out = "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\"";
    // The namespaces are written above. Copying them from the source could give an attribute
    // twice, which XML forbids.
    attributes(root, sheet, scope, [](const char* name) { return std::strncmp(name, "xmlns", 5) != 0; });
    _out += '>';
    children(root, sheet, scope, nullptr);
    // Has to come before _paints is read, because settling is what fills it.
    const std::string body = settle(std::move(_out));
    return body + "<defs>" + _paints + "</defs></svg>";
  }

 private:
  [[noreturn]] static void fail(const Sheet& sheet, pugi::xml_node node, const std::string& message) {
    throw workshop::Fault(sheet.file->path, lineOf(sheet, node), message);
  }

  static int lineOf(const Sheet& sheet, pugi::xml_node node) {
    // The offset is -1 when pugixml doesn't know it, which then counts as the start of the file.
    return workshop::lineAt(sheet.file->text, std::size_t(std::max<std::ptrdiff_t>(node.offset_debug(), 0)));
  }

  // Each use gets a number of its own, starting with 1 for the picture. A part put in twice, as
  // sheets 2 and 3, turns its id "edge" into "edge.2" and "edge.3".
  SheetRef open(const Library::File& file) { return std::make_shared<Sheet>(Sheet{&file, ++_sheets, {}}); }

  std::string value(const char* text, const Sheet& sheet, pugi::xml_node node, const Scope& scope) const {
    // Errors in expressions carry no place, so the file and line are added here.
    try {
      return fill(text, scope, _library.tables());
    } catch (const std::invalid_argument& error) {
      fail(sheet, node, error.what());
    }
  }

  template <class Filter>
  void attributes(pugi::xml_node node, const SheetRef& sheet, const ScopeRef& scope, Filter wanted) {
    for (const pugi::xml_attribute attribute : node.attributes()) {
      if (!wanted(attribute.name()) || std::strcmp(attribute.name(), "if") == 0) continue;
      std::string text = value(attribute.value(), *sheet, node, *scope);
      _out += ' ';
      _out += attribute.name();
      _out += "=\"";
      if (std::strcmp(attribute.name(), "id") == 0) {
        // Recorded before the number is added, since references use the plain name.
        sheet->ids.insert(text);
        text += '.' + std::to_string(sheet->number);
      }
      const bool isLink = isOneOf(attribute.name(), {"href", "xlink:href"}) && text[0] == '#';
      std::size_t at = 0;
      // Leaves a mark for each reference, as its id may come later in the file. In "url(#glow)"
      // the name runs from 5 to 9: "url(#" is written, then the mark, and ")" follows with the
      // rest. A link is one reference from its "#" to the end.
      for (std::size_t from; (from = isLink ? 0 : text.find("url(#", at)) != std::string::npos;) {
        const std::size_t start = from + (isLink ? 1 : 5);
        const std::size_t end = isLink ? text.size() : text.find(')', start);
        if (end == std::string::npos) fail(*sheet, node, "url(# isn't closed");
        escape(_out, std::string_view(text).substr(at, start - at));
        _out += mark + std::to_string(_references.size()) + mark;
        _references.push_back({text.substr(start, end - start), sheet, scope, lineOf(*sheet, node)});
        at = end;
        if (isLink) break;
      }
      escape(_out, std::string_view(text).substr(at));
      _out += '"';
    }
  }

  // The scope is a copy of the caller's, so a name set by <let> or <default> holds for the
  // siblings after it and what they contain, but not outside this element.
  void children(pugi::xml_node node, const SheetRef& sheet, ScopeRef scope, const Filling* filling) {
    if (++_depth > deepest) fail(*sheet, node, "parts are put into each other without end");
    for (const pugi::xml_node child : node.children()) {
      if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) {
        escape(_out, value(child.value(), *sheet, node, *scope));
      } else if (child.type() == pugi::node_element) {
        const pugi::xml_attribute condition = child.attribute("if");
        // Comes before anything else is worked out, so a child that is left out may use names that
        // don't exist.
        if (condition && !holds(condition.value(), *sheet, child, *scope)) continue;
        if (isOneOf(child.name(), {"let", "default"})) {
          scope = named(child, *sheet, scope);
        } else {
          element(child, sheet, scope, filling);
        }
      }
    }
    --_depth;
  }

  bool holds(const char* condition, const Sheet& sheet, pugi::xml_node node, const Scope& scope) const {
    try {
      return isTrue(evaluate(condition, scope, _library.tables()));
    } catch (const std::invalid_argument& error) {
      fail(sheet, node, error.what());
    }
  }

  ScopeRef named(pugi::xml_node node, const Sheet& sheet, ScopeRef scope) const {
    const bool always = std::strcmp(node.name(), "let") == 0;
    for (const pugi::xml_attribute attribute : node.attributes()) {
      // A default yields to a value from any scope around it, including what the <part> element
      // passed in.
      if (std::strcmp(attribute.name(), "if") == 0 || (!always && scope->find(attribute.name()))) continue;
      auto inner = std::make_shared<Scope>();
      // Needs the old scope, so it comes before the move below. Each attribute sees those before
      // it: <let a="2" b="{a * 2}"/> makes b 4.
      inner->values[attribute.name()] = value(attribute.value(), sheet, node, *scope);
      inner->outer = std::move(scope);
      scope = std::move(inner);
    }
    return scope;
  }

  void element(pugi::xml_node node, const SheetRef& sheet, const ScopeRef& scope, const Filling* filling) {
    if (std::strcmp(node.name(), "part") == 0) return part(node, sheet, scope, filling);
    if (std::strcmp(node.name(), "repeat") == 0) return repeat(node, sheet, scope, filling);
    if (std::strcmp(node.name(), "slot") == 0) {
      // The content is drawn with the sheet and values of the place that wrote it, not those of
      // the part. Passing the outer filling lets a slot in that content mean the slot of the file
      // it was written in.
      if (filling) children(filling->node, filling->sheet, filling->scope, filling->outer);
      return;
    }
    _out += '<';
    _out += node.name();
    attributes(node, sheet, scope, [](const char*) { return true; });
    _out += '>';
    children(node, sheet, scope, filling);
    _out += "</";
    _out += node.name();
    _out += '>';
  }

  void part(pugi::xml_node node, const SheetRef& sheet, const ScopeRef& scope, const Filling* filling) {
    const std::string name = value(node.attribute("name").value(), *sheet, node, *scope);
    const fs::path source = _library.find(name, sheet->file->path);
    if (source.empty()) fail(*sheet, node, "there is no part '" + name + "'");
    auto inner = std::make_shared<Scope>();
    // The part sees its caller's names too, behind the values given to it here.
    inner->outer = scope;
    for (const pugi::xml_attribute attribute : node.attributes())
      if (!dresses(attribute.name()) && !isOneOf(attribute.name(), {"name", "if"}))
        inner->values[attribute.name()] = value(attribute.value(), *sheet, node, *scope);
    _out += "<g";
    // Worked out in the caller's scope, so the values meant for the part don't affect how it is
    // placed.
    attributes(node, sheet, scope, dresses);
    _out += '>';
    const Library::File& file = _library.open(source);
    const Filling own{node, sheet, scope, filling};
    // The part's own outermost element isn't written, just what it holds, so attributes there have
    // no effect. `own` lives on the stack, which is enough because it is used only during this
    // call.
    children(file.document.document_element(), open(file), inner, &own);
    _out += "</g>";
  }

  void repeat(pugi::xml_node node, const SheetRef& sheet, const ScopeRef& scope, const Filling* filling) {
    // Only the first attribute is read here, so an "if" on the same element has to follow it.
    const pugi::xml_attribute list = node.first_attribute();
    if (!list) fail(*sheet, node, "<repeat> needs a name and its values, such as i=\"1..5\"");
    try {
      for (const std::string& each : values(value(list.value(), *sheet, node, *scope), _library.tables())) {
        // A new scope for each round, so a <let> in one round doesn't reach the next.
        auto inner = std::make_shared<Scope>();
        inner->outer = scope;
        inner->values[list.name()] = each;
        children(node, sheet, inner, filling);
      }
    } catch (const std::invalid_argument& error) {
      fail(*sheet, node, error.what());
    }
  }

  // Puts real ids in place of the marks. A name that the reference's own file lacks is a shared paint, which
  // is made with the values that hold where it is used.
  std::string settle(std::string text) {
    std::string result;
    std::size_t at = 0;
    for (std::size_t open; (open = text.find(mark, at)) != std::string::npos;) {
      const std::size_t close = text.find(mark, open + 1);
      result.append(text, at, open - at);
      // May write further paints into _paints and add references, but doesn't touch `text`.
      result += owner(std::stoul(text.substr(open + 1, close - open - 1)));
      at = close + 1;
    }
    return result.append(text, at);
  }

  std::string owner(std::size_t index) {
    // A copy, because writing the paint below can add to _references and move its elements.
    const Reference reference = _references[index];
    if (reference.sheet->ids.count(reference.id))
      return reference.id + '.' + std::to_string(reference.sheet->number);
    const pugi::xml_node paint = sharedPaint(reference);
    const SheetRef sheet = open(_library.open(_library.paints()));
    // Each paint made takes a new number, so a circle of paints ends here. The depth limit can't
    // catch it, as each paint is written after children() has returned.
    if (sheet->number > 20000) fail(*sheet, paint, "paints refer to each other without end");
    // Sets the text in progress aside, so that element() writes the paint alone into _out.
    std::swap(_out, _scratch);
    _out.clear();
    element(paint, sheet, reference.scope, nullptr);
    // exchange() puts _out back before settle() runs, so paints that refer to other paints can go
    // through these same steps again.
    std::string made = settle(std::exchange(_out, std::move(_scratch)));
    _scratch.clear();
    // The same paint with the same colours is kept once.
    const std::string id = reference.id + '.' + std::to_string(sheet->number);
    std::string plain = made;
    // The number differs with each use, so it is taken out before comparing. If "glow.7" and
    // "glow.9" are otherwise alike, the second use gets "glow.7" and its own text is dropped.
    for (std::size_t place; (place = plain.find(id)) != std::string::npos;) plain.erase(place, id.size());
    const auto [known, isNew] = _known.emplace(plain, id);
    if (isNew) _paints += made;
    return known->second;
  }

  pugi::xml_node sharedPaint(const Reference& reference) {
    // Without a paints file the search is skipped, and the fault names the place of the reference.
    if (!_library.paints().empty())
      for (const pugi::xml_node node :
           _library.open(_library.paints()).document.document_element().children())
        if (reference.id == node.attribute("id").value()) return node;
    throw workshop::Fault(reference.sheet->file->path, reference.line,
                          "nothing has the id '" + reference.id + "'");
  }

  Library& _library;
  std::string _out, _scratch, _paints;
  std::vector<Reference> _references;
  std::map<std::string, std::string> _known;
  int _sheets = 0;
  int _depth = 0;
};

}  // namespace

Library::Library(fs::path shared) : _shared(std::move(shared)) {
  for (const fs::path& file : workshop::filesBelow(_shared, ".table")) _tables.read(file);
  // Stays empty when there is no such file, which sharedPaint() checks.
  if (fs::exists(_shared / "paints.svg")) _paints = _shared / "paints.svg";
}

const Library::File& Library::open(const fs::path& path) {
  // Held while the file is read and parsed, so threads that ask for the same file at once parse it
  // once.
  std::lock_guard lock(_mutex);
  // The map holds pointers and nothing is taken out of it, so the references given out stay good
  // while the Library lives. After a fault the entry is still null, and the next call tries again.
  std::unique_ptr<File>& file = _files[path];
  if (file) return *file;
  auto fresh = std::make_unique<File>();
  fresh->path = path;
  fresh->text = workshop::readFile(path);
  const pugi::xml_parse_result result = fresh->document.load_buffer(fresh->text.data(), fresh->text.size());
  if (!result)
    throw workshop::Fault(path, workshop::lineAt(fresh->text, std::size_t(result.offset)),
                          result.description());
  file = std::move(fresh);
  return *file;
}

fs::path Library::find(const std::string& part, const fs::path& asker) const {
  const std::string file = part + ".svg";
  // Stops below the folder that holds the shared one. With "art/shared" and asker
  // "art/board/cake.svg", "art/board" and "art/board/parts" are searched, but not "art" itself.
  for (fs::path folder = asker.parent_path(); folder.has_relative_path() && folder != _shared.parent_path();
       folder = folder.parent_path()) {
    // Passing over the asker lets a picture use a part of its own name from further on.
    if (fs::exists(folder / file) && folder / file != asker) return folder / file;
    if (fs::exists(folder / "parts" / file)) return folder / "parts" / file;
  }
  const fs::path shared = _shared / "parts" / file;
  return fs::exists(shared) ? shared : fs::path();
}

std::string draw(Library& library, const fs::path& source, const std::map<std::string, std::string>& values) {
  return Artist(library).picture(source, values);
}

}  // namespace art
