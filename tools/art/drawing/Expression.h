#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace art {

// The shared tables of colours and shapes. A file "pieces.table" has a head line of column names and one row
// a thing; "red.light" then reads column "light" of row "red", whichever table has that row.
class Tables {
 public:
  void read(const std::filesystem::path& file);
  const std::string* find(const std::string& row, const std::string& column) const;

  // The rows of one table in its own order, for recipes that make one picture for each.
  const std::vector<std::string>* rows(const std::string& table) const;

 private:
  std::map<std::string, std::map<std::string, std::string>> _cells;
  std::map<std::string, std::vector<std::string>> _rows;
};

// Names and their values where a piece of a picture is made. Inner scopes see what outer ones hold.
struct Scope {
  std::shared_ptr<const Scope> outer;
  std::map<std::string, std::string> values;

  const std::string* find(const std::string& name) const;
};

// The value of an expression such as "colour.light", "12 + 4 * i" or "hits > 2 ? 'whole' : 'cracked'".
// Throws std::invalid_argument with a plain sentence when it can't be worked out.
std::string evaluate(std::string_view expression, const Scope& scope, const Tables& tables);

// A text with each {expression} replaced by its value.
std::string fill(std::string_view text, const Scope& scope, const Tables& tables);

bool isTrue(const std::string& value);

}  // namespace art
