#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "runtime/render/Recording.h"
#include "runtime/render/Texture.h"

namespace rt {

// The graphics card: it holds textures and draws what painters have collected. There is one for the program;
// it works from the moment that a window has given it a context.
class Graphics {
 public:
  static Graphics& get();

  // A new context is current. Textures that had been lost are filled again, those that are drawn on as the
  // last.
  void start();
  // The context is gone, and everything on the card with it.
  void stop();
  bool isReady() const { return _ready; }
  // While a phone shows another app, nothing may be done on its card.
  void setAway(bool away) { _away = away; }
  bool isAway() const { return _away; }
  // Which one it is, counted from 1; 0 before the first.
  unsigned context() const { return _context; }
  int largestTexture() const { return _largestTexture; }
  // Grows whenever a texture gets or loses content.
  uint64_t textureChanges() const { return _textureChanges; }
  // How many textures still wait for their content after a loss.
  int lostTextures() const;
  // The last frame that the screen has shown, counted from 1.
  uint64_t lastFrame() const { return _lastFrame; }

  // Onto the screen, or onto a page that is drawn on. `clear` empties it first.
  void draw(const Recording& recording, Texture::Page* target = nullptr, bool clear = true);
  // Onto the screen, knowing where it differs from the frame before it. While that is little, the rest of the
  // picture is kept and not drawn again.
  void drawChanges(const Recording& recording, const std::vector<Recording::Box>& changed);
  // What stands there now.
  Bitmap read(int width, int height, Texture::Page* source = nullptr);
  // Gives a page new content, or none: transparent black.
  void fill(Texture::Page& page, const Bitmap& bitmap);
  // The same for a part of it, which must lie within.
  void patch(Texture::Page& page, const Bitmap& bitmap, int x, int y);
  // Takes its pixels off the card for a while. Nobody sees it, so no frame changes by that.
  void rest(Texture::Page& page);
  // Takes the page off the card for good.
  void empty(Texture::Page& page);

 private:
  friend struct Texture::Page;
  struct Program;
  struct Canvas;
  struct Target;

  Graphics();
  ~Graphics();
  void restoreDrawnOn();
  // Boxes are where the picture is wanted; none is everywhere.
  using Boxes = std::vector<Recording::Box>;
  void drawInnerLayers(const Recording& recording, const Boxes& boxes);
  bool hasKept(int width, int height);
  void keep(const Recording& recording, const Boxes& boxes);
  void showKept();
  bool copyKept();
  void endKept();
  void upload(const Recording& recording, const Boxes& boxes);
  bool isCovered(const Recording& recording, const Recording::Box& box) const;
  void drawLayer(const Recording& recording, size_t layer, const Target& target);
  size_t takeCanvas(int width, int height);
  void endCanvases();

  bool _ready = false, _away = false;
  unsigned _context = 0;
  int _largestTexture = 2048;
  bool _canShrinkAll = false;  // smaller copies for pictures of any size
  bool _canCopy = false;       // from one picture to another, without drawing
  bool _hasBlueFirst = false;  // in windows: only what has the same order is copied as it stands
  uint64_t _textureChanges = 1;
  uint64_t _lastFrame = 0;
  std::vector<Texture::Page*> _pages;

  std::vector<Program> _programs;
  unsigned _screen = 0, _corners = 0, _indices = 0, _white = 0;
  std::vector<Canvas> _canvases;
  std::unique_ptr<Canvas> _kept;  // the screen's last picture, while it rests
  bool _isKeptWhole = false;
  int _quietFrames = 0;
  std::vector<size_t> _canvasOf;  // by layer
  struct Span {
    int first, count;
    bool isSmall;    // so small somewhere that the page's smaller copies are needed
    unsigned boxes;  // a bit for each that it touches, of those where the picture is wanted
  };
  std::vector<std::vector<Span>> _spans;  // by layer and batch: its sheets on the card
  std::vector<Recording::Sheet> _sorted;
};

}  // namespace rt
