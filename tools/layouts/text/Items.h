#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "layouts/text/Lines.h"

namespace layouts {

// One thing of a layout, after all shared parts are expanded: "text body _message 460x120 @280,200
// key=hello".
struct Item {
  std::string kind;
  std::vector<std::string> words;
  std::vector<std::pair<std::string, std::string>> values;
  double width = 0, height = 0;
  // The middle; of a thing without a size, its own origin.
  double x = 0, y = 0;
  std::vector<Item> children;
  // Where it's written, and the layout's own line that brought it, through however many parts.
  const Line *line = nullptr, *use = nullptr;

  bool hasSize() const { return width > 0; }
  [[noreturn]] void fail(const std::string& message) const;
  std::string word(size_t index, const char* what) const;
  std::string word(size_t index) const { return index < words.size() ? words[index] : ""; }
  std::optional<std::string> value(std::string_view key) const;
  std::string value(std::string_view key, const std::string& fallback) const {
    return value(key).value_or(fallback);
  }
};

// The shared parts that lines may name.
class Parts {
 public:
  explicit Parts(const std::vector<workshop::fs::path>& files);

  // The lines must outlive what they give.
  std::vector<Item> expand(const std::vector<Line>& lines) const;

 private:
  struct Use;
  void expand(const Line& line, const Use& use, std::vector<Item>& items) const;
  void expandAll(const std::vector<Line>& lines, const Use& use, std::vector<Item>& items) const;

  std::vector<Line> _parts;
};

}  // namespace layouts
