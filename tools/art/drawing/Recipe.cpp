/*
 * Turns each line of a recipe file into orders, one for every combination of the values that its
 * settings list. Settings are worked off from left to right by recursion, so each can use the
 * names set before it. Errors in a setting come up without a place and are given the file and line
 * here.
 */
#include "Recipe.h"

#include <sstream>
#include <stdexcept>

#include "Values.h"
#include "common/Files.h"

namespace art {

namespace fs = std::filesystem;

namespace {

// Adds one order for every combination of the settings from `index` on.
void combine(const std::vector<std::string>& settings, std::size_t index, const std::string& name,
             Order& order, const Tables& tables, std::vector<Order>& orders) {
  // Made anew at each depth from the values chosen so far, which are those of the settings further
  // left.
  Scope scope;
  scope.values = order.values;
  // Only here does every setting have its value, so the name can be filled in.
  if (index == settings.size()) {
    orders.push_back(order);
    orders.back().name = fill(name, scope, tables);
    return;
  }
  const std::string& setting = settings[index];
  // Only the first equals sign divides, so the value may hold more of them.
  const std::size_t equals = setting.find('=');
  if (equals == std::string::npos) throw std::invalid_argument("'" + setting + "' should read name=value");
  const std::string key = setting.substr(0, equals), value = setting.substr(equals + 1);
  // A condition sets no value. When it's false, this branch ends and makes no order.
  if (key == "if") {
    if (isTrue(evaluate(value, scope, tables))) combine(settings, index + 1, name, order, tables, orders);
    return;
  }
  // Expressions are filled in before the list is taken apart. With "a=1..2 b=x,y" the orders are 1
  // x, 1 y, 2 x, 2 y; an empty list makes none.
  for (const std::string& each : values(fill(value, scope, tables), tables)) {
    order.values[key] = each;
    combine(settings, index + 1, name, order, tables, orders);
  }
  // The order is shared by the whole recursion. A value left behind would be seen by settings
  // further left on their next round.
  order.values.erase(key);
}

}  // namespace

std::vector<Order> readRecipe(const fs::path& file, Library& library) {
  std::vector<Order> orders;
  std::istringstream lines(workshop::readFile(file));
  int count = 0;
  for (std::string line; std::getline(lines, line);) {
    // Counted before anything is skipped, so that faults name the true line.
    ++count;
    // Everything from the first '#' on is a comment. Words are split at white space, so a setting
    // can't contain any.
    std::istringstream words(line.substr(0, line.find('#')));
    std::string name, source;
    if (!(words >> name)) continue;
    if (!(words >> source))
      throw workshop::Fault(file, count, "'" + name + "' doesn't say what it's made from");
    std::vector<std::string> settings;
    for (std::string word; words >> word;) settings.push_back(word);
    Order order;
    order.file = file;
    order.line = count;
    order.source = library.find(source, file);
    if (order.source.empty()) throw workshop::Fault(file, count, "there is no picture '" + source + "'");
    try {
      combine(settings, 0, name, order, library.tables(), orders);
    } catch (const std::invalid_argument& error) {
      throw workshop::Fault(file, count, error.what());
    }
  }
  return orders;
}

}  // namespace art
