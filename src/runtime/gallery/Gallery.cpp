/*
 * Builds a page of labelled rows, filling it from top to bottom with sample display objects and
 * handing the moving ones to the caller's frame clock. A table deals out rows, and a row shrinks
 * what it is given to fit its room, centres it and moves on to the right. The add functions make
 * the samples, mostly from generated pictures, and name them through the row. Positions are in
 * page units of 640 by 960. Once the page is on a stage, it scales and centres itself, and does so
 * again at every resize.
 */
#include "runtime/gallery/Gallery.h"

#include <algorithm>
#include <cmath>

#include "runtime/controls/CheckBox.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/controls/TextButton.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/gallery/Pictures.h"
#include "runtime/stage/DepthContainer.h"
#include "runtime/stage/MovieClip.h"
#include "runtime/stage/RenderTexture.h"
#include "runtime/stage/Shape.h"
#include "runtime/stage/SizedImage.h"
#include "runtime/stage/Stage.h"
#include "runtime/text/Fonts.h"

namespace rt {
namespace {

constexpr uint32_t night = 0x3A1A45, cream = 0xFFF4DF, berry = 0x84253F, wood = 0xB5642A, red = 0xE8413C,
                   green = 0x46B03A, blue = 0x2A7FE0, gold = 0xF9C02B;
// The layout is counted by hand against these. The table begins at 92, its eleven rows are 746
// high together and add a gap of 10 each, so it ends at 948 of the 960.
constexpr double pageWidth = 640, pageHeight = 960;

// The text comes out bold; callers that want it plain switch that off afterwards.
Ref<TextField> text(const std::string& words, double width, double height, double size,
                    uint32_t color = cream) {
  return make<TextField>(width, height, words, "", size, color, true);
}

// Puts objects side by side on a row, each in the middle of its room and no larger than that.
class Row {
 public:
  // Nothing checks that the rooms of a row fit the page. They begin at 100 and add up to 528 at
  // most, so they end at 628 of 640.
  Row(Container& page, double y, double height) : _page(page), _y(y), _height(height) {}

  // The object goes into a holder that takes the scale and position, so its own transform stays
  // free. A change made through the returned reference, such as a rotation, comes after the
  // measuring and leaves the holder as it is.
  template <class T>
  T& add(const char* name, Ref<T> object, double room) {
    object->setName(name);
    const Rect box = object->bounds();
    // Shrinks but never enlarges, and keeps 4 points of the room free. An 88 by 88 picture in a
    // room of 75 on a row 74 high gets min(1, 71/88, 74/88), about 0.81. Empty bounds keep scale
    // 1, as there is no size to divide by.
    const double scale = box.isEmpty() ? 1 : std::min({1.0, (room - 4) / box.width, _height / box.height});
    Ref<Container> place = make<Container>();
    place->setScale(scale);
    // The centre of the bounds counts, not the origin, so objects that are drawn around their
    // origin, or to the left of it, are centred as well.
    place->setPosition(std::round(_x + room / 2 - box.centre().x * scale),
                       std::round(_y + _height / 2 - box.centre().y * scale));
    place->addChild(object);
    _page.addChild(place);
    _x += room;
    return *object;
  }

 private:
  Container& _page;
  double _x = 100, _y, _height;
};

// Rows below each other, named at the left and parted by thin lines.
class Table {
 public:
  Table(Container& page, double y) : _page(page), _y(y) {}

  // Each call moves the table down, so the order of calls is the order on the page. The first row,
  // 34 high, has its line at 92, its content from 97 to 131, and the next line at 136.
  Row row(const char* title, double height) {
    Ref<Quad> line = make<Quad>(pageWidth - 32, 1.0, cream);
    line->setPosition(16, _y);
    line->setAlpha(0.15);
    _page.addChild(line);
    Ref<TextField> label = text(title, 88, height, 14, 0xE9B7A6);
    label->setHAlign("left");
    label->setPosition(16, _y + gap / 2);
    _page.addChild(label);
    const Row row(_page, _y + gap / 2, height);
    _y += height + gap;
    return row;
  }

 private:
  static constexpr double gap = 10;
  Container& _page;
  double _y;
};

// The container carries a clip, a mask or further children, while the content keeps its own
// settings.
Ref<Container> boxed(Ref<DisplayObject> content) {
  Ref<Container> box = make<Container>();
  box->addChild(std::move(content));
  return box;
}

// Size 0 leaves the picture as large as its texture; anything above makes it a square of that many
// points.
Ref<Image> image(const Ref<Texture>& texture, double size = 0) {
  Ref<Image> made = make<Image>(texture);
  if (size > 0) made->setOwnSize(size, size);
  return made;
}

void addPictures(Row row) {
  const Ref<Texture> pixels = pictures::chequers(), round = pictures::sweet();
  row.add("sharp", image(pixels), 60);
  row.add("turned", image(pixels), 74).setRotation(0.3);
  // Smoothing is off and the corners take a quarter of the texture each way, so 12 by 12 of its 48
  // by 48 pixels fill 72 points: 6 points a pixel, with hard edges.
  Ref<Image> squares = image(pixels, 72);
  squares->setSmooth(false);
  Image& cut = row.add("squares", squares, 86);
  // Corners count left to right, then down: 0 is (0, 0), 1 is (0.25, 0), 2 is (0, 0.25) and 3 is
  // (0.25, 0.25).
  for (int i = 0; i < 4; ++i) cut.setCorner(i, {i % 2 * 0.25, i / 2 * 0.25});
  row.add("sweet", image(round), 77);
  row.add("tinted", image(round), 77).setColor(0x60C0FF);
  Ref<Image> mirrored = image(round);
  // The texture is 136 pixels at two a point, so -68 flips it at its natural size. This comes
  // before `add`, so that the row measures the flipped picture.
  mirrored->setWidth(-68);
  row.add("mirrored", mirrored, 77);
  row.add("faint", image(round), 77).setAlpha(0.4);
}

void addBlends(Row row) {
  // The lower picture is opaque everywhere and the upper one fades out from its middle, so each
  // pair shows its blend mode at every strength.
  const Ref<Texture> under = pictures::rainbow(), over = pictures::glow();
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
    row.add(name, pair, 88);
  }
}

void addClips(Row row) {
  const Ref<Texture> colors = pictures::rainbow(), soft = pictures::glow();
  // Clip and rotation sit on the same container, so the clip is given in coordinates that turn
  // with it.
  const auto clipped = [&](const Rect& clip, double turn) {
    Ref<Container> box = boxed(image(colors, 88));
    box->setClip(clip);
    box->setRotation(turn);
    return box;
  };
  row.add("clip", clipped({14, 10, 60, 50}, 0), 75);
  row.add("clipTurned", clipped({14, 10, 60, 50}, 0.4), 75);
  // The negative height runs upward from y 88 to 44, which is the lower half of the 88-point
  // picture.
  row.add("clipUpward", clipped({0, 88, 88, -44}, 0), 75);
  // Turned by about 45 degrees, the inner clip is a diamond from x -40 to 45 and y 17 to 102. The
  // straight outer clip then cuts it to x -22 to 22 and y 20 to 90, so all four tips are lost.
  Ref<Container> outer = boxed(clipped({14, 10, 60, 60}, 0.785));
  outer->setClip({-22, 20, 44, 70});
  row.add("clipNested", outer, 75);

  Ref<Container> masked = boxed(image(colors, 88));
  // The same mask object serves "maskGroup" below, where it covers two children at once.
  Ref<Image> mask = image(soft, 88);
  masked->setMask(mask);
  row.add("mask", masked, 75);
  Ref<Container> slid = boxed(image(colors, 88));
  Ref<Image> bar = image(Texture::fromColor(88, 30, 0xFFFFFF));
  // The mask has a position and a rotation of its own, apart from those of the container that it
  // masks.
  bar->setPosition(20, 0);
  bar->setRotation(0.6);
  slid->setMask(bar);
  row.add("maskTurned", slid, 75);
  Ref<Container> both = boxed(image(colors, 88));
  both->addChild(image(pictures::sweet(), 88));
  both->setMask(mask);
  row.add("maskGroup", both, 75);
}

void addFilters(Row row) {
  const Ref<Texture> colors = pictures::rainbow();
  // Takes the setter as a member pointer, so every sample gets a fresh filter with a single
  // setting changed.
  const auto filtered = [&](void (ColorFilter::*change)(double), double value) {
    Ref<ColorFilter> filter = make<ColorFilter>();
    (filter.get()->*change)(value);
    Ref<Image> made = image(colors, 80);
    made->setFilter(filter);
    return made;
  };
  row.add("plain", image(colors, 80), 75);
  row.add("grey", filtered(&ColorFilter::setSaturation, -1), 75);
  row.add("hue", filtered(&ColorFilter::setHue, 0.5), 75);
  row.add("bright", filtered(&ColorFilter::setBrightness, 0.4), 75);
  row.add("dark", filtered(&ColorFilter::setBrightness, -0.4), 75);
  row.add("contrast", filtered(&ColorFilter::setContrast, 0.8), 75);
  row.add("flat", filtered(&ColorFilter::setContrast, -0.7), 75);
}

void addSizes(Row row) {
  const Ref<Texture> texture = pictures::panel();
  // The panel is 40 points wide and high, so cuts at 15 with a middle of 10 leave 15 on the far
  // sides. Its rounded corners take 12 points and stay whole inside the corner slices.
  const Ref<SlicedTexture> nine = SlicedTexture::nine(texture, {15, 15, 10, 10});
  const auto sized = [](Ref<SizedImage> made, double width, double height) {
    made->setOwnSize(width, height);
    return made;
  };
  row.add("nineSlices", sized(make<SlicedImage>(nine), 150, 80), 140);
  // Narrower than the two 15-point borders together, which need 30.
  row.add("nineTight", sized(make<SlicedImage>(nine), 20, 80), 32);
  row.add("threeAcross", sized(make<SlicedImage>(SlicedTexture::three(texture, 15, 10)), 130, 40), 122);
  row.add("threeDown", sized(make<SlicedImage>(SlicedTexture::three(texture, 15, 10, true)), 40, 84), 50);
  row.add("threeTight", sized(make<SlicedImage>(SlicedTexture::three(texture, 50, 50)), 60, 60), 66);
  row.add("tiles", sized(make<TiledImage>(pictures::sweet()), 130, 80), 118);
}

void addShapes(Row row) {
  row.add("disc", Shape::disc(38, red), 78);
  row.add("ring", Shape::circle(34, 6, gold), 78);
  Ref<Shape> card = make<Shape>(110.0, 70.0, 18.0);
  card->setFill(cream);
  card->setLine(5, wood);
  row.add("card", card, 112);
  Ref<Quad> turned = make<Quad>(60.0, 60.0, green);
  turned->setRotation(0.35);
  row.add("quadTurned", turned, 78);
  Ref<DepthContainer> deep = make<DepthContainer>();
  deep->addChild(image(pictures::rainbow(), 76));
  // Turned by 1 radian, the 76 points narrow to about 76 * cos(1) = 41, apart from perspective.
  deep->setRotationY(1.0);
  row.add("deep", deep, 54);
  Ref<Container> heap = make<Container>();
  for (int i = 0; i < 5; ++i) {
    Ref<Shape> dot = Shape::disc(22, i % 2 ? blue : gold);
    dot->setPosition(i * 22, i % 2 * 22);
    heap->addChild(dot);
  }
  // Comes after the last dot, so that all five are in what is flattened.
  heap->flatten();
  row.add("flattened", heap, 128);
}

void addDrawnTextures(Row row) {
  // What dims the stage around a thing that should be touched.
  Ref<RenderTexture> dimmed = make<RenderTexture>(200.0, 84.0, 2.0);
  // The order matters: the dark sheet is drawn first, then the disc and the tilted card are drawn
  // in erase mode and cut holes into it. The card's matrix is a turn of about 10 degrees plus a
  // shift to (110, 16).
  dimmed->paint([](RenderTexture& texture) {
    Ref<Quad> dark = make<Quad>(200.0, 84.0, 0);
    dark->setAlpha(0.65);
    texture.draw(*dark);
    texture.draw(*Shape::disc(30, 0xFFFFFF), {1, 0, 0, 1, 50, 42}, 1, BlendMode::erase);
    texture.draw(*make<Shape>(80.0, 40.0, 10.0), {0.98, 0.17, -0.17, 0.98, 110, 16}, 1, BlendMode::erase);
  });
  Ref<Container> scene = boxed(image(pictures::rainbow()));
  // Stretched to the size of the dimmed texture that is laid over it.
  scene->child("")->setWidth(200);
  scene->child("")->setHeight(84);
  scene->addChild(image(dimmed));
  row.add("holes", scene, 264);

  // A stroke of many dabs.
  Ref<RenderTexture> stroke = make<RenderTexture>(180.0, 84.0, 2.0);
  // The dab is captured by value, so the callback keeps the image alive for itself.
  stroke->paint([dab = image(pictures::sweet(), 30)](RenderTexture& texture) {
    // The 21 dabs stay inside the 180 by 84 texture: x runs from 1 to 149 and y from 3 to 51 at
    // most, and a dab adds 30 to either.
    for (int i = 0; i <= 20; ++i) {
      dab->setPosition(1 + i * 7.4, 27 + 24 * std::sin(i * 0.4));
      texture.draw(*dab);
    }
  });
  row.add("stroke", image(stroke), 264);
}

// The title has an outline and a shadow, beside it stands a score in letters that are pictures.
void addTitle(Container& page, double y) {
  Ref<TextField> title = text("Sweet success!", 430, 76, 46, 0xFFFFFF);
  title->setName("title");
  title->setGlows({{0x000000, 0.5, 10, 1.5, {0, 5}}, Glow::outline(wood, 5)});
  title->setHAlign("left");
  title->setPosition(20, y);
  page.addChild(title);

  // Registered before the field below asks for the font by this name. It has the digits 1 to 6 and
  // no others, so the score must keep to those.
  Fonts::add("dice", pictures::dice());
  Ref<TextField> score = make<TextField>(196.0, 76.0, "36142", "dice", 38.0, 0xFFFFFF);
  score->setName("sheet");
  score->setPosition(pageWidth - 212, y);
  page.addChild(score);
}

void addTexts(Row row) {
  Ref<TextField> markup =
      text("Plain, <b>bold</b>, <i>slanted</i>, <u>underlined</u>, <font color=\"#F9C02B\">golden</font>",
           330, 30, 15);
  // With bold left on for the whole field, the part marked as bold wouldn't stand out.
  markup->setBold(false);
  markup->setHtmlText(true);
  markup->setHAlign("left");
  row.add("markup", markup, 338);
  Ref<Container> tight = make<Container>();
  Ref<Shape> card = make<Shape>(182.0, 34.0, 10.0);
  card->setFill(cream);
  tight->addChild(card);
  Ref<TextField> shrunk = text("Shrinks until it fits into its card", 170, 30, 30, berry);
  // At size 30 the sentence is far too long for 170 points, so the field has to scale it down.
  shrunk->setAutoScale(true);
  shrunk->setPosition(6, 2);
  tight->addChild(shrunk);
  row.add("shrunk", tight, 190);
}

void addScripts(Row row) {
  for (const auto& [name, words] :
       {std::pair("russian", "Ура, победа!"), std::pair("chinese", "甜蜜的胜利"),
        std::pair("japanese", "お菓子の勝利"), std::pair("korean", "달콤한 승리")}) {
    // The 128 by 30 field exactly fills a room of 132, less the 4 points kept free, so these texts
    // stay unscaled.
    row.add(name, text(words, 128, 30, 16), 132).setBold(false);
  }
}

void addEffects(Row row, FrameClock& clock) {
  Ref<MovieClip> coin = make<MovieClip>(pictures::coin(), 16.0);
  // The row shows the object and the clock moves it; without the clock it would stand still.
  clock.add(row.add("frames", coin, 90));
  Ref<Armature> figure = pictures::gingerbread();
  figure->play("wave");
  clock.add(row.add("figure", figure, 110));

  Ref<ParticleSystem> burst = make<ParticleSystem>(nullptr, pictures::star());
  ParticleSettings& settings = burst->settings();
  // Enough for the rate: 60 a second that live 1.4 seconds at the longest make 84 at once.
  settings.maxParticles = 90;
  settings.emissionRate = 60;
  settings.lifespan = {1.1, 0.3};
  settings.startSize = {26, 8};
  settings.endSize = {10, 4};
  settings.startRotation = {0, 3};
  settings.endRotation = {0, 3};
  settings.startColor = {0.95, 0.7, 0.4, 1};
  settings.startColorVariance = {0.05, 0.3, 0.4, 0};
  settings.endColor = {1, 0.6, 0.3, 0};
  // Here y grows downward, so minus a quarter turn points up, and the second number is the spread
  // to either side. Gravity then pulls the stars back: at speed 105, one sent straight up rises
  // 105² / (2 * 130), about 42 points.
  settings.emitAngle = {-M_PI / 2, 0.9};
  settings.speed = {105, 35};
  settings.gravity = {0, 130};
  clock.add(row.add("burst", burst, 328));
  // Set after `add`, so it lowers the source within its holder and doesn't enter into the
  // centring.
  burst->setY(38);
  burst->start();
}

void addControls(Row row) {
  Ref<Button> button = make<Button>();
  Ref<SlicedImage> plate = make<SlicedImage>(SlicedTexture::nine(pictures::panel(), {15, 15, 10, 10}));
  plate->setOwnSize(110, 50);
  button->addChild(plate);
  button->label().setColor(berry);
  button->label().setFontSize(24);
  button->setText("Play");
  row.add("button", button, 120);
  row.add("textButton", make<TextButton>("Again"), 110);
  row.add("checkBox", make<CheckBox>("", true), 60);

  Ref<HorizontalLayout> line = make<HorizontalLayout>();
  line->setGap(8);
  line->setPadding(6);
  Ref<ScrollContainer> shelf = make<ScrollContainer>(line);
  const Ref<Texture> sweet = pictures::sweet();
  // The content is wider than the shelf, so there is something to scroll: nine pictures of 52,
  // eight gaps of 8 and two paddings of 6 make 544 points against 220. In height, 52 and the
  // paddings fill the 64 exactly.
  for (int i = 0; i < 9; ++i) {
    Ref<Image> each = image(sweet, 52);
    Ref<ColorFilter> filter = make<ColorFilter>();
    // Runs from -1 in steps of 2/9 to about 0.78, so it stops short of 1.
    filter->setHue(i * 2 / 9.0 - 1);
    each->setFilter(filter);
    shelf->addChild(each);
  }
  shelf->setWidth(220);
  shelf->setHeight(64);
  shelf->setScrollX(40);
  // Lays the shelf out now instead of in the next frame, because `row.add` measures it right
  // below.
  shelf->validate();
  Ref<Container> box = make<Container>();
  Ref<Shape> back = make<Shape>(226.0, 70.0, 16.0);
  back->setFill(0x241030);
  // Leaves a rim of 3 points around the 220 by 64 shelf.
  back->setPosition(-3, -3);
  box->addChild(back);
  box->addChild(shelf);
  row.add("scroll", box, 238);
}

// The smaller ratio wins, so the whole page stays visible and undistorted. A stage of 1280 by 720
// gives min(2, 0.75) = 0.75; the page is then 480 by 720 and stands at x 400, y 0.
void fitInto(const Stage& stage, Container& page) {
  const double scale = std::min(stage.stageWidth() / pageWidth, stage.stageHeight() / pageHeight);
  page.setScale(scale);
  page.setPosition((stage.stageWidth() - pageWidth * scale) / 2,
                   (stage.stageHeight() - pageHeight * scale) / 2);
}

}  // namespace

Ref<Container> gallery(FrameClock& clock) {
  Ref<Container> page = make<Container>();
  // Large enough for what a stage of another shape shows beside the page.
  Ref<Quad> ground = make<Quad>(3 * pageWidth, 3 * pageHeight, night);
  ground->setPosition(-pageWidth, -pageHeight);
  // Added first, so that it lies behind everything else.
  page->addChild(ground);
  addTitle(*page, 12);
  Table table(*page, 92);
  addTexts(table.row("Text", 34));
  addScripts(table.row("Scripts", 30));
  addPictures(table.row("Pictures", 72));
  addBlends(table.row("Blending", 78));
  addClips(table.row("Clips", 74));
  addFilters(table.row("Filters", 66));
  addSizes(table.row("Slices", 76));
  addShapes(table.row("Shapes", 76));
  addDrawnTextures(table.row("Painting", 78));
  addEffects(table.row("Motion", 92), clock);
  addControls(table.row("Controls", 70));

  // Captures a plain reference, not the Ref: a page that holds a listener that holds the page
  // would never be freed. The stage is known only when this event comes, so the first fitting
  // happens here and the later ones at "resize".
  page->on("addedToStage", *page, [&page = *page](Event&) {
    Stage& stage = *page.stage();
    fitInto(stage, page);
    stage.on("resize", page, [&](Event&) { fitInto(stage, page); });
  });
  return page;
}

}  // namespace rt
