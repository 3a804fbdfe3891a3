#pragma once

#include <functional>
#include <memory>

#include "runtime/render/Texture.h"

namespace rt {

// A picture as the graphics card holds it.
struct Texture::Page : std::enable_shared_from_this<Texture::Page> {
  unsigned id = 0;     // the card's number; 0 while it holds nothing
  unsigned frame = 0;  // what to draw into, for those that are drawn on
  int width = 0, height = 0;
  mutable bool isSmooth = true;
  mutable bool hasSmaller = false;  // copies of half the size, a quarter and so on, to be drawn small
  mutable bool usesSmaller = false;
  bool isDrawnOn = false;
  bool isPatched = false;          // gets its content bit by bit
  bool isLost = false;             // waits for its content after a loss
  Bitmap waiting;                  // content that came before there was a card
  std::function<void()> restore;   // asks for the content again
  std::function<Bitmap()> unseen;  // brings the content as soon as somebody looks; none once it's there
  mutable uint64_t lastFrame = 0;  // in which it was to be seen, drawn anew or kept from the one before

  // Brings it now, if nobody has looked yet.
  void look();

  Page();
  ~Page();
};

}  // namespace rt
