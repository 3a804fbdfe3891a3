/*
 * Splits the text at its colons into numbers; a piece without a number, or more than six pieces,
 * leaves every part at 0.
 */
#include "gs/quests/recurrence/Duration.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

namespace gs::recurrence {

Duration::Duration(std::string_view text) {
  std::vector<int> numbers;
  for (size_t start = 0; start <= text.size();) {
    const size_t end = std::min(text.find(':', start), text.size());
    const std::string part(text.substr(start, end - start));
    char* rest = nullptr;
    const long number = std::strtol(part.c_str(), &rest, 10);
    if (rest == part.c_str() || numbers.size() == PARTS) return;
    numbers.push_back(static_cast<int>(number));
    start = end + 1;
  }
  // Aligned to the end, so "2:30:00" fills hours, minutes and seconds.
  std::ranges::copy_backward(numbers, std::end(_parts));
}

}  // namespace gs::recurrence
