/*
 * Draws recordings with OpenGL ES, onto the screen or onto texture pages, and looks after the
 * pages while the context comes and goes. For a frame, drawInnerLayers() uploads the sheets and
 * draws inner layers on canvases, then drawLayer() draws layer 0. When little changes,
 * drawChanges() redraws only the changed boxes of a kept picture and shows that. Colours on the
 * card count as multiplied by alpha. start() needs a current context and comes before any drawing;
 * pages filled earlier wait in memory, and those lost in stop() are restored by the next start().
 */
#include "runtime/render/Graphics.h"

#include <GLES3/gl3.h>
// Wants the one above first.
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <memory>
#include <string>
#include <utility>

#include "runtime/core/Log.h"
#include "runtime/render/Page.h"
#include "runtime/render/SheetBox.h"

namespace rt {
namespace {

// What 16-bit indices reach.
constexpr int sheetsInReach = 65536 / 4;
// The picture is kept after so many frames in a row that changed little, and given up after so many others.
constexpr int quietAfter = 3, unusedAfter = 300;

constexpr char vertexShader[] = R"(
attribute vec2 place;
attribute vec2 on;
attribute vec4 ink;
uniform vec4 view;
varying vec2 at;
varying vec4 tint;
#ifdef FADING
// Of the region: its middle, and half its size. The corner lies half a pixel beyond it.
uniform vec4 region;
varying vec4 inside;
#endif
void main() {
#ifdef FADING
  vec2 fromMiddle = on - region.xy, halfPixel = abs(fromMiddle) - region.zw;
  inside = vec4(fromMiddle, abs(fromMiddle)) * 0.5 / halfPixel.xyxy;
#endif
  at = on;
  tint = ink;
  gl_Position = vec4(place * view.xy + view.zw, 0.0, 1.0);
}
)";

constexpr char fragmentStart[] = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform sampler2D page;
varying vec2 at;
varying vec4 tint;
#ifdef SMALL
// The page's smaller copies take over from the full one a little later than the card would have it.
#define seen(place) texture2D(page, place, -0.5)
#else
#define seen(place) texture2D(page, place)
#endif
)";

constexpr char plainShader[] = R"(
void main() {
  gl_FragColor = seen(at) * tint;
}
)";

// The light falls from full to nothing within the outermost pixel of the sheet: on the region's
// own edge, half a pixel inside the corner, it is 0.5. The clamp to `edges` keeps neighbours on
// the same page from bleeding in.
constexpr char fadingShader[] = R"(
// In pixels: how far from the middle, and how far that may be.
varying vec4 inside;
// Beyond the region lie other pictures.
uniform vec4 edges;
void main() {
  vec2 left = inside.zw - abs(inside.xy);
  gl_FragColor = seen(clamp(at, edges.xy, edges.zw)) * (tint * clamp(min(left.x, left.y), 0.0, 1.0));
}
)";

// The fourth factor of each row is added light. The dot product multiplies it by alpha, as the
// colours already are, and the clamp keeps every colour between 0 and alpha, which multiplied
// colours need.
constexpr char filterShader[] = R"(
uniform vec4 red;
uniform vec4 green;
uniform vec4 blue;
void main() {
  vec4 old = seen(at) * tint;
  gl_FragColor = vec4(clamp(vec3(dot(old, red), dot(old, green), dot(old, blue)), 0.0, old.a), old.a);
}
)";

// Two textures at once: the layer gives the colours, and of the page only alpha counts. The place
// on the layer comes from the pixel being drawn, not from the sheet's corners.
constexpr char maskShader[] = R"(
uniform sampler2D layer;
uniform vec4 onLayer;
void main() {
  gl_FragColor = texture2D(layer, gl_FragCoord.xy * onLayer.xy + onLayer.zw) * (texture2D(page, at).a * tint.a);
}
)";

// For pages shown so small that their smaller copies are needed, there is a second one of each. Most aren't,
// and what has to choose among copies costs more.
enum ProgramId { plain, filter, mask, fading, small };

// A failure is logged with the driver's message, and the shader's number is returned all the same.
GLuint compile(GLenum kind, const std::string& text) {
  const GLuint shader = glCreateShader(kind);
  const char* source = text.c_str();
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  GLint done = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
  if (!done) {
    char message[1024] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    logError("A shader doesn't compile: ", message);
  }
  return shader;
}

// All of these reckon with multiplied colours. Screen gives s + d * (1 - s), so 0.5 on 0.5 becomes
// 0.75. Multiply gives s * d + d * (1 - alpha), so a clear pixel leaves what is below unchanged.
// Erase ignores the colour drawn and takes away by alpha alone.
void setBlend(Recording::Mixing mixing) {
  using Mixing = Recording::Mixing;
  if (mixing == Mixing::none) {
    glDisable(GL_BLEND);
    return;
  }
  glEnable(GL_BLEND);
  switch (mixing) {
    case Mixing::add:
      glBlendFunc(GL_ONE, GL_ONE);
      break;
    case Mixing::screen:
      glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_COLOR);
      break;
    case Mixing::multiply:
      glBlendFunc(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA);
      break;
    case Mixing::erase:
      glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
      break;
    default:
      glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
      break;
  }
}

// Leaves the new texture bound, which callers rely on. OpenGL ES 2 needs clamped edges for sizes
// that aren't powers of two, and the default filter for shrinking would want smaller copies that
// aren't there yet.
GLuint makeTexture() {
  GLuint id = 0;
  glGenTextures(1, &id);
  glBindTexture(GL_TEXTURE_2D, id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  return id;
}

// For the texture that is bound.
void setPixels(int width, int height, const void* pixels, GLint level = 0) {
  glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

// Without pixels this only makes room, and what is in it is undefined until something clears or
// draws it.
GLuint makeTexture(int width, int height, const void* pixels) {
  const GLuint id = makeTexture();
  setPixels(width, height, pixels);
  return id;
}

// For the page that is bound.
void setSmooth(const Texture::Page& page, bool smooth, bool usesSmaller) {
  const GLint way = smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, way);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                  smooth && usesSmaller ? GL_LINEAR_MIPMAP_NEAREST : way);
  // The filters belong to the texture, not to the drawing, so the page remembers them and
  // drawLayer() calls here only when something differs.
  page.isSmooth = smooth;
  page.usesSmaller = usesSmaller;
}

// Whether the card would take a smaller copy somewhere on the sheet. To choose one costs as much as to draw,
// and most pictures are shown nearly as large as they are.
bool isSmall(const Recording::Sheet& sheet, const Texture::Page& page) {
  // Half the size, as the shader puts it, with some room for cards that reckon roughly.
  constexpr float most = 1.9f * 1.9f;
  // Corners go upper left, upper right, lower left, lower right, so the four edges are 0-1, 0-2,
  // 1-3 and 2-3.
  const Recording::Corner* c = sheet.corners;
  const auto width = static_cast<float>(page.width), height = static_cast<float>(page.height);
  const auto shrinks = [&](const Recording::Corner& from, const Recording::Corner& to) {
    const float x = to.x - from.x, y = to.y - from.y;
    const float u = (to.u - from.u) * width, v = (to.v - from.v) * height;
    // Squares on both sides save the roots. 200 pixels of the page shown over 100 count as small,
    // since 40000 is more than 3.61 * 10000; shown over 110 they don't, since 3.61 * 12100 is
    // 43681.
    return u * u + v * v > most * (x * x + y * y);
  };
  return shrinks(c[0], c[1]) || shrinks(c[0], c[2]) || shrinks(c[1], c[3]) || shrinks(c[2], c[3]);
}

// Leaves the new frame bound, so whoever draws next has to bind its own.
GLuint makeFrame(GLuint texture) {
  GLuint frame = 0;
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  return frame;
}

// For the page that is bound.
void setSmaller(const Texture::Page& page, const Bitmap& bitmap) {
  page.hasSmaller = true;
  GLint level = 0;
  // Level 0 is the page itself, so the first copy goes to level 1. The card needs the whole chain
  // down to a single pixel, as Bitmap::makeSmaller() builds it.
  for (const Bitmap& copy : bitmap.smaller) setPixels(copy.width, copy.height, copy.pixels.data(), ++level);
}

// Only when they are needed, since they take a third of the page's memory again. Made here, they look the
// same on every card. It holds the frame up: pages that are known to be shown small bring theirs along.
void makeSmaller(const Texture::Page& page) {
  const GLuint frame = makeFrame(page.id);
  Bitmap bitmap(page.width, page.height);
  // What comes back from the card is multiplied already; without this, Bitmap::makeSmaller() would
  // do it a second time.
  bitmap.isMultiplied = true;
  glReadPixels(0, 0, page.width, page.height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
  glDeleteFramebuffers(1, &frame);
  bitmap.makeSmaller();
  glBindTexture(GL_TEXTURE_2D, page.id);
  setSmaller(page, bitmap);
}

// The card takes its corners from that sheet on.
void pointAt(size_t sheet) {
  // With a buffer bound, the card takes these pointers as distances in bytes from its start.
  // Moving them is how sheets beyond the reach of 16-bit indices are drawn.
  const auto place = [&](size_t part) {
    return reinterpret_cast<const void*>(sheet * sizeof(Recording::Sheet) + part);
  };
  constexpr GLsizei stride = sizeof(Recording::Corner);
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, stride, place(offsetof(Recording::Corner, x)));
  glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, stride, place(offsetof(Recording::Corner, u)));
  // Normalized, so bytes from 0 to 255 reach the shader as 0 to 1.
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, stride, place(offsetof(Recording::Corner, ink)));
}

// As the card wants it.
Bitmap multiplied(Bitmap bitmap) {
  bitmap.multiply();
  return bitmap;
}

}  // namespace

// A linked pair of shaders with the places of its uniforms. Those a shader doesn't have are -1,
// which OpenGL ignores when they are set, so one constructor does for all kinds. It leaves the
// program in use.
struct Graphics::Program {
  GLuint id;
  GLint view, layer, onLayer, region, edges, rows[3];

  Program(const std::string& words, const char* fragment) : id(glCreateProgram()) {
    const GLuint shaders[] = {compile(GL_VERTEX_SHADER, words + vertexShader),
                              compile(GL_FRAGMENT_SHADER, words + fragmentStart + fragment)};
    for (const GLuint shader : shaders) glAttachShader(id, shader);
    // Numbers have to be given before linking to take effect, and they are the ones that pointAt()
    // fills.
    glBindAttribLocation(id, 0, "place");
    glBindAttribLocation(id, 1, "on");
    glBindAttribLocation(id, 2, "ink");
    glLinkProgram(id);
    for (const GLuint shader : shaders) {
      glDetachShader(id, shader);
      glDeleteShader(shader);
    }
    glUseProgram(id);
    view = glGetUniformLocation(id, "view");
    layer = glGetUniformLocation(id, "layer");
    onLayer = glGetUniformLocation(id, "onLayer");
    region = glGetUniformLocation(id, "region");
    edges = glGetUniformLocation(id, "edges");
    rows[0] = glGetUniformLocation(id, "red");
    rows[1] = glGetUniformLocation(id, "green");
    rows[2] = glGetUniformLocation(id, "blue");
    // The page is read from texture unit 0, a masked layer from unit 1. That stays with the
    // program, so it is said once.
    glUniform1i(glGetUniformLocation(id, "page"), 0);
    glUniform1i(layer, 1);
  }
};

// A picture of its own that something is drawn on before a mask cuts it; kept for the next frames.
struct Graphics::Canvas {
  GLuint texture, frame;
  int width, height;
  // Taken from takeCanvas() until endCanvases(), so that two layers of one frame never get the
  // same.
  bool isTaken;
  // Draws since it was last used. For the kept picture, frames on the screen that did without it.
  int idle;
};

// The box of the frame that is drawn, and how it lies on what is drawn on.
struct Graphics::Target {
  // Left and top are in pixels of the whole frame, so an inner layer can be drawn on a canvas no
  // larger than itself.
  int left, top, width, height;
  bool isScreen;
  float lower = 0;       // by so many pixels
  unsigned boxes = ~0u;  // only batches that touch one of these, as spans know them
};

Texture::Page::Page() {
  Graphics::get()._pages.push_back(this);
}

Texture::Page::~Page() {
  Graphics& graphics = Graphics::get();
  // Taken off the list first: empty() may restore other pages, and this one mustn't be among them
  // any more.
  graphics._pages.erase(std::find(graphics._pages.begin(), graphics._pages.end(), this));
  graphics.empty(*this);
}

Graphics::Graphics() = default;
Graphics::~Graphics() = default;

Graphics& Graphics::get() {
  // Never destroyed: textures may outlive everything else.
  static Graphics& graphics = *new Graphics;
  return graphics;
}

// Wants a current context with the screen's framebuffer bound. May be called again after stop():
// everything on the card is made anew, then the pages are filled from memory or by their own
// restore(), and last come those that are drawn on.
void Graphics::start() {
  // The screen isn't framebuffer 0 on every platform, so the one bound now is remembered.
  GLint screen = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &screen);
  _screen = static_cast<unsigned>(screen);
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &_largestTexture);
  const auto says = [](GLenum what, const char* word) {
    const auto* text = reinterpret_cast<const char*>(glGetString(what));
    return text && std::strstr(text, word);
  };
  // Copying between framebuffers came with OpenGL ES 3. So did smaller copies for sizes that
  // aren't powers of two, which version 2 has only as an extension.
  _canCopy = says(GL_VERSION, "OpenGL ES 3");
  _canShrinkAll = _canCopy || says(GL_EXTENSIONS, "GL_OES_texture_npot");
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  _hasBlueFirst = says(GL_EXTENSIONS, "GL_MESA_bgra");
  // The order has to match ProgramId: plain, filter, mask, fading, then the same four for small
  // pages, so that kind + small finds the second one.
  for (const char* size : {"", "#define SMALL\n"}) {
    for (const char* fragment : {plainShader, filterShader, maskShader})
      _programs.emplace_back(size, fragment);
    _programs.emplace_back(std::string(size) + "#define FADING\n", fadingShader);
  }
  // What it keeps for the next one takes several megabytes in some drivers.
  glReleaseShaderCompiler();

  glGenBuffers(1, &_corners);
  glGenBuffers(1, &_indices);
  std::vector<uint16_t> indices;
  // Two triangles for each sheet, sharing the edge between corners 1 and 2: the second sheet gets
  // 4, 5, 6, 6, 5, 7. The last corner is 65535, just within 16 bits.
  for (int corner = 0; corner < sheetsInReach * 4; corner += 4) {
    for (const int i : {0, 1, 2, 2, 1, 3}) indices.push_back(static_cast<uint16_t>(corner + i));
  }
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof(uint16_t)),
               indices.data(), GL_STATIC_DRAW);
  // Stands in where a batch has no page, so the same shaders give the bare tint.
  const uint32_t pixel = 0xFFFFFFFF;
  _white = makeTexture(1, 1, &pixel);

  // Before the pages: fill() would put their pixels back to wait otherwise.
  _ready = true;
  ++_context;
  ++_textureChanges;
  // Restoring may make and end textures.
  const std::vector<Texture::Page*> pages = _pages;
  for (Texture::Page* page : pages) {
    // Goes through a copy of the list, so each page is looked up again before it is touched; one
    // that has ended meanwhile is skipped.
    if (std::find(_pages.begin(), _pages.end(), page) == _pages.end() || page->isDrawnOn) continue;
    if (!page->waiting.isEmpty()) {
      // Moved out, so that the memory is given back once the card has the pixels.
      const Bitmap bitmap = std::move(page->waiting);
      fill(*page, bitmap);
    } else if (page->isLost) {
      page->restore();
    }
  }
  restoreDrawnOn();
}

// Deletes nothing on the card and only forgets the numbers, so it does without a context. Pages
// that were on the card and can restore themselves are marked as lost; what was lost before stays
// so.
void Graphics::stop() {
  _ready = false;
  _programs.clear();
  _canvases.clear();
  _kept = nullptr;
  ++_textureChanges;
  for (Texture::Page* page : _pages) {
    page->isLost |= page->id && page->restore;
    page->id = page->frame = 0;
  }
}

// Pages that are drawn on aren't counted, since they wait for this to reach 0 themselves.
int Graphics::lostTextures() const {
  return static_cast<int>(std::count_if(_pages.begin(), _pages.end(),
                                        [](const auto* page) { return page->isLost && !page->isDrawnOn; }));
}

// They show other textures, so they wait until those are back.
void Graphics::restoreDrawnOn() {
  // Called whenever a page stops being lost, so the last one to return sets this off.
  if (!_ready || lostTextures() > 0) return;
  const std::vector<Texture::Page*> pages = _pages;
  for (Texture::Page* page : pages) {
    if (std::find(_pages.begin(), _pages.end(), page) == _pages.end() || !page->isLost) continue;
    // Cleared before the call, so that a fill() from within restore() doesn't come back here for
    // the same page.
    page->isLost = false;
    if (page->restore) page->restore();
  }
}

// Puts a picture on the page, or keeps it in `waiting` until start(). An empty bitmap leaves the
// size as it was and makes the page clear. A page that is drawn on and filled too early also
// counts as lost, so it is restored once there is a context.
void Graphics::fill(Texture::Page& page, const Bitmap& bitmap) {
  ++_textureChanges;
  if (!bitmap.isEmpty()) page.width = bitmap.width, page.height = bitmap.height;
  if (!_ready) {
    page.waiting = bitmap;
    page.isLost = page.isDrawnOn;
    return;
  }
  Bitmap made;
  if (bitmap.isEmpty()) made = Bitmap(page.width, page.height);
  if (!bitmap.isEmpty() && !bitmap.isMultiplied) made = multiplied(bitmap);
  // A bitmap that is multiplied already is used in place, without a copy; `made` stays empty then.
  const Bitmap& content = made.isEmpty() ? bitmap : made;
  const bool hasSmaller = _canShrinkAll && !content.smaller.empty();
  if (!page.id) page.id = makeTexture();
  glBindTexture(GL_TEXTURE_2D, page.id);
  // Said first, it lets the card make room for the smaller copies at once.
  setSmooth(page, true, hasSmaller);
  setPixels(page.width, page.height, content.pixels.data());
  // Copies of the former picture don't fit the new one. Unless the bitmap brings its own, upload()
  // has them made when they are needed.
  page.hasSmaller = false;
  if (hasSmaller) setSmaller(page, content);
  // Only once: the frame hangs on the texture's number, which stays the same when the page is
  // filled again.
  if (page.isDrawnOn && !page.frame) page.frame = makeFrame(page.id);
  // Only a page that was lost can have held up those that are drawn on.
  if (!page.isLost) return;
  page.isLost = false;
  restoreDrawnOn();
}

void Texture::Page::look() {
  // Taken out before it is called, so it runs once at most. When it gives an empty bitmap, the
  // page stays as it is.
  const auto content = std::exchange(unseen, nullptr);
  if (!content) return;
  if (const Bitmap bitmap = content(); !bitmap.isEmpty()) Graphics::get().fill(*this, bitmap);
}

void Graphics::patch(Texture::Page& page, const Bitmap& bitmap, int x, int y) {
  // Has to lie on the page entirely; otherwise nothing changes.
  if (x < 0 || y < 0 || x + bitmap.width > page.width || y + bitmap.height > page.height) return;
  ++_textureChanges;
  if (page.id) {
    glBindTexture(GL_TEXTURE_2D, page.id);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, bitmap.width, bitmap.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    multiplied(bitmap).pixels.data());
  } else if (!page.waiting.isEmpty()) {
    for (int row = 0; row < bitmap.height; ++row) {
      std::copy_n(bitmap.at(0, row), static_cast<size_t>(bitmap.width) * 4, page.waiting.at(x, y + row));
    }
  }
}

// Gives back only the texture. drawLayer() passes over pages without one, while the size and the
// means to restore it stay.
void Graphics::rest(Texture::Page& page) {
  glDeleteTextures(1, &page.id);
  page.id = 0;
}

void Graphics::empty(Texture::Page& page) {
  ++_textureChanges;
  if (page.frame) glDeleteFramebuffers(1, &page.frame);
  if (page.id) glDeleteTextures(1, &page.id);
  page.id = page.frame = 0;
  page.waiting = {};
  page.restore = nullptr;
  page.unseen = nullptr;
  // A page that will never come back mustn't hold up the ones that wait for all lost pages.
  if (std::exchange(page.isLost, false)) restoreDrawnOn();
}

void Graphics::draw(const Recording& recording, Texture::Page* target, bool clear) {
  // A page can be drawn on only once fill() has given it a frame.
  if (!_ready || (target && !target->frame)) return;
  if (target) {
    ++_textureChanges;
  } else {
    ++_lastFrame;
  }
  // Has to come before the target is bound, since it binds the frames of canvases on its way.
  drawInnerLayers(recording, {});
  glBindFramebuffer(GL_FRAMEBUFFER, target ? target->frame : _screen);
  if (clear) {
    // Pages start out clear, the screen in solid black.
    glClearColor(0, 0, 0, target ? 0 : 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  drawLayer(recording, 0, {0, 0, recording.width, recording.height, !target});
  endCanvases();
  if (target) return;
  // The kept picture has missed this frame, so drawChanges() has to draw all of it before it can
  // be trusted with boxes again.
  _isKeptWhole = false;
  if (_kept && ++_kept->idle > unusedAfter) endKept();
}

// The first two quiet frames are drawn in full, and from the third on the kept picture is used.
// Frames whose boxes add up to the whole area or more start the count again. Without any boxes the
// kept picture is simply shown again.
void Graphics::drawChanges(const Recording& recording, const std::vector<Recording::Box>& changed) {
  if (!_ready) return;
  int64_t area = 0;
  for (const Recording::Box& box : changed) area += box.area();
  const bool isQuiet = area < int64_t(recording.width) * recording.height;
  _quietFrames = isQuiet ? _quietFrames + 1 : 0;
  if (_quietFrames < quietAfter) {
    draw(recording);
    return;
  }
  const Boxes whole = {{0, 0, recording.width, recording.height}};
  // A new kept picture, or one that has missed a frame, gets everything rather than the changes.
  const Boxes& boxes = hasKept(recording.width, recording.height) ? changed : whole;
  ++_lastFrame;
  drawInnerLayers(recording, boxes);
  keep(recording, boxes);
  endCanvases();
  showKept();
}

// The card forgets what it has shown, so the picture is drawn on a texture of its own. False when that
// doesn't hold the last one yet.
bool Graphics::hasKept(int width, int height) {
  if (_kept && (_kept->width != width || _kept->height != height)) endKept();
  if (!_kept) {
    const GLuint texture = makeTexture(width, height, nullptr);
    if (_hasBlueFirst) {
      // Replaces the storage that makeTexture() has just made. The texture is still bound, and no
      // frame hangs on it yet.
      glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, width, height, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
    }
    _kept = std::make_unique<Canvas>(Canvas{texture, makeFrame(texture), width, height, true, 0});
    _isKeptWhole = false;
  }
  // Tells how it was and marks the picture as whole at once, so the caller has to draw it before
  // it is shown.
  return std::exchange(_isKeptWhole, true);
}

void Graphics::keep(const Recording& recording, const Boxes& boxes) {
  const int width = recording.width, height = recording.height;
  _kept->idle = 0;
  glBindFramebuffer(GL_FRAMEBUFFER, _kept->frame);
  glClearColor(0, 0, 0, 1);
  glEnable(GL_SCISSOR_TEST);
  // Rows lie the other way round than on the screen. Without it, an edge through the middle of pixels would
  // take those that it leaves out there.
  constexpr float hair = 1 / 465.f;
  // Each box has its own bit in `boxes`, as in upload(), so there is room for 32 of them.
  for (size_t i = 0; i < boxes.size(); ++i) {
    const Recording::Box& box = boxes[i];
    // The kept picture has its upper row first, so the box's top can be used as it is. Clearing
    // and drawing both stay within it, and the rest keeps the last frame.
    glScissor(box.left, box.top, box.right - box.left, box.bottom - box.top);
    if (!isCovered(recording, box)) glClear(GL_COLOR_BUFFER_BIT);
    drawLayer(recording, 0, {0, 0, width, height, false, hair, 1u << i});
  }
  // Copying to the screen heeds the scissor too, and would show only the last box.
  glDisable(GL_SCISSOR_TEST);
}

// Screens with smoothed edges of their own take no copies.
bool Graphics::copyKept() {
  if (!_canCopy) return false;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, _kept->frame);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _screen);
  // Clears away older errors, so that the one asked for below can only come from the copy.
  while (glGetError() != GL_NO_ERROR) {
  }
  const int width = _kept->width, height = _kept->height;
  // Top and bottom are swapped on the screen's side, since its rows count from the bottom.
  glBlitFramebuffer(0, 0, width, height, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  // One failure is enough: showKept() draws the picture from then on, until the next start().
  _canCopy = glGetError() == GL_NO_ERROR;
  glBindFramebuffer(GL_FRAMEBUFFER, _screen);
  return _canCopy;
}

void Graphics::showKept() {
  if (copyKept()) return;
  // Corners in the card's own coordinates, which a view of 1, 1, 0, 0 leaves alone. The upper left
  // one gets the texture's first row, so the picture stands upright.
  const Recording::Sheet whole = {
      {{-1, 1, 0, 0, ~0u}, {1, 1, 1, 0, ~0u}, {-1, -1, 0, 1, ~0u}, {1, -1, 1, 1, ~0u}}};
  // Overwrites the sheets of this frame, which have all been drawn by now. The buffers are still
  // bound from drawInnerLayers().
  glBufferData(GL_ARRAY_BUFFER, sizeof whole, &whole, GL_STREAM_DRAW);
  pointAt(0);
  glBindFramebuffer(GL_FRAMEBUFFER, _screen);
  glViewport(0, 0, _kept->width, _kept->height);
  glUseProgram(_programs[plain].id);
  glUniform4f(_programs[plain].view, 1, 1, 0, 0);
  setBlend(Recording::Mixing::none);
  glBindTexture(GL_TEXTURE_2D, _kept->texture);
  glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_SHORT, nullptr);
}

void Graphics::endKept() {
  glDeleteFramebuffers(1, &_kept->frame);
  glDeleteTextures(1, &_kept->texture);
  _kept = nullptr;
}

void Graphics::drawInnerLayers(const Recording& recording, const Boxes& boxes) {
  glBindBuffer(GL_ARRAY_BUFFER, _corners);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
  for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
  // Comes before any frame is bound, since making smaller copies binds and deletes one of its own.
  upload(recording, boxes);

  // Inner layers have higher numbers, so each is ready before it is shown.
  _canvasOf.assign(static_cast<size_t>(recording.layerCount), 0);
  // Layer 0 is the picture itself and is left to the caller; a recording needs at least that one.
  for (size_t i = static_cast<size_t>(recording.layerCount) - 1; i > 0; --i) {
    const Recording::Layer& layer = recording.layers[i];
    if (layer.width == 0 || layer.height == 0 || layer.batches.empty()) continue;
    _canvasOf[i] = takeCanvas(layer.width, layer.height);
    glBindFramebuffer(GL_FRAMEBUFFER, _canvases[_canvasOf[i]].frame);
    glClearColor(0, 0, 0, 0);
    // Canvases are used again, so they still hold what another layer left there.
    glClear(GL_COLOR_BUFFER_BIT);
    drawLayer(recording, i, {layer.left, layer.top, layer.width, layer.height, false});
  }
}

// Sheets of a batch that were recorded apart are brought together; mostly none are. What nobody wants to see
// is left out.
void Graphics::upload(const Recording& recording, const Boxes& boxes) {
  const auto layerCount = static_cast<size_t>(recording.layerCount);
  // Only without boxes, and when each batch is a single run, can the recording's sheets go to the
  // card as they lie, without a copy.
  bool isSorted = boxes.empty();
  for (size_t i = 0; i < layerCount && isSorted; ++i) {
    for (const Recording::Batch& batch : recording.layers[i].batches) {
      isSorted &= batch.firstRun == batch.lastRun;
    }
  }
  // Never made shorter, so the lists inside keep their memory for later frames.
  if (_spans.size() < layerCount) _spans.resize(layerCount);
  const Recording::Sheet* sheets = recording.sheets.data();
  unsigned touched = ~0u;
  const auto isWanted = [&](const Recording::Sheet& sheet) {
    const Recording::Box box = boxOf(sheet, recording.width, recording.height);
    unsigned met = 0;
    // Bit i says that the sheet meets box i. `touched` gathers the bits of a whole batch, and
    // drawLayer() skips the batch for boxes that it doesn't meet.
    for (size_t i = 0; i < boxes.size(); ++i) met |= unsigned{meet(boxes[i], box)} << i;
    touched |= met;
    return met != 0;
  };
  if (!isSorted) _sorted.resize(static_cast<size_t>(recording.sheetCount));
  int count = 0;
  const auto span = [&](const Recording::Look& look, int first, int length) {
    if (look.page) look.page->lastFrame = _lastFrame;
    // Pages with `unseen` content are filled when they are first shown. That has to happen before
    // the question of size below, because it may set the page's width and height.
    if (length > 0 && look.page && look.page->unseen) const_cast<Texture::Page*>(look.page)->look();
    const Recording::Sheet* from = (isSorted ? sheets : _sorted.data()) + first;
    // Pages that are drawn on or patched change without their smaller copies, so they are shown
    // from the full one.
    const bool hasSmall =
        look.page && _canShrinkAll && !look.page->isDrawnOn && !look.page->isPatched &&
        std::any_of(from, from + length, [&](const auto& sheet) { return isSmall(sheet, *look.page); });
    if (hasSmall && look.page->id && !look.page->hasSmaller) makeSmaller(*look.page);
    return Span{first, length, hasSmall, touched};
  };
  for (size_t i = 0; i < layerCount; ++i) {
    _spans[i].clear();
    for (const Recording::Batch& batch : recording.layers[i].batches) {
      if (isSorted) {
        _spans[i].push_back(
            span(batch.look, recording.runs[static_cast<size_t>(batch.firstRun)].first, batch.count));
        continue;
      }
      const int first = count;
      // Without boxes all bits stay set, and every target gets the batch.
      if (!boxes.empty()) touched = 0;
      // Runs of a batch are linked by number, and a negative one ends the chain. Runs of 3 and 2
      // sheets become one span of 5, in the order they were recorded.
      for (int at = batch.firstRun; at >= 0; at = recording.runs[static_cast<size_t>(at)].next) {
        const Recording::Run& run = recording.runs[static_cast<size_t>(at)];
        const Recording::Sheet *from = sheets + run.first, *to = from + run.count;
        const auto next = _sorted.begin() + count;
        const auto end = boxes.empty() ? std::copy(from, to, next) : std::copy_if(from, to, next, isWanted);
        count += static_cast<int>(end - next);
      }
      // Also when nothing is left in it: spans and batches share their numbers.
      _spans[i].push_back(span(batch.look, first, count - first));
    }
  }
  if (isSorted) count = recording.sheetCount;
  glBufferData(GL_ARRAY_BUFFER,
               static_cast<GLsizeiptr>(static_cast<size_t>(count) * sizeof(Recording::Sheet)),
               isSorted ? sheets : _sorted.data(), GL_STREAM_DRAW);
}

// By a background, which is drawn first and mixes with nothing.
bool Graphics::isCovered(const Recording& recording, const Recording::Box& box) const {
  const std::vector<Span>& spans = _spans[0];
  // Reads _sorted, which upload() fills only when there are boxes, so this is for keep() alone.
  const auto first =
      std::find_if(spans.begin(), spans.end(), [](const Span& span) { return span.count > 0; });
  if (first == spans.end()) return false;
  const Recording::Look& look = recording.layers[0].batches[static_cast<size_t>(first - spans.begin())].look;
  if (look.mixing != Recording::Mixing::none || (look.page && !look.page->id)) return false;
  const Recording::Corner* c = _sorted[static_cast<size_t>(first->first)].corners;
  const auto left = static_cast<float>(box.left), top = static_cast<float>(box.top);
  const auto right = static_cast<float>(box.right), bottom = static_cast<float>(box.bottom);
  // The innermost ends of each edge are compared, so a slanted sheet counts only where it surely
  // covers. A mirrored one never does, which costs no more than a clear.
  return std::max(c[0].x, c[2].x) <= left && std::max(c[0].y, c[1].y) <= top &&
         std::min(c[1].x, c[3].x) >= right && std::min(c[2].y, c[3].y) >= bottom;
}

// Draws the batches of one layer in order and tells the card only what differs from the batch
// before. Needs the spans from upload() and finished canvases for the layers it shows; the caller
// has bound the frame.
void Graphics::drawLayer(const Recording& recording, size_t index, const Target& target) {
  glViewport(0, 0, target.width, target.height);
  // The screen counts its rows from the bottom, textures keep the upper row first.
  const float across = 2.f / static_cast<float>(target.width), down = 2.f / static_cast<float>(target.height);
  const float flip = target.isScreen ? -1 : 1;
  // On a screen 800 wide, `across` is 1/400, so x = 0 lands on -1 and x = 800 on 1. There y = 0
  // lands on 1, the upper edge; on a texture it lands on -1, the first row.
  const float view[] = {across, flip * down, -1 - across * static_cast<float>(target.left),
                        -flip - flip * down * (static_cast<float>(target.top) - target.lower)};

  const Program* program = nullptr;
  int base = -1;
  const Recording::Look* last = nullptr;
  const auto& batches = recording.layers[index].batches;
  for (size_t i = 0; i < batches.size(); ++i) {
    const Recording::Look& look = batches[i].look;
    const Span span = _spans[index][i];
    if (span.count == 0 || !(span.boxes & target.boxes)) continue;
    if (look.page && !look.page->id) continue;  // disposed, or not back yet
    const int kind = look.layer ? mask : look.filter ? filter : look.fading.isEmpty() ? plain : fading;
    const Program* wanted = &_programs[static_cast<size_t>(kind + (span.isSmall ? small : 0))];
    const bool isOther = program != wanted;
    if (isOther) {
      program = wanted;
      glUseProgram(program->id);
      glUniform4fv(program->view, 1, view);
    }
    // Uniforms stay with their program, so they are set when it has just been chosen or the value
    // is another. Filters count from 1, as 0 means none. `last` is set whenever the program is the
    // same as before.
    if (kind == filter && (isOther || last->filter != look.filter)) {
      const float* factors = recording.filters[look.filter - 1u].factors;
      for (int row = 0; row < 3; ++row) glUniform4fv(program->rows[row], 1, factors + row * 4);
    }
    if (kind == fading && (isOther || last->fading != look.fading)) {
      const auto& [left, top, right, bottom] = look.fading;
      glUniform4f(program->region, (left + right) / 2, (top + bottom) / 2, (right - left) / 2,
                  (bottom - top) / 2);
      glUniform4f(program->edges, left, top, right, bottom);
    }
    if (look.layer) {
      const auto layerIndex = static_cast<size_t>(look.layer);
      const Recording::Layer& layer = recording.layers[layerIndex];
      const Canvas& canvas = _canvases[_canvasOf[layerIndex]];
      // From the pixels of the target to those of the layer; the screen counts its rows from the bottom.
      const float x = 1.f / static_cast<float>(canvas.width), y = 1.f / static_cast<float>(canvas.height);
      const int rows = target.isScreen ? target.height : target.top;
      // On a screen 600 high, with a layer whose top is 100, the pixel at 499.5 from the bottom
      // gives 600 - 499.5 - 100 = 0.5, the middle of the layer's first row. Divided by the canvas,
      // which may be larger than the layer.
      glUniform4f(program->onLayer, x, flip * y, static_cast<float>(target.left - layer.left) * x,
                  static_cast<float>(rows - layer.top) * y);
      glActiveTexture(GL_TEXTURE1);
      glBindTexture(GL_TEXTURE_2D, canvas.texture);
      // Back to unit 0, where all other textures are bound.
      glActiveTexture(GL_TEXTURE0);
    }
    if (!last || last->mixing != look.mixing) setBlend(look.mixing);
    if (!last || last->page != look.page) glBindTexture(GL_TEXTURE_2D, look.page ? look.page->id : _white);
    // Works on the page bound just above, or still bound from the last batch.
    if (look.page && (look.page->isSmooth != look.smooth || look.page->usesSmaller != span.isSmall))
      setSmooth(*look.page, look.smooth, span.isSmall);
    last = &look;

    // Indices count from `base`. With base 0, a span of 1000 sheets from 16000 on is drawn as 384
    // up to 16384, then 616 from there with the pointers moved.
    for (int from = span.first, end = from + span.count; from < end;) {
      if (base < 0 || from < base || from >= base + sheetsInReach) {
        base = from;
        pointAt(static_cast<size_t>(base));
      }
      const int count = std::min(end, base + sheetsInReach) - from;
      glDrawElements(GL_TRIANGLES, count * 6, GL_UNSIGNED_SHORT,
                     reinterpret_cast<const void*>(static_cast<size_t>(from - base) * 6 * sizeof(uint16_t)));
      from += count;
    }
  }
}

// Gives a number rather than a reference, since a new canvas may move the others. Numbers hold
// until endCanvases().
size_t Graphics::takeCanvas(int width, int height) {
  for (size_t i = 0; i < _canvases.size(); ++i) {
    Canvas& canvas = _canvases[i];
    if (canvas.isTaken || canvas.width < width || canvas.height < height) continue;
    // One that is far too large is left for others: for a width of 100, anything above 264.
    if (canvas.width > width * 2 + 64 || canvas.height > height * 2 + 64) continue;
    canvas.isTaken = true;
    canvas.idle = 0;
    return i;
  }
  // Rounded up to 64, so 100 becomes 128 and a layer that grows a little still fits.
  const int wide = (width + 63) / 64 * 64, high = (height + 63) / 64 * 64;
  const GLuint texture = makeTexture(wide, high, nullptr);
  _canvases.push_back({texture, makeFrame(texture), wide, high, true, 0});
  return _canvases.size() - 1;
}

void Graphics::endCanvases() {
  // Backwards, so that erasing one doesn't shift those still to come. Those unused for 300 draws
  // are given back.
  for (size_t i = _canvases.size(); i-- > 0;) {
    Canvas& canvas = _canvases[i];
    canvas.isTaken = false;
    if (++canvas.idle < 300) continue;
    glDeleteFramebuffers(1, &canvas.frame);
    glDeleteTextures(1, &canvas.texture);
    _canvases.erase(_canvases.begin() + static_cast<ptrdiff_t>(i));
  }
}

// Gives colours that aren't multiplied, rows from the top. Pages have their rows that way already
// and need their colours divided by alpha; the screen needs its rows turned over and counts as
// solid.
Bitmap Graphics::read(int width, int height, Texture::Page* source) {
  if (!_ready || (source && !source->frame)) return {};
  Bitmap bitmap(width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, source ? source->frame : _screen);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
  if (source) {
    for (size_t i = 0; i < bitmap.pixels.size(); i += 4) {
      uint8_t* pixel = &bitmap.pixels[i];
      const int alpha = pixel[3];
      for (int k = 0; k < 3 && alpha > 0; ++k) {
        // 100 at alpha 128 gives (25500 + 64) / 128 = 199. Colours can exceed their alpha after
        // adding, hence the limit of 255. Clear pixels are left alone, as there is nothing to
        // divide by.
        pixel[k] = static_cast<uint8_t>(std::min(255, (pixel[k] * 255 + alpha / 2) / alpha));
      }
    }
    return bitmap;
  }
  const size_t row = static_cast<size_t>(width) * 4;
  // Swaps rows from both ends; with an odd height the middle one stays where it is.
  for (int y = 0; y < height / 2; ++y) {
    std::swap_ranges(bitmap.at(0, y), bitmap.at(0, y) + row, bitmap.at(0, height - 1 - y));
  }
  for (size_t i = 3; i < bitmap.pixels.size(); i += 4) bitmap.pixels[i] = 255;
  return bitmap;
}

}  // namespace rt
