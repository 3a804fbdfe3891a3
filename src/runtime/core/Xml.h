#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "runtime/core/Json.h"

namespace rt {

// An element of an XML file, with its attributes and children in the order in which they stand there.
// Comments are left out, entities read as what they stand for. Names are matched exactly.
struct XmlElement {
  std::string name;
  std::vector<std::pair<std::string, std::string>> attributes;
  std::vector<XmlElement> children;
  // What is written straight inside it, blanks at both ends aside.
  std::string text;

  bool has(std::string_view attribute) const;
  // "" when there is none.
  const std::string& attribute(std::string_view name) const;
  // The number that the attribute begins with.
  double number(std::string_view name, double fallback = 0) const;

  // The first child of that name, or none.
  const XmlElement* child(std::string_view name) const;
  std::vector<const XmlElement*> all(std::string_view name) const;
};

// The root element, or nothing when the text isn't XML; `error` then says why. A byte order mark is skipped.
std::optional<XmlElement> parseXml(std::string_view text, ParseError* error = nullptr);

}  // namespace rt
