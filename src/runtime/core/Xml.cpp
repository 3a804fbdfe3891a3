/*
 * Parses XML with pugixml and copies the result into a tree of XmlElement that owns its strings,
 * so nothing of the pugixml document is needed after `parseXml` returns. Lookups walk the
 * attributes or children in order, and the first match wins where one is asked for.
 */
#include "runtime/core/Xml.h"

#include <pugixml.hpp>

#include "runtime/core/Numbers.h"

namespace rt {
namespace {

// Deeper than any file of ours; a hostile one must not exhaust the stack.
constexpr int deepestElement = 512;

bool copy(const pugi::xml_node& from, XmlElement& to, int depth) {
  // The root has depth 0, so 513 nested levels pass and the next one fails the whole copy.
  if (depth > deepestElement) return false;
  to.name = from.name();
  for (const pugi::xml_attribute& attribute : from.attributes()) {
    to.attributes.emplace_back(attribute.name(), attribute.value());
  }
  for (const pugi::xml_node& node : from.children()) {
    if (node.type() == pugi::node_element) {
      // The reference stays good during the recursion, which adds only to the child's own lists.
      if (!copy(node, to.children.emplace_back(), depth + 1)) return false;
    } else {
      // Text before and after a child is joined into one: "a", a child, then "c" gives "ac".
      to.text += node.value();
    }
  }
  return true;
}

}  // namespace

bool XmlElement::has(std::string_view attribute) const {
  for (const auto& [name, value] : attributes) {
    if (name == attribute) return true;
  }
  return false;
}

const std::string& XmlElement::attribute(std::string_view name) const {
  static const std::string none;
  for (const auto& [key, value] : attributes) {
    if (key == name) return value;
  }
  return none;
}

double XmlElement::number(std::string_view name, double fallback) const {
  return leadingNumber(attribute(name)).value_or(fallback);
}

const XmlElement* XmlElement::child(std::string_view name) const {
  for (const XmlElement& element : children) {
    if (element.name == name) return &element;
  }
  return nullptr;
}

// The pointers lead into `children` and hold until that list changes.
std::vector<const XmlElement*> XmlElement::all(std::string_view name) const {
  std::vector<const XmlElement*> found;
  for (const XmlElement& element : children) {
    if (element.name == name) found.push_back(&element);
  }
  return found;
}

std::optional<XmlElement> parseXml(std::string_view text, ParseError* error) {
  auto fail = [&](std::string_view message, size_t offset) {
    if (error) {
      error->message = message;
      locate(text, offset, *error);
    }
    return std::nullopt;
  };
  pugi::xml_document document;
  constexpr unsigned flags = pugi::parse_default | pugi::parse_trim_pcdata;
  pugi::xml_parse_result result = document.load_buffer(text.data(), text.size(), flags);
  if (!result) return fail(result.description(), static_cast<size_t>(result.offset));
  XmlElement root;
  // The copy keeps no position in the text, so this error points at its start.
  if (!copy(document.document_element(), root, 0)) return fail("nested too deeply", 0);
  return root;
}

}  // namespace rt
