/*
 * Lets emitters run in a small simulation and paints what is alive at certain moments into one
 * PNG, a row for each emitter and a column for each moment. The textures are cut out of the atlas
 * pages first and found again by their names in lower case. A Simulation only moves particles
 * around a middle at (0, 0); the Canvas places them in their cell, blends them in and turns the
 * result into bytes at the end.
 */
#include "particles/Preview.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <pugixml.hpp>
#include <random>

#include "common/png/Png.h"

namespace particles {

namespace {

// Seconds, and they must ascend: one simulation is carried on from column to column and cannot go
// back.
constexpr float moments[] = {0.04f, 0.12f, 0.25f, 0.45f, 0.8f, 1.4f};
constexpr int columns = std::size(moments);
constexpr int cell = 200;
constexpr float step = 1 / 60.f;

// Pixels lie row by row, with red in the lowest byte and alpha in the highest, as stamp() takes
// them apart.
struct Texture {
  int width = 0, height = 0;
  std::vector<std::uint32_t> pixels;

  // Both must be at least 0 and below 1; a 1 would reach past the row or the last pixel. The
  // caller checks that.
  std::uint32_t at(float u, float v) const {
    const int x = static_cast<int>(u * static_cast<float>(width)),
              y = static_cast<int>(v * static_cast<float>(height));
    return pixels[static_cast<std::size_t>(y * width + x)];
  }
};

Texture dot() {
  Texture texture{32, 32, {}};
  for (int i = 0; i < 32 * 32; ++i) {
    const float x = static_cast<float>(i % 32) - 15.5f, y = static_cast<float>(i / 32) - 15.5f;
    // Full up to 2.6 pixels from the middle and gone at 15.6, so the dot fades out just within its
    // 32 pixels.
    const float alpha = std::clamp(1.2f - std::hypot(x, y) / 13, 0.f, 1.f);
    texture.pixels.push_back(0xFFFFFFu | static_cast<std::uint32_t>(alpha * 255) << 24);
  }
  return texture;
}

Texture load(const workshop::fs::path& file) {
  const std::string bytes = workshop::readFile(file);
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  // What cannot be read as PNG gives a texture of size 0, and texturesOf() then skips the regions,
  // since they reach beyond such a page.
  if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return {};
  image.format = PNG_FORMAT_RGBA;
  Texture texture{static_cast<int>(image.width), static_cast<int>(image.height), {}};
  texture.pixels.resize(static_cast<std::size_t>(image.width) * image.height);
  png_image_finish_read(&image, nullptr, texture.pixels.data(), 0, nullptr);
  return texture;
}

std::map<std::string, Texture> texturesOf(const workshop::fs::path& content) {
  std::map<std::string, Texture> textures;
  for (const workshop::fs::path& file : workshop::filesBelow(content / "spritesheets", ".xml")) {
    pugi::xml_document document;
    if (!document.load_file(file.c_str())) continue;
    const Texture page =
        load(file.parent_path() / document.child("TextureAtlas").attribute("imagePath").value());
    for (const pugi::xml_node& region : document.child("TextureAtlas").children("SubTexture")) {
      const int x = region.attribute("x").as_int(), y = region.attribute("y").as_int();
      Texture texture{region.attribute("width").as_int(), region.attribute("height").as_int(), {}};
      if (x + texture.width > page.width || y + texture.height > page.height) continue;
      for (int row = y; row < y + texture.height; ++row) {
        // A region is a window in a wider page, so it is copied row by row, each starting a whole
        // page width further on.
        const auto from = page.pixels.begin() + row * page.width + x;
        texture.pixels.insert(texture.pixels.end(), from, from + texture.width);
      }
      std::string name = region.attribute("name").value();
      std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
      // If a name comes twice, the region read last wins.
      textures[name] = std::move(texture);
    }
  }
  return textures;
}

// Places are relative to the emitter's middle. move() advances speed, radius and age, while size,
// spin and colour keep their start and end, between which stamp() picks by age.
struct Particle {
  float x, y, speedX, speedY, pull, swirl;
  float radius, radiusStep, angle, turn;
  float age, life, size, sizeEnd, spin, spinEnd;
  Colour colour, colourEnd;
};

class Simulation {
 public:
  // Keeps a reference, so the emitter has to outlive the simulation.
  explicit Simulation(const Emitter& emitter) : _e(emitter) {}

  void run(float until) {
    for (; _time < until; _time += step) {
      // Without a rate of its own an emitter gives off as many as keep it full: 50 particles that
      // live 2 seconds make 25 a second. The life must not be 0 here.
      const float rate = _e.rate > 0 ? _e.rate : static_cast<float>(_e.count) / _e.life.value;
      // The step in which the play time ends counts only in part: with 0.04 seconds the third step
      // adds 0.0067 instead of 0.0167.
      if (_e.play <= 0 || _time < _e.play)
        _due += rate * std::min(step, _e.play > 0 ? _e.play - _time : step);
      // Fractions wait for the next step: at 50 a second 0.83 is due after the first step and
      // nothing is born, then 1.67 gives one and leaves 0.67. Births that find the emitter full
      // are dropped rather than saved up, so no burst follows.
      for (; _due >= 1; _due -= 1) {
        if (static_cast<int>(_alive.size()) < _e.count) _alive.push_back(born());
      }
      for (Particle& p : _alive) move(p);
      std::erase_if(_alive, [](const Particle& p) { return p.age >= p.life; });
    }
  }

  const std::vector<Particle>& alive() const { return _alive; }

 private:
  float chance() { return std::uniform_real_distribution<float>(-1, 1)(_random); }
  float draw(const Varied& v) { return v.value + v.vary * chance(); }

  // The draws come from one random sequence, so another order of these lines changes the whole
  // picture.
  Particle born() {
    Particle p{};
    const float direction = draw(_e.angle) * std::numbers::pi_v<float> / 180, speed = draw(_e.speed);
    p.x = _e.areaX * chance(), p.y = _e.areaY * chance();
    p.speedX = speed * std::cos(direction), p.speedY = speed * std::sin(direction);
    p.pull = draw(_e.pull), p.swirl = draw(_e.swirl);
    // Stays above 0 because the radius step below and the share in stamp() divide by it.
    p.life = std::max(0.01f, draw(_e.life));
    // Chosen so that the radius arrives at its end just when life is over: from 100 to 20 in 2
    // seconds is -40 a second.
    p.radius = draw(_e.startRadius), p.radiusStep = (_e.endRadius - p.radius) / p.life;
    p.angle = direction, p.turn = draw(_e.turn) * std::numbers::pi_v<float> / 180;
    p.size = std::max(0.f, draw(_e.startSize)), p.sizeEnd = std::max(0.f, draw(_e.endSize));
    p.spin = draw(_e.startSpin), p.spinEnd = draw(_e.endSpin);
    for (std::size_t i = 0; i < 4; ++i) {
      p.colour[i] = std::clamp(_e.startColour[i] + _e.startVary[i] * chance(), 0.f, 1.f);
      p.colourEnd[i] = std::clamp(_e.endColour[i] + _e.endVary[i] * chance(), 0.f, 1.f);
    }
    return p;
  }

  void move(Particle& p) {
    p.age += step;
    // Who orbits has its place set by angle and radius alone; speed, gravity, pull and swirl play
    // no part.
    if (_e.orbits) {
      p.angle += p.turn * step, p.radius += p.radiusStep * step;
      p.x = -std::cos(p.angle) * p.radius, p.y = -std::sin(p.angle) * p.radius;
      return;
    }
    // The lower bound avoids dividing by 0 for a particle right in the middle; there the outward
    // direction is 0 and gravity alone acts.
    const float distance = std::max(0.01f, std::hypot(p.x, p.y));
    const float outX = p.x / distance, outY = p.y / distance;
    // Swirl acts at a right angle to the way out: to the right of the middle it pushes down, which
    // is clockwise as y grows downward.
    p.speedX += step * (_e.gravityX + outX * p.pull - outY * p.swirl);
    p.speedY += step * (_e.gravityY + outY * p.pull + outX * p.swirl);
    p.x += p.speedX * step, p.y += p.speedY * step;
  }

  const Emitter& _e;
  // A fixed seed, so that unchanged emitters give the same picture again and changes can be
  // compared.
  std::mt19937 _random{7};
  std::vector<Particle> _alive;
  float _time = 0, _due = 0;
};

class Canvas {
 public:
  Canvas(int width, int height)
      : _width(width), _height(height), _pixels(width * height, {0.36f, 0.25f, 0.42f}) {}

  void stamp(const Texture& texture, const Particle& p, float left, float top, bool glows) {
    const float share = std::min(1.f, p.age / p.life);
    const float size = p.size + (p.sizeEnd - p.size) * share;
    const float turn = -(p.spin + (p.spinEnd - p.spin) * share) * std::numbers::pi_v<float> / 180;
    // The size is the width, and the height follows the texture: 20 for a picture of 64 by 32
    // makes it 10 high.
    const float high = size * static_cast<float>(texture.height) / static_cast<float>(texture.width);
    // Half the diagonal covers the picture at any turn, and one pixel more makes up for rounding.
    const float reach = std::hypot(size, high) / 2 + 1, cosine = std::cos(turn), sine = std::sin(turn);
    // Also keeps a size of 0 from being divided by below.
    if (size < 0.5f) return;
    const float middleX = left + cell / 2.f + p.x, middleY = top + cell / 2.f + p.y;
    // Cut off at the cell, so that large particles do not run into the neighbours; the last row
    // and column of the cell stay free.
    for (int y = std::max<int>(top, middleY - reach); y < std::min(top + cell - 1, middleY + reach); ++y) {
      for (int x = std::max<int>(left, middleX - reach); x < std::min(left + cell - 1, middleX + reach);
           ++x) {
        const float dx = static_cast<float>(x) + 0.5f - middleX, dy = static_cast<float>(y) + 0.5f - middleY;
        // Goes backwards, from the pixel to its place in the unturned texture, so that no gaps
        // appear in a turned picture.
        const float u = (dx * cosine - dy * sine) / size + 0.5f, v = (dx * sine + dy * cosine) / high + 0.5f;
        if (u < 0 || u >= 1 || v < 0 || v >= 1) continue;
        const std::uint32_t ink = texture.at(u, v);
        const float alpha =
            static_cast<float>(ink >> 24) / 255 * (p.colour[3] + (p.colourEnd[3] - p.colour[3]) * share);
        auto& under = _pixels[static_cast<std::size_t>(y * _width + x)];
        for (std::size_t i = 0; i < 3; ++i) {
          const float colour = static_cast<float>(ink >> (8 * i) & 255) / 255 *
                               (p.colour[i] + (p.colourEnd[i] - p.colour[i]) * share);
          // Glowing ink is added to what is there, other ink covers it by its alpha. The limit of
          // 1 matters for png(), where a larger value would spill into the next byte.
          under[i] = std::min(1.f, colour * alpha + under[i] * (glows ? 1 : 1 - alpha));
        }
      }
    }
  }

  std::string png() const {
    std::vector<std::uint32_t> bytes;
    for (const auto& p : _pixels) {
      const auto byte = [](float value) { return static_cast<std::uint32_t>(value * 255); };
      bytes.push_back(0xFF000000u | byte(p[2]) << 16 | byte(p[1]) << 8 | byte(p[0]));
    }
    return workshop::toPng(_width, _height, bytes.data());
  }

 private:
  int _width, _height;
  std::vector<std::array<float, 3>> _pixels;
};

}  // namespace

std::string previewPicture(const std::vector<Emitter>& emitters, const workshop::fs::path& content) {
  std::map<std::string, Texture> textures = texturesOf(content);
  const Texture plain = dot();
  Canvas canvas(cell * columns, cell * static_cast<int>(emitters.size()));
  for (std::size_t row = 0; row < emitters.size(); ++row) {
    const Emitter& emitter = emitters[row];
    std::string name = emitter.texture;
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    const auto found = textures.find(name);
    // A new one for each row: it starts from the same seed and at time 0, whatever the rows above
    // did.
    Simulation simulation(emitter);
    for (int column = 0; column < columns; ++column) {
      simulation.run(moments[column]);
      for (const Particle& particle : simulation.alive()) {
        canvas.stamp(found == textures.end() ? plain : found->second, particle,
                     static_cast<float>(column * cell), static_cast<float>(row) * cell, emitter.glows);
      }
    }
  }
  return canvas.png();
}

}  // namespace particles
