/*
 * Draws the same 10,000 turned sprites through a bare OpenGL loop and through the scene graph, and
 * reports how much dearer the second is. Both take their places from one function and their
 * picture from one texture page. The Scene is built before the BareLoop, which needs its page and
 * a current OpenGL context. The two share that context, so the bare loop sets the state it needs
 * anew in each frame. A further measurement draws a smaller scene in which nothing moves.
 */
#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <vector>

#include "Bench.h"
#include "runtime/core/Clock.h"
#include "runtime/render/Graphics.h"
#include "runtime/render/Page.h"
#include "runtime/stage/Image.h"
#include "runtime/system/window/Window.h"

namespace bench {
namespace {

// Four corners each make 40,000, which 16-bit indices can still reach; 16,384 sprites would be the
// most.
constexpr int spriteCount = 10000;
// The side of a sprite as drawn. Scene sets its pivot to (8, 8), half of this, so that both ways
// turn a sprite about its middle.
constexpr float size = 16;

// A small round picture with a clear rim, or a square one that fills its page.
rt::Ref<rt::Texture> dot(bool isFull = false) {
  rt::Bitmap bitmap(32, 32);
  for (int y = 0; y < 32; ++y) {
    for (int x = 0; x < 32; ++x) {
      uint8_t* pixel = bitmap.at(x, y);
      pixel[0] = 255, pixel[1] = static_cast<uint8_t>(x * 8), pixel[2] = static_cast<uint8_t>(y * 8);
      // The distance to the middle gives the alpha, with a soft edge one pixel wide. Pixel (15,
      // 15) is 0.7 away and comes to 1; pixel (1, 15) is 14.51 away, which leaves 0.49 and an
      // alpha of 125; the corners come to 0.
      const double inside = isFull ? 1 : std::clamp(15 - std::hypot(x - 15.5, y - 15.5), 0.0, 1.0);
      pixel[3] = static_cast<uint8_t>(inside * 255);
    }
  }
  return rt::Texture::fromBitmap(bitmap, 2);
}

struct Place {
  float x, y, turn;
};

// Where a sprite is in a frame: the same for both ways of drawing.
Place placeOf(int sprite, int frame) {
  // The factors scatter the sprites, and the remainders give them different speeds: 1 to 3 pixels
  // a frame across and 1 to 5 down, wrapping at the edges. Sprite 10 in frame 5 is at x = (970 +
  // 10) % 640 = 340 and y = (610 + 5) % 960 = 615.
  const auto x = static_cast<float>((sprite * 97 + frame * (1 + sprite % 3)) % 640);
  const auto y = static_cast<float>((sprite * 61 + frame * (1 + sprite % 5)) % 960);
  return {x, y, static_cast<float>(frame + sprite) * 0.05f};
}

// The least that OpenGL asks for: one buffer, one call, nothing kept, nothing decided.
class BareLoop {
 public:
  explicit BareLoop(unsigned texture) : _texture(texture), _corners(spriteCount * 4) {
    const char* vertex =
        "attribute vec2 a; attribute vec2 b; attribute vec4 c; varying vec2 uv; varying vec4 ink;"
        "void main() { uv = b; ink = c; gl_Position = vec4(a.x / 320.0 - 1.0, 1.0 - a.y / 480.0, 0.0, 1.0); "
        "}";
    const char* fragment =
        "precision highp float; uniform sampler2D t; varying vec2 uv; varying vec4 ink;"
        "void main() { gl_FragColor = texture2D(t, uv) * ink; }";
    _program = glCreateProgram();
    for (const auto& [kind, text] :
         {std::pair(GL_VERTEX_SHADER, vertex), std::pair(GL_FRAGMENT_SHADER, fragment)}) {
      const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
      glShaderSource(shader, 1, &text, nullptr);
      glCompileShader(shader);
      glAttachShader(_program, shader);
    }
    // Locations take effect at the next link, so they are bound before glLinkProgram. They match
    // the numbers that draw() gives to glVertexAttribPointer.
    glBindAttribLocation(_program, 0, "a");
    glBindAttribLocation(_program, 1, "b");
    glBindAttribLocation(_program, 2, "c");
    glLinkProgram(_program);
    std::vector<uint16_t> indices;
    for (int i = 0; i < spriteCount * 4; i += 4) {
      // Two triangles that share the edge between corners 1 and 2. The second sprite, with i = 4,
      // gets 4, 5, 6 and 6, 5, 7.
      for (const int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(static_cast<uint16_t>(i + corner));
    }
    glGenBuffers(2, _buffers);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _buffers[1]);
    // The indices don't change from frame to frame, so they are uploaded once; draw() sends the
    // corners only.
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * 2), indices.data(),
                 GL_STATIC_DRAW);
  }

  void draw(int frame) {
    Corner* corner = _corners.data();
    for (int i = 0; i < spriteCount; ++i) {
      const Place place = placeOf(i, frame);
      // Half the size is multiplied in here, so that corners at -1 and 1 end up 8 pixels from the
      // middle before they are turned.
      const float cosine = std::cos(place.turn) * size / 2, sine = std::sin(place.turn) * size / 2;
      for (int k = 0; k < 4; ++k, ++corner) {
        // k from 0 to 3 gives (0, 0), (1, 0), (0, 1) and (1, 1), the order that the indices count
        // on.
        const auto u = static_cast<float>(k % 2), v = static_cast<float>(k / 2);
        const float x = u * 2 - 1, y = v * 2 - 1;
        *corner = {place.x + x * cosine - y * sine, place.y + x * sine + y * cosine, u, v, 0xFFFFFFFF};
      }
    }
    // The scene graph has drawn in between, so nothing is taken over from the last call.
    glViewport(0, 0, 640, 960);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glUseProgram(_program);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindTexture(GL_TEXTURE_2D, _texture);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _buffers[1]);
    glBindBuffer(GL_ARRAY_BUFFER, _buffers[0]);
    // Replaces the whole buffer: 40,000 corners of 20 bytes are 800,000 bytes a frame.
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_corners.size() * sizeof(Corner)), _corners.data(),
                 GL_STREAM_DRAW);
    for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Corner), nullptr);
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Corner), reinterpret_cast<void*>(8));
    // Four bytes scaled to 0 to 1, so the ink 0xFFFFFFFF multiplies the picture by one and leaves
    // its colours as they are.
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Corner), reinterpret_cast<void*>(16));
    glDrawElements(GL_TRIANGLES, spriteCount * 6, GL_UNSIGNED_SHORT, nullptr);
  }

 private:
  // Uploaded as it lies in memory, so the order and size of the fields must fit the offsets 0, 8
  // and 16 in draw().
  struct Corner {
    float x, y, u, v;
    uint32_t ink;
  };
  unsigned _texture, _program;
  unsigned _buffers[2];
  std::vector<Corner> _corners;
};

// Takes a copy, since nth_element reorders the list. Of 120 times it gives the 61st smallest, in
// milliseconds. The list must not be empty.
double median(std::vector<double> times) {
  std::nth_element(times.begin(), times.begin() + static_cast<ptrdiff_t>(times.size() / 2), times.end());
  return times[times.size() / 2] * 1000;
}

// The members are built in the order they stand in: the stage takes the clock, the window takes
// the stage, and the texture and sprites follow once there is a window.
struct Scene {
  rt::Clock clock;
  rt::Ref<rt::Stage> stage = rt::make<rt::Stage>(clock);
  rt::Ref<rt::Window> window = rt::make<rt::Window>(*stage, rt::Window::Settings{"bench", 640, 960, false});
  rt::Ref<rt::Texture> texture;
  std::vector<rt::Ref<rt::Image>> sprites;

  explicit Scene(int count, bool isFull = false) : texture(dot(isFull)) {
    for (int i = 0; i < count; ++i) {
      sprites.push_back(rt::make<rt::Image>(texture));
      sprites.back()->setPivot(8, 8);
      place(i, 0);
      stage->addChild(sprites.back());
    }
  }
  void place(int i, int frame) {
    const Place place = placeOf(i, frame);
    rt::Image& sprite = *sprites[static_cast<size_t>(i)];
    sprite.setPosition(place.x, place.y);
    sprite.setRotation(place.turn);
  }
};

void compare(const std::string& what, bool isFull) {
  Scene scene(spriteCount, isFull);
  BareLoop bare(scene.texture->page()->id);
  rt::Painter painter;
  // Both take turns, so that a busy machine slows both. Each frame ends when the card has drawn it.
  std::vector<double> own, its, ownWork;
  for (int frame = 0; frame < 120; ++frame) {
    // Waits for what the frame before left behind, so that it isn't charged to the bare loop.
    glFinish();
    double start = processorSeconds();
    bare.draw(frame);
    glFinish();
    its.push_back(processorSeconds() - start);

    start = processorSeconds();
    for (int i = 0; i < spriteCount; ++i) scene.place(i, frame);
    scene.stage->enterFrame(1 / 60.0);
    scene.stage->drawFrame(painter);
    // Taken before the recording goes to OpenGL, so it covers placing the sprites and walking the
    // tree, while the time in `own` covers the drawing too.
    ownWork.push_back(processorSeconds() - start);
    rt::Graphics::get().draw(painter.recording());
    glFinish();
    own.push_back(processorSeconds() - start);
  }
  say("10,000 turned pictures " + what + ", bare loop", median(its), "ms a frame");
  say("  the scene graph", median(own), "ms a frame");
  say("  ratio", median(own) / median(its), "", isFull ? 1.10 : 1.05,
      isFull ? "ours have smooth outlines, which are 13 % more pixels, each of them dearer; the bare loop's "
               "have steps"
             : "walking the tree, and a finer choice among the smaller copies of a picture");
  say("  of it, moving them and walking the tree", median(ownWork), "ms a frame");
}

}  // namespace

void sprites() {
  compare("with a clear rim", false);
  compare("that fill their page", true);
}

void idleScene() {
  Scene scene(2000);
  std::vector<double> times;
  int drawn = 0;
  for (int frame = 0; frame < 300; ++frame) {
    const double start = now();
    scene.stage->enterFrame(1 / 60.0);
    // Adds 1 for a frame that was drawn and 0 for one that wasn't. No sprite is placed anew after
    // the scene is built, so this shows how often the window draws without need.
    drawn += scene.window->draw();
    times.push_back(now() - start);
  }
  say("an idle scene of 2,000 objects", median(times), "ms a frame");
  say("  frames that had to be drawn, of 300", drawn, "");
}

}  // namespace bench
