/*
 * Replaces the date marks in a config's text, working on characters and not on parsed JSON, so
 * that the layout survives. Objects with "$blocks" are multiplied first, and their marks are
 * resolved copy by copy, one block further on each time. A last pass over the whole text resolves
 * the marks that stand outside such objects.
 */
#include "configs/text/BlockDates.h"

#include <algorithm>
#include <ctime>
#include <regex>

namespace configs {
namespace {

constexpr int64_t DAY = 86400;
// 1 January 1970 was a Thursday.
constexpr int64_t FIRST_MONDAY = 4;

std::string dateOf(int64_t time) {
  const std::time_t seconds = time;
  char text[16];
  std::strftime(text, sizeof text, "%Y-%m-%d", std::gmtime(&seconds));
  return '"' + std::string(text) + '"';
}

// With every mark read as it is so many blocks from now.
std::string inBlock(const std::string& text, int64_t now, int ahead) {
  // The quotes are part of the match, so a plain "$time" or "$block" leaves a bare number behind.
  // With a name in front, as in "boss_$block 56", the quotes are put back.
  static const std::regex mark(R"re("(\w*)\$(time|date|block) (\d+)(?:\+(\d+))?(?: (\d+))?")re");
  std::string result;
  auto rest = text.begin();
  for (std::sregex_iterator found(text.begin(), text.end(), mark), end; found != end; ++found) {
    const std::smatch& match = *found;
    // At least 1, as the length is divided by below.
    const int64_t length = std::max(1, std::stoi(match[3]));
    const int64_t later = match[4].matched ? std::stoi(match[4]) : 0;
    // On day 105 with "$time 28 10": (105 - 4) / 28 is block 3, which begins on day 4 + 84 = 88,
    // so the time is day 98, or 8467200 seconds. With 28+14 it is (119 - 4) / 28, block 4.
    const int64_t block = (now / DAY + later - FIRST_MONDAY) / length + ahead;
    const int64_t day = match[5].matched ? std::stoi(match[5]) : 0;
    const int64_t time = (FIRST_MONDAY + block * length + day) * DAY;
    result.append(rest, match[0].first);
    const std::string number = std::to_string(match[2] == "block" ? block : time);
    result += match[2] == "date"      ? dateOf(time)
              : match[1].length() > 0 ? '"' + match[1].str() + number + '"'
                                      : number;
    rest = match[0].second;
  }
  return result.append(rest, text.end());
}

// From the brace before a place to the one that closes it.
std::pair<size_t, size_t> objectAround(const std::string& text, size_t place) {
  size_t begin = place, end = place;
  for (int depth = 0; begin > 0 && depth < 1;) {
    --begin;
    depth += text[begin] == '{' ? 1 : text[begin] == '}' ? -1 : 0;
  }
  for (int depth = 1; end < text.size() && depth > 0; ++end)
    depth += text[end] == '{' ? 1 : text[end] == '}' ? -1 : 0;
  return {begin, end};
}

}  // namespace

std::string withBlockDates(std::string text, int64_t now) {
  static const std::regex repeated(R"re("\$blocks": *(\d+), *)re");
  for (std::smatch match; std::regex_search(text, match, repeated);) {
    const int count = std::stoi(match[1]);
    const auto place = static_cast<size_t>(match.position());
    // `match` points into `text`, so the count and place have to be read before this.
    text.erase(place, static_cast<size_t>(match.length()));
    const auto [begin, end] = objectAround(text, place);
    const std::string object = text.substr(begin, end - begin);
    std::string flat = object;
    // The first copy keeps its line breaks and the others lose theirs, so the lines below don't
    // move.
    flat.erase(std::remove(flat.begin(), flat.end(), '\n'), flat.end());
    std::string all = inBlock(object, now, 0);
    for (int i = 1; i < count; ++i) all += ", " + inBlock(flat, now, i);
    text.replace(begin, end - begin, all);
  }
  return inBlock(text, now, 0);
}

}  // namespace configs
