/*
 * Takes a short list apart at commas and white space and replaces table names and number ranges by
 * what they stand for, in the order written and with duplicates kept.
 */
#include "Values.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

namespace art {

std::vector<std::string> values(const std::string& list, const Tables& tables) {
  std::string spaced = list;
  std::replace(spaced.begin(), spaced.end(), ',', ' ');
  std::istringstream words(spaced);
  std::vector<std::string> result;
  for (std::string word; words >> word;) {
    const std::size_t dots = word.find("..");
    if (word[0] == '@') {
      const std::vector<std::string>* rows = tables.rows(word.substr(1));
      if (!rows) throw std::invalid_argument("there is no table '" + word.substr(1) + "'");
      result.insert(result.end(), rows->begin(), rows->end());
    } else if (dots != std::string::npos && word.find_first_not_of("-0123456789.") == std::string::npos) {
      // std::atoi stops at the first dot, so "-1..1" reads as -1 and 1 and gives -1, 0, 1. Both
      // ends count, and a range that runs backwards, such as "6..1", gives nothing.
      const int first = std::atoi(word.c_str()), last = std::atoi(word.c_str() + dots + 2);
      for (int number = first; number <= last; ++number) result.push_back(std::to_string(number));
    } else {
      // This takes in words with dots that aren't numbers, such as "a..b".
      result.push_back(word);
    }
  }
  return result;
}

}  // namespace art
