#include "runtime/text/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "runtime/text/Fonts.h"

namespace rt {
namespace {

constexpr double hair = 1e-6;

bool isOneOf(char32_t letter, std::u32string_view letters) {
  return letters.find(letter) != std::u32string_view::npos;
}

// A line may end after it, and it may hang over the edge.
bool isBlank(char32_t letter) {
  return isOneOf(letter, U" \t\u200b\u3000");
}

// Those that are written without blanks between words. Korean has blanks.
bool isIdeograph(char32_t letter) {
  return letter >= 0x2E80 && !(letter >= 0xAC00 && letter < 0xD7B0);
}

bool isHiragana(char32_t letter) {
  return letter >= 0x3041 && letter <= 0x309F;
}

bool isKatakana(char32_t letter) {
  return letter >= 0x30A0 && letter <= 0x30FF;
}

bool isKanji(char32_t letter) {
  return letter >= 0x4E00 && letter <= 0x9FFF;
}

// Marks and blanks that are as wide as ideographs.
bool isIdeographicMark(char32_t letter) {
  return (letter >= 0x3000 && letter <= 0x3030) || (letter >= 0xFF00 && letter <= 0xFF1F);
}

// Whether a word may have ended with one of the commonest particles. Other words only look like it, which the
// next letter tells: ありがとう, 上がる, はじめる, にげる, です. Some particles stand together: には, でも.
bool endsWithParticle(char32_t left, char32_t right) {
  switch (left) {
    case U'を':
      return true;
    case U'が':
      return !isOneOf(right, U"とりるら");
    case U'は':
      return !isOneOf(right, U"じねが");
    case U'に':
      return !isOneOf(right, U"はもげ");
    case U'で':
      return !isOneOf(right, U"はもすしき");
    default:
      return false;
  }
}

// Chinese breaks anywhere. In Japanese a word begins with another script than the one before it ends with;
// hiragana goes on with the word, and kanji with what is polite before it: お祭り, ご用心.
bool isInsideWord(char32_t left, char32_t right, bool isJapanese) {
  if (left >= U'0' && left <= U'9') return isIdeograph(right);
  if (!isJapanese || isIdeographicMark(left)) return false;
  if (isHiragana(right)) return !endsWithParticle(left, right);
  if (isKanji(right)) return isKanji(left) || isOneOf(left, U"おご");
  return isKatakana(right) && (isKatakana(left) || !isIdeograph(left));
}

bool mayBreak(char32_t left, char32_t right, bool isJapanese) {
  // The blank that holds together what stands on both sides.
  if (left == U'\u00a0' || right == U'\u00a0') return false;
  // The French set a blank before the first ones; a dash stays with what it follows.
  if (isBlank(left)) return !isBlank(right) && !isOneOf(right, U"!?:;»\u2013\u2014");
  if (isBlank(right)) return false;
  if (isOneOf(left, U"-\u2013\u2014")) return true;
  if (!isIdeograph(left) && !isIdeograph(right)) return false;
  constexpr std::u32string_view openers = U"([{$（「『【〈《〔［｛＄￥“‘",
                                closers =
                                    U")]},.!?:;%）」』】〉》〕］｝、。，．！？：；％・ー…々”’"
                                    U"ぁぃぅぇぉっゃゅょァィゥェォッャュョ";
  return !isOneOf(left, openers) && !isOneOf(right, closers) && !isInsideWord(left, right, isJapanese);
}

const Font* fontFor(char32_t letter, const Font* chosen) {
  if (chosen && chosen->has(letter)) return chosen;
  for (const Ref<Font>& font : Fonts::plain()) {
    if (font->has(letter)) return font.get();
  }
  return nullptr;
}

// Chinese and Japanese have no blanks that tell where a word ends. What is as short as the word on a button
// is better read whole, in smaller letters.
bool isTorn(const std::vector<TextLayout::Letter>& letters, const std::vector<TextLayout::Line>& lines) {
  constexpr size_t LONGEST_LABEL = 8;
  if (letters.size() > LONGEST_LABEL) return false;
  return std::any_of(lines.begin() + 1, lines.end(), [&](const TextLayout::Line& line) {
    const char32_t left = letters[line.first - 1].code;
    return isIdeograph(left) && !isIdeographicMark(left);
  });
}

}  // namespace

TextLayout::TextLayout(std::vector<TextRun> runs, const Settings& settings) : _runs(std::move(runs)) {
  if (_runs.empty()) _runs.emplace_back();
  measure(settings.spacing);
  const bool fitsAtOnce = breakLines(settings.width, settings.height, settings.leading);
  if (settings.shrinks && (!fitsAtOnce || isTorn(_letters, _lines))) {
    // A smaller text in the same room is the same text in a larger room. Sizes go in halves, so that few
    // different ones are drawn.
    double largest = 1;
    for (const TextRun& run : _runs) largest = std::max(largest, run.style.size);
    const auto fits = [&](int halves) {
      _scale = halves / 2.0 / largest;
      return breakLines(settings.width / _scale, settings.height / _scale, settings.leading) &&
             !isTorn(_letters, _lines);
    };
    int low = 2, high = static_cast<int>(std::ceil(largest * 2));
    while (high - low > 1) {
      const int middle = (low + high) / 2;
      (fits(middle) ? low : high) = middle;
    }
    fits(low);
  }
  if (settings.hAlign == 0.5) balance(settings);
  place(settings);
}

// Finds the narrowest room that takes no more lines, so that no last word stands alone under a long line.
void TextLayout::balance(const Settings& settings) {
  const size_t count = _lines.size();
  const double room = settings.width / _scale, leading = settings.leading;
  if (count < 2 || count > 6 || !breakLines(room, endless, leading)) return;
  double narrow = room / static_cast<double>(count), wide = room;
  while (wide - narrow > room / 100) {
    const double middle = (narrow + wide) / 2;
    const bool isAlike = breakLines(middle, endless, leading) && _lines.size() == count;
    (isAlike && !(settings.shrinks && isTorn(_letters, _lines)) ? wide : narrow) = middle;
  }
  breakLines(wide, endless, leading);
}

void TextLayout::measure(double spacing) {
  double pen = 0;
  for (uint32_t i = 0; i < _runs.size(); ++i) {
    const TextStyle& style = _runs[i].style;
    const Font* chosen = Fonts::get(style.font);
    const bool isSheet = dynamic_cast<const BitmapFont*>(chosen) != nullptr;
    const double line = (chosen ? chosen->lineHeight() : 1.2) * style.size;
    _heights.push_back({line, (line + (chosen ? chosen->baseline() : 0.8) * style.size) / 2});
    const Letter* before = nullptr;
    for (const char32_t code : _runs[i].letters) {
      const Font* font = code == U'\n' ? nullptr : fontFor(code, chosen);
      _isJapanese |= isHiragana(code) || isKatakana(code);
      if (before && before->font == font && font) pen += font->kerning(before->code, code) * style.size;
      const bool isLent = isSheet && font != chosen;
      const double bold = font && (isLent || style.isBold) ? font->boldness() : 0;
      const double width = font ? (font->advance(code) + bold) * style.size : 0;
      _letters.push_back({code, font, i, isLent, pen, width});
      pen += width + (font ? spacing : 0);
      before = &_letters.back();
      if (font && std::find(_fonts.begin(), _fonts.end(), font) == _fonts.end()) _fonts.emplace_back(font);
    }
  }
}

size_t TextLayout::withoutBlanks(size_t first, size_t end) const {
  while (end > first && isBlank(_letters[end - 1].code)) --end;
  return end;
}

// Of the number before the blank before it: "50 %", "2 h".
bool TextLayout::isUnit(size_t index) const {
  if (index < 2 || !isBlank(_letters[index - 1].code)) return false;
  const char32_t before = _letters[index - 2].code;
  const bool isAlone = index + 1 == _letters.size() || isBlank(_letters[index + 1].code) ||
                       isOneOf(_letters[index + 1].code, U".,!?:;)\n");
  return before >= U'0' && before <= U'9' && isAlone;
}

bool TextLayout::breakLines(double width, double height, double leading) {
  _lines.clear();
  bool isWhole = true;
  size_t first = 0, chance = 0;
  for (size_t i = 0; i < _letters.size(); ++i) {
    const Letter& letter = _letters[i];
    if (letter.code == U'\n') {
      addLine(first, i, leading);
      first = chance = i + 1;
      continue;
    }
    if (i > first && mayBreak(_letters[i - 1].code, letter.code, _isJapanese) && !isUnit(i)) chance = i;
    if (i == first || isBlank(letter.code)) continue;
    if (letter.x + letter.width - _letters[first].x <= width + hair) continue;
    if (chance == first) isWhole = false, chance = i;
    addLine(first, chance, leading);
    first = chance;
    i = first;
  }
  addLine(first, _letters.size(), leading);
  for (const Line& line : _lines) isWhole &= line.place.width <= width + hair;
  return isWhole && _lines.back().place.bottom() <= height + hair;
}

void TextLayout::addLine(size_t first, size_t end, double leading) {
  Line line{first, end, {}, 0};
  Height height{0, 0};
  // An empty line is as high as what stands around it.
  const size_t from = std::min(first, _letters.empty() ? 0 : _letters.size() - 1);
  for (size_t i = from; i < std::max(end, from + 1); ++i) {
    const Height& own = _heights[_letters.empty() ? 0 : _letters[i].run];
    if (own.line > height.line) height = own;
  }
  const size_t last = withoutBlanks(first, end);
  if (last > first) line.place.width = _letters[last - 1].x + _letters[last - 1].width - _letters[first].x;
  line.place.y = _lines.empty() ? 0 : _lines.back().place.bottom() + leading;
  line.place.height = height.line;
  line.ground = line.place.y + height.ground;
  _lines.push_back(line);
}

// Scales the lines and moves them, with their letters, to where they belong.
void TextLayout::place(const Settings& settings) {
  double widest = 0;
  for (const Line& line : _lines) widest = std::max(widest, line.place.width * _scale);
  const double room = std::isfinite(settings.width) ? settings.width : widest;
  const double height = _lines.back().place.bottom() * _scale;
  const double top = std::isfinite(settings.height) ? (settings.height - height) * settings.vAlign : 0;
  for (Line& line : _lines) {
    Rect& place = line.place;
    place.width *= _scale, place.height *= _scale;
    place.x = (room - place.width) * settings.hAlign;
    place.y = place.y * _scale + top;
    line.ground = line.ground * _scale + top;
    const double start = line.first < _letters.size() ? _letters[line.first].x : 0;
    for (size_t i = line.first; i < line.end; ++i) {
      _letters[i].x = (_letters[i].x - start) * _scale + place.x;
      _letters[i].width *= _scale;
    }
  }
  const auto left = std::min_element(_lines.begin(), _lines.end(),
                                     [](const Line& a, const Line& b) { return a.place.x < b.place.x; });
  _bounds = {left->place.x, top, widest, height};
}

Rect TextLayout::caret(size_t letter) const {
  if (_lines.empty()) return {};
  auto line = std::upper_bound(_lines.begin(), _lines.end(), letter,
                               [](size_t at, const Line& each) { return at < each.first; });
  if (line != _lines.begin()) --line;
  double x = line->place.x;
  if (letter > line->first && line->end > line->first) {
    const size_t last = std::min(letter, line->end);
    x = last < line->end ? _letters[last].x : _letters[last - 1].x + _letters[last - 1].width;
  }
  return {x, line->place.y, 0, line->place.height};
}

size_t TextLayout::letterAt(Point place) const {
  if (_lines.empty()) return 0;
  const Line* line = &_lines.front();
  for (const Line& each : _lines) {
    if (place.y >= each.place.y) line = &each;
  }
  size_t letter = line->first;
  while (letter < line->end && place.x > _letters[letter].x + _letters[letter].width / 2) ++letter;
  // Behind the last letter of a line that was broken is the start of the next one.
  const bool isBroken = letter == line->end && letter < _letters.size() && _letters[letter].code != U'\n';
  return isBroken && letter > line->first ? letter - 1 : letter;
}

}  // namespace rt
