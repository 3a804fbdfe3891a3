/*
 * Draws real pictures through a Window and compares single pixels, the number of batches or the
 * areas that were redrawn. The fixture binds a Clock, a Stage and a Window of 640 by 960 together,
 * and a test adds what it needs to the stage. window->draw() brings the window up to date and
 * tells whether there was anything to do, while window->shot() returns the picture to look at.
 * Several tests take the graphics context away in between, after which the same picture has to
 * come back. The rest checks which picture files are decoded or refused, and how the window passes
 * on events.
 */
#include <SDL.h>
#include <SDL_image.h>
#include <gtest/gtest.h>

#include <fstream>
#include <iomanip>

#include "runtime/core/Log.h"
#include "runtime/gallery/Gallery.h"
#include "runtime/render/Graphics.h"
#include "runtime/render/Page.h"
#include "runtime/render/TextureAtlas.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/RenderTexture.h"
#include "runtime/stage/Shape.h"
#include "runtime/stage/SizedImage.h"
#include "runtime/system/window/Window.h"
#include "support/Pixels.h"

using namespace rt;

namespace {

// The members build on each other from top to bottom: the stage takes the clock and the window
// takes the stage.
struct DrawingTest : testing::Test {
  Clock clock;
  Ref<Stage> stage = make<Stage>(clock);
  Ref<Window> window = make<Window>(*stage, Window::Settings{"test", 640, 960, false});
};

// The largest difference in any one of red, green and blue, so 0xFF9040 and 0xFF9046 are 6 apart.
// The top byte is ignored.
int difference(uint32_t a, uint32_t b) {
  int most = 0;
  for (const int shift : {0, 8, 16}) {
    most = std::max(most, std::abs(static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255)));
  }
  return most;
}

constexpr uint32_t ground = 0x3A1A45, cream = 0xFFF5DE, wood = 0xB56329, teal = 0x008888, sweet = 0xCE4853;

// Places are in the object's own space.
const struct {
  // The name under which the page finds the object.
  const char* name;
  double x, y;
  uint32_t color;
  // How far a single channel may be off; 0 asks for exactly this colour.
  int tolerance = 6;
} pixels[] = {
    {"squares", 15, 15, 0x1A1A33, 0},
    {"squares", 21, 15, 0xFFFFFF, 0},
    {"turned", -2, 24, ground, 0},
    {"turned", 1.2, 24, 0xE63333, 30},
    {"sweet", 34, 34, sweet},
    {"tinted", 34, 34, 0x4E3653},
    {"mirrored", 24, 20, 0xFFFFFF},
    {"faint", 34, 34, 0x752C4B},
    {"normal", 44, 44, 0xFF9040},
    {"none", 44, 44, 0xFF9040},
    {"none", 3, 3, 0x000000, 0},
    {"add", 44, 44, 0xFFFFC8},
    {"screen", 44, 44, 0xFFCBA6},
    {"multiply", 44, 44, 0x004D22},
    {"erase", 44, 44, 0x000000},
    {"clip", 44, 30, 0x009999},
    {"clip", 44, 70, ground, 0},
    {"clipTurned", 44, 30, 0x009999},
    {"clipTurned", 44, 70, ground, 0},
    {"clipTurned", 5, 30, ground, 0},
    {"clipUpward", 44, 80, 0x005A5A},
    {"clipUpward", 44, 30, ground, 0},
    {"clipNested", 0, 50, 0x12BA58, 12},
    {"clipNested", 30, 50, ground, 0},
    {"clipNested", -20, 25, ground, 0},
    {"mask", 44, 44, teal, 8},
    {"mask", 70.8, 44, 0x5A0D6A, 12},
    {"mask", 2, 2, ground, 0},
    {"maskTurned", 47.8, 37.2, 0x0478A5, 12},
    {"maskTurned", 10, 60, ground, 0},
    // The sweet hides the stripes behind it, also where both fade.
    {"maskGroup", 70.8, 44, 0x672740, 12},
    {"plain", 40, 40, teal},
    {"grey", 40, 40, 0x5F5F5F},
    {"hue", 40, 40, 0x7633FF, 8},
    {"bright", 40, 40, 0x66EEEE},
    {"dark", 40, 40, 0x002222},
    {"contrast", 40, 40, 0x008E8E, 8},
    {"flat", 40, 40, 0x598282},
    {"nineSlices", 75, 40, cream, 2},
    {"nineSlices", 2, 40, wood, 2},
    {"nineSlices", 75, 78, wood, 2},
    {"nineSlices", 0.5, 0.5, ground, 2},
    {"nineTight", 10, 40, cream, 2},
    {"threeAcross", 65, 20, cream, 2},
    {"threeAcross", 128, 20, wood, 2},
    {"threeDown", 20, 42, cream, 2},
    {"threeTight", 30, 30, cream, 2},
    {"tiles", 102, 34, sweet},
    {"disc", 36, 0, 0xE8413C, 0},
    {"disc", 40, 0, ground, 0},
    {"ring", 0, 0, ground, 0},
    {"ring", 34, 0, 0xF9C02B, 1},
    {"card", 55, 35, 0xFFF4DF, 0},
    {"card", 55, 0, 0xB5642A, 1},
    {"card", 1, 1, ground, 0},
    {"quadTurned", 30, 30, 0x46B03A, 0},
    {"quadTurned", -2, 30, ground, 0},
    {"deep", 38, 38, teal, 16},
    {"flattened", 0, 0, 0xF9C02B, 0},
    {"flattened", 22, 22, 0x2A7FE0, 0},
    {"flattened", 22, -10, ground, 0},
    {"holes", 50, 42, 0x5AA90C},
    {"holes", 8, 42, 0x3E1709},
    {"stroke", 164, 65.7, sweet, 12},
    {"stroke", 100, 80, ground, 0},
    // A three, whose pip in the middle is between two others.
    {"sheet", 22, 38, 0x99233F, 4},
    {"sheet", 29, 38, 0xFFF5DE, 4},
    {"frames", 45, 45, 0xFABF2B, 4},
    {"figure", 0, 0, 0xE4503E, 24},
    {"figure", 0, -30, 0xD08A45, 4},
    {"button", 10, 25, cream, 2},
    {"textButton", 8, 30, 0x46B03A, 0},
    {"scroll", 0, 32, 0x12877E, 12},
    {"scroll", -2, 32, 0x241030, 0},
};

void checkPixels(const Container& page, const Bitmap& picture, double scale) {
  for (const auto& each : pixels) {
    // The stage counts in points and the picture in pixels, so at scale 2 a place at 15.2 is
    // looked up in pixel 30.
    const Point place = page.find(each.name)->localToGlobal({each.x, each.y}) * scale;
    const uint32_t found = colorAt(picture, static_cast<int>(place.x), static_cast<int>(place.y));
    EXPECT_LE(difference(found, each.color), each.tolerance)
        << each.name << " at " << each.x << ", " << each.y << " is " << std::hex << std::setfill('0')
        << std::setw(6) << found << " at scale " << scale;
  }
}

// How many pixels in the box are neither ground nor of that colour: around a shape with steps instead of
// smooth edges, none.
int otherPixels(const Bitmap& picture, const Rect& box, uint32_t color) {
  int count = 0;
  // Starting at the whole number below takes in a pixel that the edge of the box only touches.
  for (int y = static_cast<int>(box.y); y < box.bottom(); ++y) {
    for (int x = static_cast<int>(box.x); x < box.right(); ++x) {
      const uint32_t found = colorAt(picture, x, y);
      // A pixel has to be more than 8 away from both colours, so mere rounding isn't counted as an
      // edge.
      count += difference(found, ground) > 8 && difference(found, color) > 8;
    }
  }
  return count;
}

TEST_F(DrawingTest, TheGalleryLooksAsItShould) {
  FrameClock frames;
  Ref<Container> page = gallery(frames);
  stage->addChild(page);
  const Bitmap picture = window->shot();
  checkPixels(*page, picture, 1);

  const Point sharp = page->find("sharp")->localToGlobal({0, 0});
  // Columns of one pixel alternate here, so the least smoothing or a shift by part of a pixel
  // would mix the two colours.
  for (int i = 2; i < 46; ++i) {
    ASSERT_EQ(colorAt(picture, static_cast<int>(sharp.x) + i, static_cast<int>(sharp.y) + 10),
              i % 2 ? 0xFFFFFFu : 0x1A1A33u);
  }
  // The blended pixels along a slanting or round edge are what is counted, and steps would leave
  // none.
  EXPECT_GT(otherPixels(picture, page->find("disc")->bounds(nullptr), 0xE8413C), 150);
  EXPECT_GT(otherPixels(picture, page->find("quadTurned")->bounds(nullptr), 0x46B03A), 150);

  EXPECT_FALSE(window->draw()) << "nothing has changed";
  page->find("disc")->setAlpha(0.99);
  EXPECT_TRUE(window->draw());
  // Put back, since the shots below are compared with the first picture.
  page->find("disc")->setAlpha(1);

  window->loseContext();
  // Whatever the gallery uses must have restored itself at once, without waiting for anybody.
  EXPECT_EQ(Texture::lostCount(), 0);
  EXPECT_EQ(window->shot().pixels, picture.pixels) << "everything comes back after a loss";

  // Twice as many pixels for the same layout, so the same table holds at scale 2.
  window->resize(1280, 1920);
  checkPixels(*page, window->shot(), 2);

  // One second in sixty frames gives the burst time to spread.
  for (int i = 0; i < 60; ++i) frames.advance(1 / 60.0);
  const Point spring = page->find("burst")->localToGlobal({0, 0}) * 2;
  // With the ground as the colour, both conditions in otherPixels are the same and everything that
  // isn't ground counts: here 3000 of the 20000 pixels above the spring.
  EXPECT_GT(otherPixels(window->shot(), {spring.x - 100, spring.y - 100, 200, 100}, ground), 3000);
}

TEST_F(DrawingTest, ADrawnTextureWaitsForWhatItShows) {
  Ref<Texture> art = Texture::fromColor(10, 10, 0xFF0000);
  Ref<RenderTexture> drawn = make<RenderTexture>(10.0, 10.0);
  Ref<Image> image = make<Image>(art);
  int paints = 0;
  // The function runs at once and is kept, to be run again when the texture has to be painted
  // anew.
  drawn->paint([&](RenderTexture& texture) {
    ++paints;
    texture.draw(*image);
  });
  EXPECT_EQ(colorAt(drawn->read(), 5, 5), 0xFF0000u);
  // Covers only the corner up to 3, so one pixel shows the new drawing and the other what was
  // there before.
  drawn->draw(*make<Quad>(3.0, 3.0, 0xFFFFFF));
  EXPECT_EQ(colorAt(drawn->read(), 1, 1), 0xFFFFFFu);
  EXPECT_EQ(colorAt(drawn->read(), 5, 5), 0xFF0000u) << "it keeps what it has";

  // The file is loaded again, which takes its time.
  art->onRestore([](Texture&) {});
  window->loseContext();
  // Only the picture without new content counts as lost. The drawn texture holds back its own
  // painting until that picture is there, so paints stays at 1.
  EXPECT_EQ(Texture::lostCount(), 1);
  EXPECT_EQ(paints, 1);
  Bitmap blue(1, 1);
  blue.pixels = {0, 0, 255, 255};
  // The upload ends the wait and sets off the second painting.
  art->upload(blue);
  EXPECT_EQ(paints, 2);
  EXPECT_EQ(colorAt(drawn->read(), 5, 5), 0x0000FFu);
}

TEST_F(DrawingTest, AtlasPicturesKeepTheirFrames) {
  // Two pixels a point: a red picture of 2 by 1 points, cut out of a frame of 4 by 4, above a green one.
  Bitmap page(8, 8);
  for (int y = 0; y < 8; ++y) {
    // On a little-endian machine the lowest byte comes first, so 0xFF0000FF is red and 0xFF00FF00
    // green, both opaque.
    for (int x = 0; x < 8; ++x) *reinterpret_cast<uint32_t*>(page.at(x, y)) = y < 2 ? 0xFF0000FF : 0xFF00FF00;
  }
  const auto xml = parseXml(R"(<TextureAtlas imagePath="game.png">
    <SubTexture name="Star_2" x="0" y="0" width="4" height="2" frameX="-2" frameY="-4" frameWidth="8" frameHeight="8"/>
    <SubTexture name="star_10" x="0" y="2" width="8" height="6"/>
    <SubTexture name="moon" x="0" y="2" width="8" height="6" clearRim="true"/></TextureAtlas>)");
  Ref<TextureAtlas> atlas = make<TextureAtlas>(Texture::fromBitmap(page, 2), *xml);
  // Case doesn't matter in the question, the names come back in lower case, and they are sorted as
  // text, where "10" stands before "2".
  EXPECT_EQ(atlas->names("STAR"), (std::vector<std::string>{"star_10", "star_2"}));
  EXPECT_EQ(atlas->texture("sun"), nullptr);
  EXPECT_TRUE(atlas->texture("star_10")->isHardEdged());
  EXPECT_FALSE(atlas->texture("moon")->isHardEdged());

  Ref<Image> star = make<Image>(Ref<Texture>(atlas->texture("STAR_2")));
  // The frame counts, 8 pixels at two a point, and not the 2 points of the picture cut out of it.
  EXPECT_EQ(star->bounds().width, 4);
  // Each point of the frame now takes 10, so the red part reaches from 10 to 30 across and from 20
  // to 30 down. The four places tested below lie 2 outside of it, one on each side.
  star->setOwnSize(40, 40);
  stage->addChild(star);
  const auto seen = [&](int x, int y) { return colorAt(window->shot(), x, y); };
  EXPECT_EQ(seen(20, 25), 0xFF0000u);
  for (const auto& [x, y] : {std::pair(8, 25), std::pair(32, 25), std::pair(20, 18), std::pair(20, 32)}) {
    EXPECT_EQ(seen(x, y), 0u) << x << " " << y;
  }
  star->setTexture(atlas->texture("moon"));
  EXPECT_EQ(star->bounds().width, 40) << "a new texture fills the frame";
  EXPECT_EQ(seen(20, 20), 0x00FF00u);
  atlas->dispose();
  EXPECT_EQ(seen(20, 20), 0u) << "a disposed texture draws nothing";
}

TEST_F(DrawingTest, FewCallsForManyPictures) {
  const Ref<Texture> pieces = Texture::fromColor(68, 68, 0xFF0000),
                     digits = Texture::fromColor(20, 20, 0xFFFFFF);
  for (int i = 0; i < 81; ++i) {
    for (const Ref<Texture>& texture : {pieces, digits}) {
      Ref<Image> image = make<Image>(texture);
      // Pieces touch but don't overlap, and each digit lies within its own piece. So no piece
      // comes to lie over an earlier digit, and all pieces can be drawn first.
      image->setPosition(10 + i % 9 * 68, 100 + i / 9 * 68);
      stage->addChild(image);
    }
  }
  const auto calls = [&] {
    // A new painter for each count, so nothing kept from an earlier frame can change the number.
    Painter painter;
    stage->drawFrame(painter);
    return painter.recording().layers[0].batches.size();
  };
  EXPECT_EQ(calls(), 2u) << "one for all pieces, one for all digits";
  EXPECT_EQ(colorAt(window->shot(), 15, 105), 0xFFFFFFu);

  Ref<Image> above = make<Image>(pieces);
  // This piece covers 0 to 68 across and 90 to 158 down, and with that the first digit at 10, 100.
  // Joined to the other pieces it would end up beneath that digit.
  above->setPosition(0, 90);
  stage->addChild(above);
  EXPECT_EQ(calls(), 3u) << "this one hides a digit";
  EXPECT_EQ(colorAt(window->shot(), 15, 105), 0xFF0000u);
}

TEST_F(DrawingTest, WhatRestsIsKept) {
  FrameClock frames;
  stage->addChild(gallery(frames));
  const Ref<Image> here = make<Image>(Texture::fromColor(60, 60, 0xFF0000)),
                   there = make<Image>(Texture::fromColor(30, 30, 0x00FF00));
  here->setAlpha(0.5);
  stage->addChild(here);
  stage->addChild(there);
  // Compares what draw() has left in the window after many partial steps with a shot of the same
  // stage. The window is read first, so taking the shot can't change what is compared.
  const auto drawnIsWhole = [&] {
    window->draw();
    const Bitmap drawn = Graphics::get().read(640, 960), whole = window->shot();
    int most = 0;
    for (size_t i = 0; i < whole.pixels.size(); ++i) {
      most = std::max(most, std::abs(drawn.pixels[i] - whole.pixels[i]));
    }
    EXPECT_LE(most, 2) << "but for rounding";
  };
  // The two cross the page in opposite directions and at fractions of a pixel, so the places they
  // leave and enter don't fall on whole pixels.
  const auto move = [&](int step) {
    here->setPosition(40 + step * 13.3, 60 + step * 21.7);
    there->setPosition(600 - step * 9.1, 900 - step * 30.5);
  };
  // So long that the rest is kept, then once more after each kind of change.
  for (int step = 0; step < 12; ++step) {
    move(step);
    window->draw();
  }
  drawnIsWhole();
  for (int step = 12; step < 24; ++step) {
    // It stays hidden from here on, so later only the other one changes the picture.
    if (step == 18) there->setVisible(false);
    // What was kept is lost with the context and has to be made again while things move.
    if (step == 20) window->loseContext();
    move(step);
    window->draw();
  }
  // Not drawn here, as drawnIsWhole() draws first of all.
  move(24);
  drawnIsWhole();

  for (int step = 0; step < 6; ++step) {
    move(step);
    window->draw();
  }
  here->setPosition(-500, 0);
  // It has just left the window, but the place where it was still has to be redrawn.
  EXPECT_TRUE(window->draw());
  here->setPosition(-700, 0);
  EXPECT_FALSE(window->draw()) << "what moves beyond the border changes nothing";
}

// Whoever reads a picture may make its smaller copies; else they are made in the frame that needs them.
TEST_F(DrawingTest, SmallerCopiesMayComeWithThePicture) {
  // An odd width can't be halved evenly, and stripes of single columns make every difference in
  // the shrinking visible.
  Bitmap stripes(203, 150);
  for (int y = 0; y < stripes.height; ++y) {
    for (int x = 0; x < stripes.width; ++x) {
      const uint8_t pixel[] = {static_cast<uint8_t>(x % 3 * 120), static_cast<uint8_t>(y), 90, 200};
      std::copy_n(pixel, 4, stripes.at(x, y));
    }
  }
  const Ref<Image> plain = make<Image>(Texture::fromBitmap(stripes));
  // Only after the first texture was made, so that one has to do without prepared copies.
  stripes.makeSmaller();
  const Ref<Image> prepared = make<Image>(Texture::fromBitmap(stripes));
  EXPECT_TRUE(prepared->texture()->page()->hasSmaller);
  EXPECT_FALSE(plain->texture()->page()->hasSmaller);
  for (const Ref<Image>& image : {plain, prepared}) {
    // At a fifth the picture is about 40 by 30, so smaller copies are called for.
    image->setScale(0.2);
    stage->addChild(image);
  }
  prepared->setPosition(100, 0);
  const Bitmap shot = window->shot();
  // Two empty places would be equal as well, so something has to be there.
  EXPECT_GT(colorAt(shot, 20, 15), 0u);
  for (int y = 0; y < 30; ++y) {
    for (int x = 0; x < 40; ++x) EXPECT_EQ(colorAt(shot, x, y), colorAt(shot, 100 + x, y)) << x << ", " << y;
  }
}

// Like eyes that close: what comes or goes changes its own place only, wherever it stands among the others.
TEST_F(DrawingTest, ABlinkIsDrawnAlone) {
  std::vector<Ref<Image>> pictures;
  const Ref<Texture> textures[] = {Texture::fromColor(60, 60, 0xFF0000),
                                   Texture::fromColor(40, 90, 0x00FF00)};
  // A fixed start gives the same sequence in each run, so a failure can be repeated. The product
  // may overflow, which is well defined for unsigned numbers.
  uint32_t chance = 7;
  const auto random = [&](int below) {
    chance = chance * 1664525 + 1013904223;
    return static_cast<int>(chance >> 16) % below;
  };
  for (int i = 0; i < 200; ++i) {
    pictures.push_back(make<Image>(textures[i % 7 == 0]));
    pictures.back()->setPosition(random(600), random(900));
    // What lies beneath shines through, so a wrong order or a picture drawn twice changes the
    // colour.
    pictures.back()->setAlpha(0.6);
    stage->addChild(pictures.back());
  }
  Painter painter;
  // The first frame is new as a whole. Only with it behind can the painter tell what has changed
  // since.
  stage->drawFrame(painter);
  for (int step = 0; step < 60; ++step) {
    const int count = 1 + step % 3;
    for (int i = 0; i < count; ++i) {
      Image& picture = *pictures[static_cast<size_t>(random(200))];
      picture.setVisible(!picture.isVisible());
      if (step % 5 == 0) pictures[static_cast<size_t>(random(200))]->setX(random(600));
    }
    stage->drawFrame(painter);
    int64_t area = 0;
    for (const Recording::Box& box : painter.changed()) area += box.area();
    // At most three pictures come or go and three more move, each with an old and a new place:
    // nine boxes of 3600 are 32400. The bound of 42000 leaves room for rounding, but is far below
    // the 614400 pixels of the window.
    EXPECT_LT(area, 6 * 70 * 100) << step;
    window->draw();
    const Bitmap drawn = Graphics::get().read(640, 960), whole = window->shot();
    int most = 0;
    for (size_t i = 0; i < whole.pixels.size(); ++i)
      most = std::max(most, std::abs(drawn.pixels[i] - whole.pixels[i]));
    ASSERT_LE(most, 1) << step;
  }
}

TEST_F(DrawingTest, OddSizesNeverFail) {
  const Ref<Texture> texture = Texture::fromColor(10, 10, 0xFFFFFF);
  // An empty middle, one that sticks out of the texture of 10 by 10, one without width, and one
  // that begins where the texture ends.
  const Rect centres[] = {{0, 0, 0, 0}, {12, -4, 30, 2}, {5, 5, 0, 20}, {10, 10, 10, 10}};
  for (const Rect& centre : centres) {
    stage->addChild(make<SlicedImage>(SlicedTexture::nine(texture, centre)));
  }
  for (const double first : {0.0, 7.0, 40.0}) {
    stage->addChild(make<SlicedImage>(SlicedTexture::three(texture, first, 9, first > 0)));
  }
  stage->addChild(make<TiledImage>(Texture::fromColor(0.01, 0.01, 0xFFFFFF)));
  stage->addChild(make<Shape>(0.0, -5.0, 3.0));
  // A render texture without size has to report a width of 0; the image that stands in here has no
  // texture at all.
  stage->addChild(make<RenderTexture>(0.0, 0.0)->width() == 0 ? make<Image>() : nullptr);
  // The ordinary size comes last, so an object that was set to 0 or to a negative width must find
  // its way back for the white pixel at the end.
  for (const double size : {0.0, 1e9, -30.0, 3.0}) {
    for (int i = 0; i < stage->childCount(); ++i) {
      stage->childAt(i)->setWidth(size);
      stage->childAt(i)->setHeight(size);
    }
    window->draw();
  }
  EXPECT_EQ(colorAt(window->shot(), 1, 1), 0xFFFFFFu);
}

TEST(Bitmap, DecodesWhatShips) {
  Bitmap drawn(2, 1);
  // The second pixel is half clear but has its full blue, so the comparison also shows that
  // decoding doesn't multiply the colours by alpha.
  drawn.pixels = {255, 0, 0, 255, 0, 0, 255, 128};
  EXPECT_EQ(Bitmap::decode(drawn.png()).pixels, drawn.pixels);

  constexpr char webp[] =
      "RIFF\x20\0\0\0WEBPVP8L\x13\0\0\0\x2f\x01\0\0\x10\x0f\x10\xfb\x3f\xff\x0f\xfc\x8f\x0a\x15\x88\xe8\x7f"
      "\0";
  // The length is given because of the zeros inside, and sizeof counts the one that ends the
  // literal as the last byte.
  EXPECT_EQ(Bitmap::decode({webp, sizeof webp}).pixels, drawn.pixels);

  std::string jpeg(4000, '\0');
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_FillRect(surface, nullptr, SDL_MapRGBA(surface->format, 200, 100, 50, 255));
  // The 1 lets SDL_image close the memory stream itself. The buffer keeps its 4000 bytes, so zeros
  // follow the end of the picture.
  ASSERT_EQ(IMG_SaveJPG_RW(surface, SDL_RWFromMem(jpeg.data(), 4000), 1, 95), 0);
  SDL_FreeSurface(surface);
  const Bitmap read = Bitmap::decode(jpeg);
  ASSERT_EQ(read.width, 8);
  EXPECT_LE(difference(colorAt(read, 4, 4), 0xC86432), 4);

  // Each scan goes through the whole picture again.
  std::string slow = jpeg;
  const size_t scan = slow.find("\xFF\xDA");
  // 2000 additional scans of 13 bytes add only 26000 bytes, but each costs a pass over the
  // picture, so the decoder has to give up by their number and not by the size of the file.
  for (int i = 0; i < 2000; ++i) slow.insert(scan, std::string("\xFF\xDA\0\x08\1\1\0\0\x3F\0\x12\xFF\0", 13));

  // A PNG that claims to be huge, one that breaks off within its first chunks, and their like.
  const std::string png = drawn.png();
  std::string huge = png, hugeWebp(webp, sizeof webp), hugeJpeg = jpeg;
  // Width and height become 0x7530, which is 30000 each. That would be 3.6 billion bytes, so the
  // claim has to be refused before memory is taken for it.
  huge.replace(16, 8, std::string("\0\0\x75\x30\0\0\x75\x30", 8));
  hugeWebp.replace(21, 4, "\xFF\xFF\xFF\x0F");
  // Behind the marker come two bytes of length and one of precision, then height and width, which
  // both become 65535.
  const size_t size = hugeJpeg.find("\xFF\xC0") + 5;
  hugeJpeg.replace(size, 4, "\xFF\xFF\xFF\xFF");
  for (const std::string& bytes :
       {std::string(), std::string("no picture at all"), huge, hugeWebp, hugeJpeg, slow, png.substr(0, 40),
        png.substr(0, 20), png.substr(0, png.size() - 12), std::string(webp, 30), jpeg.substr(0, 30),
        std::string("RIFF"), std::string(webp, 13)}) {
    std::string fault;
    EXPECT_TRUE(Bitmap::decode(bytes, &fault).isEmpty());
    EXPECT_NE(fault, "");
  }
}

// Nothing but the context itself frees what lies on it.
TEST_F(DrawingTest, ADeviceResetLeavesNothingBehind) {
  // The second number in statm counts the pages in memory. Taken as 4096 bytes each and shifted by
  // 20, they become megabytes.
  const auto memory = [] {
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * 4096 >> 20;
  };
  Bitmap large(2048, 2048);
  large.isMultiplied = true;
  const Ref<Texture> texture = Texture::fromBitmap(large);
  // Each reset calls this once more, with another 16 megabytes of pixels.
  texture->onRestore([&](Texture& lost) { lost.upload(large); });
  stage->addChild(make<Image>(texture));
  size_t before = 0;
  for (int i = 0; i < 6; ++i) {
    // The first two resets may still fill caches that stay. Four more follow, and if each left its
    // 16 megabytes behind, the 64 would exceed the 60 allowed.
    if (i == 2) before = memory();
    SDL_Event event{};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
    window->poll();
    window->draw();
  }
  EXPECT_LT(memory(), before + 60) << "megabytes";
}

TEST_F(DrawingTest, AnEmptyStageIsDrawnOnce) {
  window->draw();
  EXPECT_FALSE(window->draw());
}

TEST_F(DrawingTest, TheWindowHandsOnWhatHappens) {
  std::string heard;
  struct : Object {
  } listener;
  for (const char* event : {"activate", "deactivate", "exiting"}) {
    // The name is captured by value, since the loop variable is gone by the time the event comes.
    window->on(event, listener, [&, event](Event&) { heard += std::string(event) + " "; });
  }
  stage->on("resize", listener,
            [&](Event& event) { heard += "resize" + toText(event.data()["width"]) + " "; });
  stage->on("touch", listener, [&](Event& event) {
    const Touch* touch = Touch::on(event, *stage);
    heard += "touch" + numberText(touch->position().x) + " ";
  });
  EXPECT_TRUE(window->poll());
  window->resize(960, 640);
  EXPECT_TRUE(window->poll());
  EXPECT_TRUE(window->isActive());

  const auto mouse = [](uint32_t type, int x) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
      // The button has to be given as held, for a motion without it is no drag.
      event.motion.state = SDL_BUTTON_LMASK, event.motion.x = x;
    } else {
      event.button.button = SDL_BUTTON_LEFT, event.button.x = x;
    }
    SDL_PushEvent(&event);
  };
  mouse(SDL_MOUSEBUTTONDOWN, 10);
  // Three motions wait for the same poll, and only the last is handed on: the text at the end has
  // touch40, but neither 20 nor 30.
  for (const int x : {20, 30, 40}) mouse(SDL_MOUSEMOTION, x);
  mouse(SDL_MOUSEBUTTONUP, 50);
  EXPECT_TRUE(window->poll());
  window->setActive(false);
  window->setActive(true);

  // While this listener refuses the key, Back doesn't close the window and poll() goes on
  // returning true.
  const auto refusal = stage->on("keyDown", listener, [&](Event& event) {
    auto& key = static_cast<KeyEvent&>(event);
    if (key.key() == "Back") key.preventDefault();
  });
  window->press("Back");
  EXPECT_TRUE(window->poll());
  stage->off("keyDown", listener, refusal);
  // Refusing the closing event keeps the window open even when the system asks to quit.
  const auto stay = window->on("closing", listener, [&](Event& event) {
    heard += "closing ";
    static_cast<ClosingEvent&>(event).preventDefault();
  });
  SDL_Event quit{.type = SDL_QUIT};
  SDL_PushEvent(&quit);
  EXPECT_TRUE(window->poll());
  window->off("closing", listener, stay);
  // Nobody refuses any more, so this closes the window. A further poll() still returns false, but
  // "exiting" is told only once.
  window->press("Back");
  EXPECT_FALSE(window->poll());
  EXPECT_FALSE(window->poll());
  EXPECT_EQ(heard, "resize960 touch10 touch40 touch50 deactivate activate closing exiting ");
}

// In a process of its own, since a display that once was found stays open.
TEST(WindowDeathTest, SaysWhatIsMissing) {
  // This style starts the test program anew for the child instead of only forking it, and it has
  // to be set before EXPECT_EXIT.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto open = [] {
    SDL_setenv("SDL_VIDEODRIVER", "nosuch", 1);
    try {
      Clock clock;
      make<Window>(*make<Stage>(clock), Window::Settings());
    } catch (const std::runtime_error& error) {
      // EXPECT_EXIT looks for its text in what the child writes to stderr, so the message has to
      // go there before the exit.
      std::fprintf(stderr, "%s", error.what());
      // A code of its own tells this way out from others. Should the window open after all, open()
      // returns and the test fails.
      std::exit(3);
    }
  };
  EXPECT_EXIT(open(), testing::ExitedWithCode(3), "there is no display");
}

}  // namespace
