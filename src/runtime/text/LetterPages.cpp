#include "runtime/text/LetterPages.h"

#include <algorithm>

namespace rt {
namespace {

constexpr int gap = 1;

}  // namespace

LetterPages& LetterPages::get() {
  // Never destroyed: texts may outlive everything else.
  static LetterPages& pages = *new LetterPages;
  return pages;
}

size_t LetterPages::KeyHash::operator()(const Key& key) const {
  const LetterLook& look = key.look;
  size_t mixed = static_cast<size_t>(key.font) << 32 | key.code;
  for (const double part :
       {look.size + look.shift / 1024, look.reach * 2 + look.isBold, look.softness * 2 + look.isItalic}) {
    mixed = (mixed ^ std::hash<double>()(part)) * 0x9E3779B97F4A7C15ull;
  }
  return mixed ^ mixed >> 32;
}

const LetterPages::Letter& LetterPages::letter(const VectorFont& font, char32_t code,
                                               const LetterLook& look) {
  const Key key{font.serial(), code, look};
  if (const auto found = _letters.find(key); found != _letters.end()) return found->second;
  const Coverage coverage = font.draw(code, look);
  Letter letter;
  letter.left = coverage.left, letter.top = coverage.top;
  letter.width = coverage.width, letter.height = coverage.height;
  if (coverage.width > 0 && coverage.height > 0) put(letter, coverage);
  return _letters[key] = letter;
}

std::shared_ptr<LetterPage> LetterPages::hold(const LetterPage& page) const {
  return *std::find_if(_pages.begin(), _pages.end(), [&](const auto& each) { return each.get() == &page; });
}

void LetterPages::put(Letter& letter, const Coverage& coverage) {
  // One larger than a page isn't shown; nobody writes that big.
  if (std::max(letter.width, letter.height) + 2 * gap > LetterPage::size) return;
  const auto fits = [&](const auto& page) { return makeRoom(*page, letter); };
  auto page = std::find_if(_pages.begin(), _pages.end(), fits);
  if (page == _pages.end()) {
    page = std::find_if(_pages.begin(), _pages.end(), [](const auto& each) { return each.use_count() == 1; });
    LetterPage& fresh = page == _pages.end() ? addPage() : **page;
    if (page != _pages.end()) wipe(fresh);
    makeRoom(fresh, letter);
    letter.page = &fresh;
  } else {
    letter.page = page->get();
  }
  Bitmap bitmap(letter.width, letter.height);
  for (size_t i = 0; i < coverage.pixels.size(); ++i) {
    std::fill_n(&bitmap.pixels[i * 4], 3, uint8_t(255));
    bitmap.pixels[i * 4 + 3] = coverage.pixels[i];
  }
  letter.page->texture->patch(bitmap, letter.x, letter.y);
}

// Letters stand in rows, each in the lowest one that it doesn't waste.
bool LetterPages::makeRoom(LetterPage& page, Letter& letter) {
  const int width = letter.width + gap, height = letter.height + gap;
  LetterPage::Row* best = nullptr;
  for (LetterPage::Row& row : page.rows) {
    if (row.height < height || row.height > height * 5 / 4 + 2 || row.end + width > LetterPage::size)
      continue;
    if (!best || row.height < best->height) best = &row;
  }
  if (!best) {
    const int y = page.rows.empty() ? gap : page.rows.back().y + page.rows.back().height;
    // A little higher, so that its neighbours in the alphabet find room too.
    const int roomy = std::min(height * 9 / 8, LetterPage::size - y);
    if (roomy < height) return false;
    page.rows.push_back({y, roomy, gap});
    best = &page.rows.back();
  }
  letter.x = best->end, letter.y = best->y;
  best->end += width;
  return true;
}

void LetterPages::wipe(LetterPage& page) {
  page.rows.clear();
  ++page.edition;
  std::erase_if(_letters, [&](const auto& each) { return each.second.page == &page; });
  page.texture->upload(Bitmap(LetterPage::size, LetterPage::size));
}

LetterPage& LetterPages::addPage() {
  auto page = std::make_shared<LetterPage>();
  page->texture = Texture::blank(LetterPage::size, LetterPage::size);
  // What the graphics card has lost is drawn anew by the texts that show it.
  page->texture->onRestore([this, lost = page.get()](Texture&) { wipe(*lost); });
  _pages.push_back(page);
  return *page;
}

}  // namespace rt
