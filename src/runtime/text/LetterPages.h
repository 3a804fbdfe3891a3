#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "runtime/render/Texture.h"
#include "runtime/text/VectorFont.h"

namespace rt {

// A picture that letters of vector fonts are drawn on, white, one by one as texts need them.
struct LetterPage {
  static constexpr int size = 1024;

  struct Row {
    int y, height, end;
  };

  Ref<Texture> texture;
  std::vector<Row> rows;
  uint32_t edition = 0;  // grows when everything on it is gone
};

// Keeps drawn letters on a few pages, so that texts can change without new textures. Whoever shows letters
// holds their page; a page that nobody holds may be wiped for new ones.
class LetterPages {
 public:
  struct Letter {
    LetterPage* page = nullptr;  // none for a blank
    int x = 0, y = 0;            // on the page
    int left = 0, top = 0, width = 0, height = 0;
  };

  static LetterPages& get();

  const Letter& letter(const VectorFont& font, char32_t code, const LetterLook& look);
  std::shared_ptr<LetterPage> hold(const LetterPage& page) const;
  size_t pageCount() const { return _pages.size(); }

 private:
  struct Key {
    uint32_t font;
    char32_t code;
    LetterLook look;
    bool operator==(const Key&) const = default;
  };
  struct KeyHash {
    size_t operator()(const Key& key) const;
  };

  void put(Letter& letter, const Coverage& coverage);
  static bool makeRoom(LetterPage& page, Letter& letter);
  void wipe(LetterPage& page);
  LetterPage& addPage();

  std::vector<std::shared_ptr<LetterPage>> _pages;
  std::unordered_map<Key, Letter, KeyHash> _letters;
};

}  // namespace rt
