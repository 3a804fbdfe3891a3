/*
 * Makes pictures, a font and an animated figure in code, without loading any file. Most pictures
 * come from a rule that is asked for the colour of each pixel; the result becomes a texture that
 * can be computed again if its contents are lost. The parts of the figure are painted from shapes
 * onto render textures instead, and a skeleton described in JSON joins them. The rules count in
 * pixels, and the scale handed over with them says how many pixels make a point.
 */
#include "runtime/gallery/Pictures.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Json.h"
#include "runtime/stage/RenderTexture.h"
#include "runtime/stage/Shape.h"

namespace rt::pictures {
namespace {

// A picture from a rule: red, green, blue and alpha from 0 to 1 for each pixel.
struct Ink {
  double red, green, blue, alpha;
};
template <class Rule>
Bitmap bitmapOf(int width, int height, const Rule& rule) {
  Bitmap bitmap(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // Asks at the middle of the pixel, so a picture 136 wide is sampled from 0.5 to 135.5,
      // evenly around its centre at 68.
      const Ink ink = rule(x + 0.5, y + 0.5);
      const double parts[] = {ink.red, ink.green, ink.blue, ink.alpha};
      for (int i = 0; i < 4; ++i) {
        // Rules may overshoot, as bright spots do, and are cut to 0 to 1 here. Adding 0.5 rounds
        // instead of cutting off: 0.5 becomes 128.
        bitmap.at(x, y)[i] = static_cast<uint8_t>(std::clamp(parts[i], 0.0, 1.0) * 255 + 0.5);
      }
    }
  }
  return bitmap;
}

template <class Rule>
Ref<Texture> drawn(int width, int height, double scale, const Rule& rule) {
  Ref<Texture> texture = Texture::fromBitmap(bitmapOf(width, height, rule), scale);
  // The handler outlives this call, so it copies the size and the rule; a rule must therefore hold
  // no references to its maker's locals. It must also give the same answer each time, or the
  // restored picture would differ. The texture comes in as an argument, because a captured Ref
  // would make it keep itself alive.
  texture->onRestore([=](Texture& lost) { lost.upload(bitmapOf(width, height, rule)); });
  return texture;
}

// Shapes on a texture, drawn at two pixels a point.
Ref<Texture> painted(double width, double height, std::function<void(RenderTexture&)> call) {
  Ref<RenderTexture> texture = make<RenderTexture>(width, height, 2.0);
  texture->paint(std::move(call));
  return texture;
}

// A disc is drawn around its own origin, so x and y are its centre.
void addDisc(RenderTexture& texture, double x, double y, double radius, uint32_t color) {
  texture.draw(*Shape::disc(radius, color), {1, 0, 0, 1, x, y});
}

// A card starts at its upper left corner, unlike a disc.
void addCard(RenderTexture& texture, const Rect& frame, double corner, uint32_t color) {
  Ref<Shape> card = make<Shape>(frame.width, frame.height, corner);
  card->setFill(color);
  texture.draw(*card, {1, 0, 0, 1, frame.x, frame.y});
}

constexpr uint32_t dough = 0xD08A45, crust = 0x9C5A22, icing = 0xFFF4DF, chocolate = 0x4E2412,
                   cherry = 0xE8413C;

// Painted from back to front. The lighter disc is 2 smaller and sits 1 higher than the dark one,
// so the crust shows 1 point at the top and 3 at the bottom.
void paintHead(RenderTexture& texture) {
  addDisc(texture, 21, 21, 20, crust);
  addDisc(texture, 21, 20, 18, dough);
  // Mirrors eyes and cheeks about the middle at 21: the eyes land at 14 and 28.
  for (const double side : {-1.0, 1.0}) {
    addDisc(texture, 21 + side * 7, 17, 4, icing);
    addDisc(texture, 21 + side * 7, 17.5, 2.2, chocolate);
    addDisc(texture, 21 + side * 11.5, 24.5, 2.6, 0xF2906B);
  }
  Ref<Shape> smile = Shape::circle(7, 2.4, icing);
  // Keeps the part of the circle below 2.5, which leaves the lower arc as a smile. The clip is in
  // the circle's own coordinates, before the shift to the middle of the face.
  smile->setClip({-10, 2.5, 20, 10});
  texture.draw(*smile, {1, 0, 0, 1, 21, 21.5});
}

// The crust is thicker below here too: 1 point at the top, 2 at the sides, 3 at the bottom.
void paintBody(RenderTexture& texture) {
  addCard(texture, {1, 1, 30, 36}, 13, crust);
  addCard(texture, {3, 2, 26, 32}, 11, dough);
  for (const double y : {11.0, 19.0, 27.0}) addDisc(texture, 16, y, 2.7, cherry);
}

void paintLimb(RenderTexture& texture) {
  addCard(texture, {1, 1, 12, 28}, 6, crust);
  addCard(texture, {2.5, 2, 9, 25}, 4.5, dough);
  addCard(texture, {2.5, 20, 9, 3}, 1.5, icing);
}

// The head nods and an arm waves, over and over.
constexpr const char* gingerbreadData = R"({
  "bones": {
    "body": {"y": 6},
    "head": {"on": "body", "y": -16},
    "leftArm": {"on": "body", "x": -12, "y": -11, "turn": 40},
    "rightArm": {"on": "body", "x": 12, "y": -11, "turn": -125},
    "leftLeg": {"on": "body", "x": -8, "y": 13, "turn": 12},
    "rightLeg": {"on": "body", "x": 8, "y": 13, "turn": -12}
  },
  "slots": [
    {"name": "1", "on": "leftArm", "picture": "limb", "y": 11},
    {"name": "2", "on": "rightArm", "picture": "limb", "y": 11},
    {"name": "3", "on": "leftLeg", "picture": "limb", "y": 10},
    {"name": "4", "on": "rightLeg", "picture": "limb", "y": 10},
    {"on": "body", "picture": "body"},
    {"on": "head", "picture": "head", "y": -15}
  ],
  "animations": {
    "wave": {
      "length": 1.6,
      "count": 0,
      "bones": {
        "head": {"turn": [[0, -5], [0.8, 7, "sineInOut"], [1.6, -5, "sineInOut"]]},
        "rightArm": {"turn": [[0, 0], [0.4, -35, "sineInOut"], [0.8, 0, "sineInOut"], [1.2, -35, "sineInOut"],
                              [1.6, 0, "sineInOut"]]},
        "body": {"scaleY": [[0, 1], [0.4, 0.96, "sineInOut"], [0.8, 1, "sineInOut"]]}
      }
    }
  }
})";

}  // namespace

Ref<Texture> sweet() {
  // A disc of radius 60 whose last pixel fades out, darkened from 52 outward. The gloss has its
  // full 0.8 up to 6 pixels around (48, 40) and is gone at about 16; being added to all three
  // colours, it turns the red towards white.
  return drawn(136, 136, 2, [](double x, double y) {
    const double distance = std::hypot(x - 68, y - 68), light = std::hypot(x - 48, y - 44) / 90;
    const double rim = std::clamp((distance - 52) / 3, 0.0, 1.0),
                 gloss = std::clamp(1.3 - std::hypot(x - 48, y - 40) / 12, 0.0, 0.8);
    const double shade = (1 - light * 0.55) * (1 - rim * 0.35);
    return Ink{shade + gloss, shade * 0.35 + gloss, shade * 0.4 + gloss, std::clamp(60 - distance, 0.0, 1.0)};
  });
}

Ref<Texture> chequers() {
  return drawn(48, 48, 1, [](double x, double y) {
    // Neighbouring pixels alternate, so the slightest blur or shift shows. Pixel (2, 2) has an
    // even sum and is dark, (3, 2) is light.
    const bool isDark = (static_cast<int>(x) + static_cast<int>(y)) % 2 == 0;
    const bool isRim = x < 2 || y < 2 || x > 46 || y > 46;
    return isRim ? Ink{0.9, 0.2, 0.2, 1} : isDark ? Ink{0.1, 0.1, 0.2, 1} : Ink{1, 1, 1, 1};
  });
}

Ref<Texture> panel() {
  return drawn(80, 80, 2, [](double x, double y) {
    // Distance from an inner square of 16 to each side of the centre; it is 0 inside. Cutting at
    // 24 makes a rounded square that just reaches the edges of the texture, and the change of
    // colour near 16 leaves a border of 8 pixels, or 4 points.
    const double dx = std::max(0.0, std::abs(x - 40) - 16), dy = std::max(0.0, std::abs(y - 40) - 16);
    const double distance = std::hypot(dx, dy);
    const double rim = std::clamp(distance - 15.5, 0.0, 1.0);
    return Ink{1 - 0.29 * rim, 0.96 - 0.57 * rim, 0.87 - 0.71 * rim, std::clamp(24 - distance, 0.0, 1.0)};
  });
}

Ref<Texture> glow() {
  return drawn(64, 64, 1, [](double x, double y) {
    // Opaque up to 6.5 pixels from the centre and transparent from 32.5, so the glow has all but
    // vanished where the texture ends.
    return Ink{1, 1, 1, std::clamp(1.25 - std::hypot(x - 32, y - 32) / 26, 0.0, 1.0)};
  });
}

Ref<Texture> rainbow() {
  return drawn(64, 64, 1, [](double x, double y) {
    // One full wave across the width, so the left and right edges match. The shifts of a third put
    // the peak of red at x 0, of green near 21 and of blue near 43.
    const auto wave = [&](double shift) { return 0.5 + 0.5 * std::cos((x / 64 + shift) * 2 * M_PI); };
    const double light = 1 - y / 110;
    return Ink{wave(0) * light, wave(-1 / 3.0) * light, wave(1 / 3.0) * light, 1};
  });
}

Ref<Texture> star() {
  return drawn(96, 96, 2, [](double x, double y) {
    constexpr double outer = 46, inner = 24, fifth = 2 * M_PI / 5;
    // Folded into one half of one of its points, the edge is a line.
    const double angle = std::atan2(x - 48, 50 - y), length = std::hypot(x - 48, y - 50);
    const double folded = std::abs(std::remainder(angle, fifth));
    const Point edge{inner * std::cos(fifth / 2) - outer, inner * std::sin(fifth / 2)};
    const Point place{length * std::cos(folded) - outer, length * std::sin(folded)};
    // The cross product with the edge, divided by its length, is the distance from that edge in
    // pixels, positive inside. At the centre it is about 21.6. It serves as the soft outline and
    // as the shading; the star stays grey so that particle colours can tint it.
    const double inside = (edge.x * place.y - edge.y * place.x) / edge.length();
    const double light = std::clamp(0.82 + inside / 40, 0.0, 1.0);
    return Ink{light, light, light, std::clamp(inside, 0.0, 1.0)};
  });
}

std::vector<Ref<Texture>> coin() {
  constexpr int count = 16;
  std::vector<Ref<Texture>> frames;
  for (int i = 0; i < count; ++i) {
    // Sixteen frames cover half a turn, after which the width and the gleam repeat, so the loop
    // has no seam. In frame 8 the cosine is 0; the floor of 0.1 leaves a thin coin and avoids
    // dividing by zero.
    const double turn = M_PI * i / count, narrow = std::max(std::abs(std::cos(turn)), 0.1);
    frames.push_back(drawn(120, 120, 2, [=](double x, double y) {
      // Stretching x back makes the narrowed coin a circle again, so rim and ring are plain
      // distances. The alpha below is multiplied by `narrow` in turn, to keep the side edges about
      // one pixel soft.
      const double across = (x - 60) / narrow, distance = std::hypot(across, y - 60);
      const double rim = std::clamp(distance - 46, 0.0, 1.0),
                   ring = std::clamp(3 - std::abs(distance - 34), 0.0, 1.0);
      // A gleam runs over it as it turns.
      const double gleam =
          std::clamp(1 - std::abs(across + y - 60 - 160 * std::sin(turn * 2)) / 30, 0.0, 1.0) * 0.35;
      const double shade = 1 - 0.25 * rim - 0.2 * ring;
      return Ink{0.98 * shade + gleam, 0.75 * shade + gleam, 0.17 * shade + gleam,
                 std::clamp((56 - distance) * narrow, 0.0, 1.0)};
    }));
  }
  return frames;
}

Ref<BitmapFont> dice() {
  constexpr int size = 72;
  // Six faces side by side in one strip: x 71.5 is still face 1, and 72.5 is face 2.
  const Ref<Texture> faces = drawn(6 * size, size, 2, [](double x, double y) {
    const int number = static_cast<int>(x) / size + 1;
    const double across = std::fmod(x, size) - 36, down = y - 36;
    const double edge = std::hypot(std::max(std::abs(across) - 18, 0.0), std::max(std::abs(down) - 18, 0.0));
    // Starts farther away than any pip can matter; each pip then lowers it to the nearest
    // distance.
    double toPip = 99;
    const auto pip = [&](double column, double row) {
      toPip = std::min(toPip, std::hypot(across - column * 15, down - row * 15));
    };
    // The conditions add up: 5 is odd and above 3, so it gets the centre and both diagonals. 6 has
    // no centre, but a pair in the middle row.
    if (number % 2) pip(0, 0);
    if (number > 1) pip(1, -1), pip(-1, 1);
    if (number > 3) pip(-1, -1), pip(1, 1);
    if (number == 6) pip(-1, 0), pip(1, 0);
    const double dark = std::clamp(6.5 - toPip, 0.0, 1.0), shade = 1 - 0.1 * std::clamp(down / 36, 0.0, 1.0);
    return Ink{shade - 0.4 * dark, shade * 0.96 - 0.82 * dark, shade * 0.87 - 0.62 * dark,
               std::clamp(15 - edge, 0.0, 1.0)};
  });
  XmlElement letters{"chars"};
  for (int i = 0; i < 6; ++i) {
    const auto number = [](int value) { return std::to_string(value); };
    // The id is the character code, '1' to '6', and x the start of that face in the strip, so both
    // must follow the order in which the faces are drawn.
    letters.children.push_back({"char",
                                {{"id", number('1' + i)},
                                 {"x", number(i * size)},
                                 {"width", number(size)},
                                 {"height", number(size)},
                                 {"xadvance", number(size)}}});
  }
  const std::string height = std::to_string(size);
  return make<BitmapFont>(faces, XmlElement{"font",
                                            {},
                                            {{"info", {{"size", height}}},
                                             {"common", {{"lineHeight", height}, {"base", height}}},
                                             std::move(letters)}});
}

Ref<Armature> gingerbread() {
  // The keys must be the names that the slots of the skeleton give as "picture"; all four arms and
  // legs share "limb".
  auto parts = std::make_shared<Armature::Pictures>();
  (*parts)["head"] = painted(42, 42, paintHead);
  (*parts)["body"] = painted(32, 38, paintBody);
  (*parts)["limb"] = painted(14, 30, paintLimb);
  return make<Armature>(Skeleton::from(parseJson(gingerbreadData)), parts);
}

}  // namespace rt::pictures
