#include "runtime/gallery/Gallery.h"

#include <algorithm>
#include <cmath>

#include "runtime/stage/DepthContainer.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/RenderTexture.h"
#include "runtime/stage/Shape.h"
#include "runtime/stage/SizedImage.h"

namespace rt {
namespace {

constexpr uint32_t cream = 0xFFF4DF, berry = 0x84253F, red = 0xE8413C, green = 0x46B03A, blue = 0x2A7FE0,
                   gold = 0xF9C02B;

// A picture from a rule: red, green, blue and alpha from 0 to 1 for each pixel.
struct Ink {
  double red, green, blue, alpha;
};
template <class Rule>
Bitmap bitmapOf(int width, int height, const Rule& rule) {
  Bitmap bitmap(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Ink ink = rule(x + 0.5, y + 0.5);
      const double parts[] = {ink.red, ink.green, ink.blue, ink.alpha};
      for (int i = 0; i < 4; ++i) {
        bitmap.at(x, y)[i] = static_cast<uint8_t>(std::clamp(parts[i], 0.0, 1.0) * 255 + 0.5);
      }
    }
  }
  return bitmap;
}

template <class Rule>
Ref<Texture> drawn(int width, int height, double scale, const Rule& rule) {
  Ref<Texture> texture = Texture::fromBitmap(bitmapOf(width, height, rule), scale);
  texture->onRestore([=](Texture& lost) { lost.upload(bitmapOf(width, height, rule)); });
  return texture;
}

// A round sweet, lit from the upper left: soft at its edge, drawn at two pixels a point.
Ref<Texture> sweet() {
  return drawn(136, 136, 2, [](double x, double y) {
    const double distance = std::hypot(x - 68, y - 68), light = std::hypot(x - 48, y - 44) / 90;
    const double rim = std::clamp((distance - 52) / 3, 0.0, 1.0),
                 gloss = std::clamp(1.3 - std::hypot(x - 48, y - 40) / 12, 0.0, 0.8);
    const double shade = (1 - light * 0.55) * (1 - rim * 0.35);
    return Ink{shade + gloss, shade * 0.35 + gloss, shade * 0.4 + gloss, std::clamp(60 - distance, 0.0, 1.0)};
  });
}

// Single pixels, to see whether they stay sharp.
Ref<Texture> chequers() {
  return drawn(48, 48, 1, [](double x, double y) {
    const bool isDark = (static_cast<int>(x) + static_cast<int>(y)) % 2 == 0;
    const bool isRim = x < 2 || y < 2 || x > 46 || y > 46;
    return isRim ? Ink{0.9, 0.2, 0.2, 1} : isDark ? Ink{0.1, 0.1, 0.2, 1} : Ink{1, 1, 1, 1};
  });
}

// A panel with round corners of 12 and a rim of 4.
Ref<Texture> panel() {
  return drawn(80, 80, 2, [](double x, double y) {
    const double dx = std::max(0.0, std::abs(x - 40) - 16), dy = std::max(0.0, std::abs(y - 40) - 16);
    const double distance = std::hypot(dx, dy);
    const double rim = std::clamp(distance - 15.5, 0.0, 1.0);
    return Ink{1 - 0.29 * rim, 0.96 - 0.57 * rim, 0.87 - 0.71 * rim, std::clamp(24 - distance, 0.0, 1.0)};
  });
}

// Opaque in the middle, gone at the rim.
Ref<Texture> glow() {
  return drawn(64, 64, 1, [](double x, double y) {
    return Ink{1, 1, 1, std::clamp(1.25 - std::hypot(x - 32, y - 32) / 26, 0.0, 1.0)};
  });
}

Ref<Texture> rainbow() {
  return drawn(64, 64, 1, [](double x, double y) {
    const auto wave = [&](double shift) { return 0.5 + 0.5 * std::cos((x / 64 + shift) * 2 * M_PI); };
    const double light = 1 - y / 110;
    return Ink{wave(0) * light, wave(-1 / 3.0) * light, wave(1 / 3.0) * light, 1};
  });
}

// Puts objects side by side on a row.
class Row {
 public:
  Row(Container& page, double y, double height) : _page(page), _y(y), _height(height) {}

  template <class T>
  T& add(const char* name, Ref<T> object, double room) {
    object->setName(name);
    const Rect box = object->bounds();
    object->setPosition(object->x() - box.x + _x + (room - box.width) / 2,
                        object->y() - box.y + _y + (_height - box.height) / 2);
    _x += room;
    _page.addChild(object);
    return *object;
  }

 private:
  Container& _page;
  double _x = 10, _y, _height;
};

Ref<Container> boxed(Ref<DisplayObject> content) {
  Ref<Container> box = make<Container>();
  box->addChild(std::move(content));
  return box;
}

Ref<Image> image(const Ref<Texture>& texture, double size = 0) {
  Ref<Image> made = make<Image>(texture);
  if (size > 0) made->setOwnSize(size, size);
  return made;
}

void addPictures(Row row) {
  const Ref<Texture> pixels = chequers(), round = sweet();
  row.add("sharp", image(pixels), 80);
  row.add("turned", image(pixels), 80).setRotation(0.3);
  Ref<Image> squares = image(pixels, 96);
  squares->setSmooth(false);
  Image& cut = row.add("squares", squares, 110);
  for (int i = 0; i < 4; ++i) cut.setCorner(i, {i % 2 * 0.25, i / 2 * 0.25});
  row.add("sweet", image(round), 80);
  row.add("tinted", image(round), 80).setColor(0x60C0FF);
  Ref<Image> mirrored = image(round);
  mirrored->setWidth(-68);
  row.add("mirrored", mirrored, 80);
  row.add("faint", image(round), 80).setAlpha(0.4);
}

void addBlends(Row row) {
  const Ref<Texture> under = rainbow(), over = glow();
  const std::pair<const char*, BlendMode> modes[] = {
      {"normal", BlendMode::normal}, {"none", BlendMode::none},         {"add", BlendMode::add},
      {"screen", BlendMode::screen}, {"multiply", BlendMode::multiply}, {"erase", BlendMode::erase}};
  for (const auto& [name, mode] : modes) {
    Ref<Container> pair = make<Container>();
    pair->addChild(image(under, 88));
    Ref<Image> top = image(over, 88);
    top->setColor(0xFF9040);
    top->setBlendMode(mode);
    pair->addChild(top);
    row.add(name, pair, 103);
  }
}

void addClips(Row row) {
  const Ref<Texture> colors = rainbow(), soft = glow();
  const auto clipped = [&](const Rect& clip, double turn) {
    Ref<Container> box = boxed(image(colors, 88));
    box->setClip(clip);
    box->setRotation(turn);
    return box;
  };
  row.add("clip", clipped({14, 10, 60, 50}, 0), 88);
  row.add("clipTurned", clipped({14, 10, 60, 50}, 0.4), 88);
  row.add("clipUpward", clipped({0, 88, 88, -44}, 0), 88);
  Ref<Container> outer = boxed(clipped({14, 10, 60, 60}, 0.785));
  outer->setClip({-22, 20, 44, 70});
  row.add("clipNested", outer, 88);

  Ref<Container> masked = boxed(image(colors, 88));
  Ref<Image> mask = image(soft, 88);
  masked->setMask(mask);
  row.add("mask", masked, 88);
  Ref<Container> slid = boxed(image(colors, 88));
  Ref<Image> bar = image(Texture::fromColor(88, 30, 0xFFFFFF));
  bar->setPosition(20, 0);
  bar->setRotation(0.6);
  slid->setMask(bar);
  row.add("maskTurned", slid, 88);
  Ref<Container> both = boxed(image(colors, 88));
  both->addChild(image(sweet(), 88));
  both->setMask(mask);
  row.add("maskGroup", both, 88);
}

void addFilters(Row row) {
  const Ref<Texture> colors = rainbow();
  const auto filtered = [&](void (ColorFilter::*change)(double), double value) {
    Ref<ColorFilter> filter = make<ColorFilter>();
    (filter.get()->*change)(value);
    Ref<Image> made = image(colors, 80);
    made->setFilter(filter);
    return made;
  };
  row.add("plain", image(colors, 80), 88);
  row.add("grey", filtered(&ColorFilter::setSaturation, -1), 88);
  row.add("hue", filtered(&ColorFilter::setHue, 0.5), 88);
  row.add("bright", filtered(&ColorFilter::setBrightness, 0.4), 88);
  row.add("dark", filtered(&ColorFilter::setBrightness, -0.4), 88);
  row.add("contrast", filtered(&ColorFilter::setContrast, 0.8), 88);
  row.add("flat", filtered(&ColorFilter::setContrast, -0.7), 88);
}

void addSizes(Row row) {
  const Ref<Texture> texture = panel();
  const Ref<SlicedTexture> nine = SlicedTexture::nine(texture, {15, 15, 10, 10});
  const auto sized = [](Ref<SizedImage> made, double width, double height) {
    made->setOwnSize(width, height);
    return made;
  };
  row.add("nineSlices", sized(make<SlicedImage>(nine), 150, 80), 165);
  row.add("nineTight", sized(make<SlicedImage>(nine), 20, 80), 35);
  row.add("threeAcross", sized(make<SlicedImage>(SlicedTexture::three(texture, 15, 10)), 130, 40), 145);
  row.add("threeDown", sized(make<SlicedImage>(SlicedTexture::three(texture, 15, 10, true)), 40, 84), 55);
  row.add("threeTight", sized(make<SlicedImage>(SlicedTexture::three(texture, 50, 50)), 60, 60), 75);
  row.add("tiles", sized(make<TiledImage>(sweet()), 130, 80), 140);
}

void addShapes(Row row) {
  row.add("disc", Shape::disc(38, red), 86);
  row.add("ring", Shape::circle(34, 6, gold), 86);
  Ref<Shape> card = make<Shape>(110.0, 70.0, 18.0);
  card->setFill(cream);
  card->setLine(5, 0xB5642A);
  row.add("card", card, 130);
  Ref<Quad> turned = make<Quad>(60.0, 60.0, green);
  turned->setRotation(0.35);
  row.add("quadTurned", turned, 92);
  Ref<DepthContainer> deep = make<DepthContainer>();
  deep->addChild(image(rainbow(), 76));
  deep->setRotationY(1.0);
  row.add("deep", deep, 60);
  Ref<Container> heap = make<Container>();
  for (int i = 0; i < 5; ++i) {
    Ref<Shape> dot = Shape::disc(22, i % 2 ? blue : gold);
    dot->setPosition(i * 22, i % 2 * 22);
    heap->addChild(dot);
  }
  heap->flatten();
  row.add("flattened", heap, 150);
}

void addDrawnTextures(Row row) {
  // What dims the stage around a thing that should be touched.
  Ref<RenderTexture> dimmed = make<RenderTexture>(200.0, 84.0, 2.0);
  dimmed->paint([](RenderTexture& texture) {
    Ref<Quad> dark = make<Quad>(200.0, 84.0, 0);
    dark->setAlpha(0.65);
    texture.draw(*dark);
    texture.draw(*Shape::disc(30, 0xFFFFFF), {1, 0, 0, 1, 50, 42}, 1, BlendMode::erase);
    texture.draw(*make<Shape>(80.0, 40.0, 10.0), {0.98, 0.17, -0.17, 0.98, 110, 16}, 1, BlendMode::erase);
  });
  Ref<Container> scene = boxed(image(rainbow()));
  scene->child("")->setWidth(200);
  scene->child("")->setHeight(84);
  scene->addChild(image(dimmed));
  row.add("holes", scene, 215);

  // A stroke of many dabs.
  Ref<RenderTexture> stroke = make<RenderTexture>(180.0, 84.0, 2.0);
  stroke->paint([dab = image(sweet(), 30)](RenderTexture& texture) {
    for (int i = 0; i <= 20; ++i) {
      dab->setPosition(1 + i * 7.4, 27 + 24 * std::sin(i * 0.4));
      texture.draw(*dab);
    }
  });
  row.add("stroke", image(stroke), 195);
}

}  // namespace

Ref<Container> gallery() {
  Ref<Container> page = make<Container>();
  page->addChild(make<Quad>(640.0, 960.0, berry));
  addPictures(Row(*page, 10, 110));
  addBlends(Row(*page, 130, 100));
  addClips(Row(*page, 240, 110));
  addFilters(Row(*page, 360, 90));
  addSizes(Row(*page, 460, 100));
  addShapes(Row(*page, 570, 100));
  addDrawnTextures(Row(*page, 680, 100));
  return page;
}

}  // namespace rt
